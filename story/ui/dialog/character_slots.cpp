/*
 * Puts the people of a dialog line into their slots and tells each portrait to come, speak, listen
 * or go. CharacterSlotsView first collects models through SetupCharacterInSlot();
 * ShowCharactersInSlots() then compares them with what is shown and calls the slot views. Each
 * CharacterSlotView remembers its state, so that its events fire on a change and not on every
 * line. The name plates are switched apart from this, by ShowTitles() and HideTitles().
 */
#include "story/ui/dialog/character_slots.h"

#include "engine/animation/animator.h"
#include "engine/assets/content_check.h"
#include "engine/draw/texture.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/widgets/body_view.h"
#include "engine/widgets/image.h"
#include "story/ui/views/localization.h"

namespace lumora {

void CharacterSlotTitleView::Describe(Fields& fields) {
  fields("animator", animator);
  fields("titleText", titleText);
  fields("titleImage", titleImage);
  fields("isLeftNamePlate", isLeftNamePlate);
}

void CharacterSlotTitleView::Setup(const CharacterSlotViewModel& model) {
  titleText->SetTextKey(model.Name);
  titleImage->color = isLeftNamePlate ? model.namePlateLeftColor : model.namePlateRightColor;
}

void CharacterSlotTitleView::SetVisible(bool visible) {
  // A call for an inactive plate is dropped, not made up for later.
  if (Owner().IsActive()) animator->SetBool("Visible", visible);
}

void CharacterSlotView::Describe(Fields& fields) {
  fields("characterImage", characterImage);
  fields("title", title);
  fields("OnShowSlot", OnShowSlot);
  fields("OnHideSlot", OnHideSlot);
  fields("OnActivatedSlot", OnActivatedSlot);
  fields("OnDeactivatedSlot", OnDeactivatedSlot);
}

void CharacterSlotView::SetupSlot(const CharacterSlotViewModel& model) {
  cachedSlotModel = model;
  // Comes first, since the next line asks whether there is a figure.
  ShowFigure();
  characterImage->SetEnabled(!figure && model.Sprite);  // or the one who stood here before would speak
  if (!characterImage->IsEnabled()) return;
  characterImage->sprite = model.Sprite;
  RectPlace place = characterImage->Owner().GetPlace();
  place.pivot = model.Sprite->pivot;
  // With the sprite's own pivot and no offset, portraits of different sizes stand on the same
  // spot.
  place.position = {};
  characterImage->Owner().SetPlace(place);
  characterImage->SetNativeSize();
}

void CharacterSlotView::ShowFigure() {
  // The same template keeps its figure and just plays the new mood; another one, or none, replaces
  // it.
  if (figureSource != cachedSlotModel.Figure) {
    if (figure) GetWorld().Destroy(*figure);
    figureSource = cachedSlotModel.Figure;
    figure = figureSource ? &GetWorld().Clone(figureSource->Top(), characterImage->Owner().Parent()) : nullptr;
  }
  if (auto* const animator = figure ? figure->InChildren<Animator>() : nullptr) animator->Play(cachedSlotModel.Mood);
}

void CharacterSlotView::LateUpdate() {
  // The image is disabled while a figure stands there, but its colour still counts: the figure
  // follows it each frame.
  if (auto* const body = figure ? figure->InChildren<BodyView>() : nullptr) body->color = characterImage->color;
}

void CharacterSlotView::Show() {
  BaseView::Show();
  OnShowSlot.Fire();
}

void CharacterSlotView::Hide() {
  // Back to None, so that the next Activate() or DeActivate() fires its event again.
  SLotStateValue = SLotState::None;
  OnHideSlot.Fire();
}

void CharacterSlotView::Activate() {
  title->Setup(cachedSlotModel);  // another person may have taken a slot that speaks already
  if (std::exchange(SLotStateValue, SLotState::Active) == SLotState::Active) return;
  Owner().SetSiblingIndex(Owner().Parent()->ChildCount());
  OnActivatedSlot.Fire();
}

void CharacterSlotView::DeActivate() {
  if (std::exchange(SLotStateValue, SLotState::Deactive) != SLotState::Deactive) OnDeactivatedSlot.Fire();
}

void CharacterSlotView::ShowHelpViews() { title->SetVisible(IsActive()); }
void CharacterSlotView::HideHelpViews() { title->SetVisible(false); }

void CharacterSlotsView::Describe(Fields& fields) { fields("characterSlots", characterSlots); }

void CharacterSlotsView::CheckContent(ContentCheck& check) const {
  // ShowCharactersInSlots() takes a view for every slot with at(), which throws if the list is
  // shorter.
  if (characterSlots.size() != slots.size()) check.Refuse(*this, "needs four characterSlots");
}

void CharacterSlotsView::SetupCharacterInSlot(DialogCharacterSlot slot, bool enabled, CharacterSlotViewModel model) {
  slots.at(static_cast<size_t>(slot)).model = enabled ? std::optional(std::move(model)) : std::nullopt;
}

void CharacterSlotsView::ShowCharactersInSlots() {
  for (size_t i = 0; i < slots.size(); ++i) {
    CharacterSlotView& view = *characterSlots.at(i);
    // If slot 1 was shown and has no model now, it hides; if slot 4 was shown and still has one,
    // it is set up again without a second Show().
    const bool wasShown = std::exchange(slots[i].isShown, slots[i].model.has_value());
    if (slots[i].model) {
      // Before Activate(), which fills the name plate from the model cached here.
      view.SetupSlot(*slots[i].model);
      if (!wasShown) view.Show();
      i == static_cast<size_t>(activeCharacterSlot) ? view.Activate() : view.DeActivate();
    } else if (wasShown) {
      view.Hide();
    }
  }
}

void CharacterSlotsView::HideCharactersInSlots() {
  // The models stay, so ShowCharactersInSlots() would bring the same people back.
  for (size_t i = 0; i < slots.size(); ++i)
    if (std::exchange(slots[i].isShown, false)) characterSlots.at(i)->Hide();
}

void CharacterSlotsView::ShowTitles() {
  for (const Ref<CharacterSlotView>& view : characterSlots) view->ShowHelpViews();
}

void CharacterSlotsView::HideTitles() {
  for (const Ref<CharacterSlotView>& view : characterSlots) view->HideHelpViews();
}

}  // namespace lumora
