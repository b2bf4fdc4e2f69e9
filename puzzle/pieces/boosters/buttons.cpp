/*
 * Decides which super booster buttons a level offers, lines them up, and later marks them as armed
 * or spent. The bar does its part once, in Start, from the player's level and the targets on the
 * board. The animations come to the same buttons through the view. Both ways lead through
 * FindButton, which alone knows which field belongs to which booster.
 */
#include "puzzle/pieces/boosters/buttons.h"

#include <cstdint>
#include <stdexcept>

#include "framework/contracts/levels.h"
#include "puzzle/core/board/level.h"
#include "puzzle/pieces/piece.h"

namespace lumora {
namespace {

// Gives null when there are no buttons at all or the field is unset, which the animations take as
// nothing to do. A value outside the enum throws instead.
SuperGlintButton* FindButton(const BoostsButtons* all, BoosterButton button) {
  if (!all) return nullptr;
  switch (button) {
    case BoosterButton::Bomb:
      return all->SuperGlintBombButton.Get();
    case BoosterButton::Star:
      return all->SuperGlintStarButton.Get();
    case BoosterButton::Volley:
      return all->SuperGlintVolleyButton.Get();
    case BoosterButton::Arrow:
      return all->SuperGlintArrowButton.Get();
  }
  throw std::out_of_range("There is no such booster button");
}

}  // namespace

void SuperBoosterLevels::Describe(Fields& fields) {
  fields("arrow", arrow);
  fields("volley", volley);
  fields("bomb", bomb);
  fields("star", star);
}

// --- the bar

void SuperBoosterBar::Describe(Fields& fields) {
  fields("levels", levels);
  fields("spacing", spacing);
  fields("margin", margin);
}

void SuperBoosterBar::Inject(Injector& needs) {
  needs.Optional(levelManager);
  needs.Optional(level);
}

// Start uses the levels and the four buttons without asking whether they are there, so missing
// ones have to be reported here.
void SuperBoosterBar::CheckContent(ContentCheck& check) const {
  TemplateNeeds needs(check, *this);
  needs.Field("levels", levels != nullptr);
  using enum BoosterButton;
  for (const auto& [name, button] : {std::pair{"arrow", Arrow}, {"volley", Volley}, {"bomb", Bomb}, {"star", Star}})
    needs.Field(name, FindButton(Owner().Get<BoostsButtons>(), button));
}

void SuperBoosterBar::Start() {
  using enum BoosterButton;
  const int number = levelManager ? levelManager->GetCurrentLevelIndex() : INT32_MAX;
  float end = margin;
  for (const auto& [from, button] :
       {std::pair{levels->arrow, Arrow}, {levels->volley, Volley}, {levels->bomb, Bomb}, {levels->star, Star}}) {
    Object& object = FindButton(Owner().Get<BoostsButtons>(), button)->Owner();
    const bool isOffered = number >= from && (!level || puzzle::HasTargets(*level, button));
    object.SetActive(isOffered);
    if (!isOffered) continue;
    RectPlace place = object.GetPlace();
    // With a spacing of 180 and a margin of 16, the first button offered stands at 106 and the
    // second at 286, and the bar becomes 392 wide. A button that is not offered leaves no hole,
    // since end moves on only for those that are.
    place.position.x = end + spacing / 2;
    object.SetPlace(place);
    end += spacing;
  }
  RectPlace place = Owner().GetPlace();
  place.size.x = end + margin;
  Owner().SetPlace(place);
  // The end is still at the margin when no button was offered, and then the whole bar goes.
  Owner().SetActive(end > margin);
}

// --- animations

void SpendBooster(IAnimatableView& view, BoosterButton button) {
  if (SuperGlintButton* found = FindButton(view.GetBoostsButtons(), button)) found->Spend();
}

void PlayTurnOnButtonCheckmark::Play(const puzzle::SetCheckMarkOnBonusButtonResult& mark, const Cue& cue) {
  constexpr size_t Topmost = SIZE_MAX;
  SuperGlintButton* button = FindButton(cue.view.GetBoostsButtons(), mark.button);
  if (!button) return;
  button->TurnCheckMark(mark.TurnOn);
  // The overlay goes to the top first and the armed button after it. The other way round, the
  // button would lie in the dark with the rest.
  if (Object* overlay = cue.view.BoostsOverlay()) overlay->SetSiblingIndex(Topmost);
  if (mark.TurnOn) button->Owner().SetSiblingIndex(Topmost);
}

void AddBoosterButtons(Piece& piece) {
  piece.Views<SuperBoosterLevels, SuperBoosterBar>();
  piece.Animations<PlayTurnOnButtonCheckmark>();
}

}  // namespace lumora
