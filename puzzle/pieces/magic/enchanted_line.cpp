/*
 * Shoots an arrow of light from a cell to the edge of the board, with a glow behind it and
 * sparkles around it. The arrow comes from the pool under a key made from its direction, waits
 * unseen on the effect layer, and is shown when its timeline starts. Move, glow and fades all
 * share that timeline, and its completion gives the arrow back.
 */
#include "puzzle/pieces/magic/enchanted_line.h"

#include <algorithm>

#include "engine/draw/particles.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {

// Left gives "EnchancedArrowLeft". The direction is used as an index, so its values have to follow
// the order of EnumNames.
std::string EnchancedArrowView::Key(puzzle::EnchantedLine::Direction direction) {
  return "EnchancedArrow" + std::string(EnumNames<puzzle::EnchantedLine::Direction>[static_cast<size_t>(direction)]);
}

void EnchancedArrowView::SetVisible(bool isVisible) {
  if (animator) animator->SetEnabled(isVisible);
  for (Object* part : {glowContainer.Get(), &sparkles->Owner(), Arrow.Get()}) part->SetActive(isVisible);
}

void EnchancedArrowView::Describe(Fields& fields) {
  AnimatedView::Describe(fields);
  fields("arrow", Arrow);
  fields("currentDirection", currentDirection);
  fields("glowContainer", glowContainer);
  fields("sparkles", sparkles);
}

void EnchancedArrowView::CheckContent(ContentCheck& check) const {
  const auto hasSprite = [](const Ref<Object>& part) {
    return part && part->InChildren<SpriteRenderer>(Include::Inactive);
  };
  TemplateNeeds(check, *this)
      .Field("arrow", hasSprite(Arrow))
      .Field("glowContainer", hasSprite(glowContainer))
      .Field("sparkles", bool(sparkles));
}

namespace {

// Only one coordinate changes, so the arrow keeps to its row or column. With the right edge of the
// board at x = 4.5, a line to the Right ends at 4.25.
Vec3 EndOfLine(const IAnimatableView& view, Vec3 start, puzzle::EnchantedLine::Direction to) {
  using enum puzzle::EnchantedLine::Direction;
  constexpr float Margin = 0.25f;  // of a cell, before the edge of the board
  if (to == Top) start.y = view.WorldRightTopCorner().y - Margin;
  if (to == Bottom) start.y = view.WorldLeftBotCorner().y + Margin;
  if (to == Left) start.x = view.WorldLeftBotCorner().x + Margin;
  if (to == Right) start.x = view.WorldRightTopCorner().x - Margin;
  return start;
}

void FadeInAndOut(const Tween& flight, SpriteRenderer& sprite, double in, double outAt, double out) {
  sprite.color = {1, 1, 1, 0};
  flight.Insert(0, tween::Fade(sprite, 1, in).With(Ease::Linear));
  flight.Insert(outAt, tween::Fade(sprite, 0, out).With(Ease::Linear));
}

}  // namespace

// It stretches behind the arrow for the first half of the way, and shrinks again.
void PlayEnchancedArrow::AnimateArrowBackgroundGlow(EnchancedArrowView& arrow, const Tween& flight, double seconds,
                                                    Vec3 way) {
  constexpr float Longest = 4;  // cells
  const bool isLevel = std::abs(way.x) > std::abs(way.y);
  const auto stretch = isLevel ? tween::ScaleX : tween::ScaleY;
  Object& glow = *arrow.glowContainer;
  glow.SetLocalScale(isLevel ? Vec3(0, 1, 1) : Vec3(1, 0, 1));
  // A way of 3 grows the glow from 0 to 3 and then back to 1; a way of 7 stops growing at 4.
  flight.Insert(0, stretch(glow, std::min(way.Length(), Longest), seconds / 2).With(Ease::OutSine));
  flight.Insert(seconds / 2, stretch(glow, 1, seconds / 2).With(Ease::OutSine));
  // The glow does not begin to fade out before it has faded in: a flight of 1 second starts that
  // at 0.87, one of 0.2 seconds at 0.13 instead of 0.07.
  FadeInAndOut(flight, arrow.GlowRenderer(), 0.13, std::max(seconds - 0.13, 0.13), 0.13);
}

void PlayEnchancedArrow::Play(const puzzle::EnchantedLine& line, const Cue& cue) {
  const Ref arrow = cue.view.Pool().GetFromPool<EnchancedArrowView>(EnchancedArrowView::Key(line.To));
  if (!arrow) return;
  Vec3 start = cue.view.SlotPositionToWorldPosition(line.Slot);
  start.z = cue.view.EffectLayer().Position().z;
  const Vec3 end = EndOfLine(cue.view, start, line.To);
  arrow->Owner().SetParent(&cue.view.EffectLayer());
  arrow->Owner().SetPosition(start);
  // The timeline may start later than this call, and until then the arrow must not show at its
  // cell.
  arrow->SetVisible(false);
  arrow->sparkles->duration = float(cue.duration);

  const Tween flight = cue.Timeline();
  AnimateArrowBackgroundGlow(*arrow, flight, cue.duration, end - start);
  flight.Insert(0, tween::Move(arrow->Owner(), end, cue.duration).With(Ease::OutSine));
  // This fade outlasts the move: in a flight of 1 second it runs from 0.94 to 1.14, so the arrow
  // returns to the pool only after it has faded at the edge.
  FadeInAndOut(flight, arrow->ArrowRenderer(), 0.06, std::max(cue.duration - 0.06, 0.16), 0.2);
  flight.OnStart([=] {
    if (arrow) arrow->SetVisible(true);
  });
  cue.Insert(flight.OnComplete([=, view = &cue.view] { ReturnEffect(*view, arrow); }));
}

void AddEnchantedLine(Piece& piece) {
  piece.Views<EnchancedArrowView>();
  piece.Templates("Game/EnchancedArrow", {"Top", "Bottom", "Left", "Right"});
  piece.Animations<PlayEnchancedArrow>();
}

}  // namespace lumora
