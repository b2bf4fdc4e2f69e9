#include "puzzle/pieces/boosters/arrows.h"

#include "puzzle/pieces/boosters/buttons.h"
#include "puzzle/pieces/piece.h"

namespace lumora {
namespace {

// Mirrored on the left half, so that it comes from the middle of the screen.
Ref<ArrowShot> PlaceArrow(const Cue& cue, Vec2Int slot) {
  const Vec3 place = cue.view.SlotPositionToWorldPosition(slot);
  const Ref arrow = TakeEffect<ArrowShot>(cue.view, place);
  if (arrow) arrow->Owner().SetLocalScale({place.x < 0 ? -1.0f : 1.0f, 1, 1});
  return arrow;
}

}  // namespace

void ArrowShot::Aim(bool strikesByItself) {
  Owner().SetActive(true);
  if (auto* animator = Owner().InChildren<Animator>()) animator->SetBool("AutoPlayOutro", strikesByItself);
}

void ArrowShot::Strike() {
  if (auto* animator = Owner().InChildren<Animator>()) animator->Play("Outro");
}

void ArrowShot::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Parameters({"AutoPlayOutro"}).States({"Outro"});
}

void PlayArrowShot::Play(const puzzle::ArrowShotResult& shot, const Cue& cue) {
  SpendBooster(cue.view, BoosterButton::Arrow);
  const Ref arrow = PlaceArrow(cue, shot.Slot);
  if (!arrow) return;
  cue.batch.Insert(0, [=] { arrow->Aim(true); });
  cue.batch.Insert(Length, [=, view = &cue.view] { ReturnEffect(*view, arrow); });
}

void PlayArrowVolley::Play(const puzzle::ArrowVolleyResult& volley, const Cue& cue) {
  if (!volley.IsPreGame) SpendBooster(cue.view, BoosterButton::Volley);
  const int count = static_cast<int>(volley.Slots.size());
  const double strike = (count - 1) * delayBetweenArrows + ArrowIntroTime;
  for (int i = 0; i < count; ++i) {
    const Ref arrow = PlaceArrow(cue, volley.Slots[i]);
    if (!arrow) return;
    cue.batch.Insert(i * delayBetweenArrows, [=] { arrow->Aim(false); });
    cue.batch.Insert(strike, [=] { arrow->Strike(); });
    cue.batch.Insert(strike + ArrowOutroTime, [=, view = &cue.view] { ReturnEffect(*view, arrow); });
  }
}

void AddArrows(Piece& piece) {
  piece.Views<ArrowShot>();
  piece.Templates("Game/Boosters", {"ArrowShot"});
  piece.Animations<PlayArrowShot, PlayArrowVolley>();
}

}  // namespace lumora
