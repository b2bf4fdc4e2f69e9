/*
 * Runs the screen on which the figure is dressed and the popup around it. Open calls Init, which
 * either dresses both figures with defaults for a new player or goes straight to the saved one.
 * Choose then makes one figure current, and picks from the list arrive in OnItemSelected, which
 * dresses that figure as a preview. PressDone leads to Save, by way of the name popup on a first
 * start, while Close puts the saved look back. Both end in StartClose, which plays the outro
 * before the popup really closes.
 */
#include "modules/customization/customization_window.h"

#include "base/zembla_logger.h"
#include "engine/animation/rehearsal.h"
#include "engine/assets/content_check.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/canvas.h"
#include "modules/customization/list_views.h"
#include "modules/customization/name_popup.h"
#include "ui/hud/state_complete.h"

namespace lumora {

void CustomizationWindowManager::Describe(Fields& fields) {
  fields("animator", animator);
  fields("popup", popup);
  fields("customizationList", customizationList);
  fields("maleInstance", male.instance);
  fields("femaleInstance", female.instance);
  fields("maleAnimator", male.animator);
  fields("femaleAnimator", female.animator);
  fields("impressedAnimationChance", impressedAnimationChance);
  fields("satisfiedAnimationChance", satisfiedAnimationChance);
  using Self = CustomizationWindowManager;
  fields.Operation("SelectMale", &Self::SelectMale);
  fields.Operation("SelectFemale", &Self::SelectFemale);
  fields.Operation("PressDone", &Self::PressDone);
  fields.Operation("Close", &Self::Close);
  fields.Operation("StartOver", &Self::StartOver);
  fields.Operation("ResetPreview", &Self::ResetPreview);
  fields.Operation("Randomize", &Self::Randomize);
}

void CustomizationWindowManager::CheckContent(ContentCheck& check) const {
  // Just these four must be wired up in the content. StartOver, ResetPreview and Randomize may be
  // left out.
  for (const char* const operation : {"SelectMale", "SelectFemale", "PressDone", "Close"})
    check.MustCall(*this, operation);
}

void CustomizationWindowManager::Inject(Injector& needs) {
  popups.Inject(needs);
  needs(randomNameSelector);
  needs(customizationManager);
  needs(randomManager);
}

void CustomizationWindowManager::Created() {
  if (!animator || !male.instance || !female.instance || !customizationList) ZemblaLogger::LogError(LacksReferences);
  if (customizationList)
    Keep(customizationList->ItemSelected.On([this](const std::string& categoryId, const std::string& itemId,
                                                   bool byPlayer) { OnItemSelected(categoryId, itemId, byPlayer); }));
}

// --- the figure that shows

void CustomizationWindowManager::Init(WindowType type) {
  // A start waits with both figures dressed until one is chosen. Otherwise the gender is known
  // from the profile and the choice is made at once.
  Type = type;
  if (type == WindowType::Start) {
    Show("ChooseIdle");
    characterName = randomNameSelector->GetRandomName();
    return ResetPreview();
  }
  isRandomCustomization = customizationManager->IsRandomCustomization();
  const Gender gender = customizationManager->Gender();
  Figure& figure = FigureOf(gender);
  // Has to come before Choose, which hands these parts to the list for selection.
  figure.parts = customizationManager->InitializePreviewBasedOnSavedProfile(*figure.instance);
  Choose(gender);
}

void CustomizationWindowManager::ResetPreview() {
  for (const Gender gender : {Gender::Male, Gender::Female})
    FigureOf(gender).parts = customizationManager->InitializePreview(*FigureOf(gender).instance, gender);
  isRandomCustomization = false;
}

void CustomizationWindowManager::Choose(Gender gender) {
  const Figure& figure = FigureOf(gender);
  newGender = gender;
  Show(gender == Gender::Male ? "MaleCustom" : "FemaleCustom");
  modelInstance = figure.instance;
  modelAnimator = figure.animator;
  // React plays an answer only while this flag is set, and it clears the flag itself. Entering the
  // idle state is what sets it again.
  if (auto* const idle = modelAnimator ? modelAnimator->Behaviour<OnStateCompleteBehaviour>("idle") : nullptr)
    Keep(idle->OnEnter.On([this](const StateInfo&) { isAnimatorIdle = true; }));
  // The list is built for the gender first, so that the parts can then be selected in it.
  customizationList->GenerateCategories(gender);
  customizationList->SelectParts(figure.parts, gender);
}

void CustomizationWindowManager::StartOver() { Show("Reset"); }

// What a second tap has asked for while the screen was still moving must not come back later.
void CustomizationWindowManager::Show(const char* trigger) {
  for (const char* const earlier : {"MaleCustom", "FemaleCustom", "Reset"}) animator->ResetTrigger(earlier);
  animator->SetTrigger(trigger);
}

void CustomizationWindowManager::Randomize() {
  customizationList->SelectParts(customizationManager->RandomizePreview(*modelInstance, newGender), newGender);
  // Set after the selection, because a pick by the player that comes through OnItemSelected sets
  // it to false.
  isRandomCustomization = true;
}

void CustomizationWindowManager::OnItemSelected(const std::string& categoryId, const std::string& itemId,
                                                bool byPlayer) {
  // Selections made by the program dress the figure too, but they neither end a random look nor
  // make the figure react.
  if (byPlayer) {
    isRandomCustomization = false;
    React();
  }
  customizationManager->ApplyCustomizationToPreview(*modelInstance, categoryId, itemId);
  customizationManager->MarkItemNewState(categoryId, itemId, false);
}

void CustomizationWindowManager::React() {
  animator->SetTrigger("Sparkle");
  if (!isAnimatorIdle || !modelAnimator) return;
  const double roll = randomManager->Next(0, 1);
  // One roll decides between three outcomes. With chances of 0.2 and 0.3, a roll of 0.1 gives
  // Impressed, 0.4 gives Satisfied and 0.6 gives nothing. The two chances together should not go
  // above 1, or the second would be cut short.
  if (roll >= impressedAnimationChance + satisfiedAnimationChance) return;
  modelAnimator->SetTrigger(roll < impressedAnimationChance ? "Impressed" : "Satisfied");
  // Keeps quick picks from piling up triggers until the figure is idle again.
  isAnimatorIdle = false;
}

// --- the end

void CustomizationWindowManager::PressDone() {
  if (Type == WindowType::Start) return AskForName();
  Save();
}

void CustomizationWindowManager::AskForName() {
  popups.Open<CustomizationNameChangePopup>({characterName},
                                            {.OnClosed = [self = Ref(*this)](CustomizationNameChangePopup& answer) {
                                              if (!self) return;
                                              // Kept even if the answer is not confirmed, so the
                                              // next try proposes what was written last.
                                              self->characterName = answer.CharacterName;
                                              if (!answer.IsConfirmed) return;
                                              self->customizationManager->SetName(answer.CharacterName);
                                              self->Save();
                                            }});
}

void CustomizationWindowManager::Save() {
  // Goes before Save, whose Reset fills unsaved categories with defaults for the saved gender.
  customizationManager->SetGender(newGender);
  customizationManager->Save(*modelInstance, isRandomCustomization);
  popup->StartClose();
}

void CustomizationWindowManager::Close() {
  // Dresses the registered figures from the profile again. Nothing picked on this screen has been
  // written there.
  customizationManager->Reset();
  popup->StartClose();
}

// --- the popup

void CustomizationPopup::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("cross", cross);
  fields("windowManager", windowManager);
  fields("animator", animator);
}

void CustomizationPopup::CheckContent(ContentCheck& check) const {
  // With an animator, the popup closes when the outro reports its end. An animator that never got
  // there would leave it open, so such content is refused.
  if (!TellsItsEnd(animator.Get(), "Outro", "outro_complete") || !Rehearsal(animator).Then({"Outro"}).RestsIn("Gone"))
    check.Refuse(
        *this, "the trigger \"Outro\" must lead its animator through that state, with \"outro_complete\", to \"Gone\"");
}

void CustomizationPopup::Inject(Injector& needs) { needs(signalBus); }

void CustomizationPopup::Created() {
  if (!cross || !windowManager || !animator) ZemblaLogger::LogError(LacksReferences);
  if (auto* const outro = animator ? animator->Behaviour<OnStateCompleteBehaviour>("outro_complete") : nullptr)
    Keep(outro->OnComplete.On([this](const StateInfo&) { Close(); }));
}

void CustomizationPopup::Open() {
  using WindowType = CustomizationWindowManager::WindowType;
  // Sent before the window is set up, so listeners hear of the start first. Its counterpart goes
  // out at the end of Close.
  signalBus->Fire(CustomizationStartedSignal{});
  // The cross shows in the InGame mode alone; on a first start there is no saved look to go back
  // to.
  if (cross) cross->SetActive(Data().Type == WindowType::InGame);
  if (windowManager) windowManager->Init(Data().Type);
  Popup::Open();
}

void CustomizationPopup::StartClose() {
  // Done and the cross may both be pressed while the outro runs, and just the first call counts.
  if (std::exchange(isClosing, true)) return;
  Owner().GetOrAdd<CanvasGroup>().interactable = false;  // what is chosen now would be neither saved nor taken back
  // Without an animator there is no outro to wait for, so the popup closes at once.
  animator ? animator->SetTrigger("Outro") : Close();
}

void CustomizationPopup::Close() {
  Popup::Close();
  // Comes after the base class has closed the popup, so listeners are told when that is done.
  signalBus->Fire(CustomizationFinishedSignal{});
}

}  // namespace lumora
