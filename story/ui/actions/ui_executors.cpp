#include "story/ui/actions/ui_executors.h"

#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "framework/contracts/customization.h"
#include "story/groundwork/services.h"
#include "story/map/camera/camera_manager.h"
#include "story/map/people/npc_view.h"
#include "story/map/world_service.h"
#include "story/ui/dialog/dialog_view.h"
#include "story/ui/panels/hud_panel.h"
#include "story/ui/panels/notification_panel.h"
#include "story/ui/panels/ui_navigation.h"
#include "story/ui/speech/bubble_manager.h"
#include "story/ui/speech/bubble_target.h"
#include "story/ui/speech/story_bubble_view.h"

namespace lumora {
namespace {

NpcView* PersonOnMap(IStoryService& story, const std::string& name) {
  const auto& world = story.GetAppServices().World;
  return world ? world->GetNpcByName(name) : nullptr;
}

// Null when nobody is there to stand over.
StoryBubbleView* OpenBubbleOver(IStoryService& story, const NpcView* person, OpenBubbleParameters parameters) {
  IBubbleTarget* const target = person ? person->BubbleTarget() : nullptr;
  return target ? &story.GetAppServices().BubbleManager->ShowBubble(*target, std::move(parameters)) : nullptr;
}

// With the bubble that shows who speaks.
std::optional<Rect> PlaceOnScreen(const NpcView& person, const CameraManager& camera) {
  IBubbleTarget* const target = person.IsOnMap() ? person.BubbleTarget() : nullptr;
  if (!target) return std::nullopt;
  const Vec2 head = target->GetRealTargetScreenPosition();  // not above the feet of one who sits
  const float height = head.y - camera.WorldToScreenPoint(person.Owner().Position()).y;
  return Rect{head.x - height * 0.4f, head.y - height, height * 0.8f, height * 1.4f};
}

}  // namespace

UINavigationService& NavigationOf(IStoryService& story) {
  const auto& navigation = story.GetAppServices().UINavigation;
  if (!navigation) throw std::logic_error("The map has no user interface");
  return *navigation;
}

void ScreenFadeExecutor::Execute() { EndWith(Navigation().ShowScreenFade(actionModel, Completion())); }

void ScreenFadeExecutor::OnReset() {
  if (GetActionState() == ActionState::InProgress) Navigation().CompleteFade();
}

void LetterBoxExecutor::Execute() {
  if (actionModel.TransitionType == LetterBoxTransitionType::Show) {
    EndWith(Navigation().HudShowLetterBox(actionModel.TransitionTimeInSeconds, actionModel.Size, Completion()));
  } else {
    EndWith(Navigation().HudHideLetterBox(actionModel.TransitionTimeInSeconds, actionModel.Size, Completion()));
  }
}

void VignetteExecutor::Inject(Injector& needs) { needs(vignetteViewManager); }

void VignetteExecutor::Execute() {
  if (!actionModel.VignetteSceneObject) throw std::invalid_argument("The vignette has no template");
  if (actionModel.ShouldBeShown) {
    vignetteViewManager->Show(*actionModel.VignetteSceneObject, Completion(), actionModel.ViewData);
  } else {
    vignetteViewManager->Hide(*actionModel.VignetteSceneObject, Completion());
  }
}

void VignetteExecutor::OnReset() {
  const auto& vignette = actionModel.VignetteSceneObject;
  if (actionModel.ShouldBeShown && vignette && vignetteViewManager->IsOpened(*vignette))
    vignetteViewManager->Hide(*vignette, Completion());
}

void TextExecutor::Execute() {
  actionModel.TextEntity.Text = localization->GetTranslation(actionModel.TextEntity.Text);
  actionModel.TextEntity.Show ? Navigation().HudShowText(actionModel) : Navigation().HudHideText(actionModel);
  OnComplete();
}

void TextExecutor::OnReset() {
  if (actionModel.TextEntity.Show) Navigation().HudHideText(actionModel);
}

void ShowNotificationExecutor::Execute() {
  for (std::string* text : {&actionModel.TitleText, &actionModel.DescriptionText})
    *text = localization->GetTranslation(*text);
  EndWith(Navigation().ShowNotification(actionModel, Completion()));
}

void BubbleNpcExecutor::Execute() {
  const BubbleNpcActionModel& model = actionModel;
  bubbleUi = OpenBubbleOver(*storyService, PersonOnMap(*storyService, model.NPCName),
                            {model.BubbleType, localization->GetTranslation(model.Text), model.RichText,
                             model.DurationInSeconds, model.Placement, Completion()});
  if (bubbleUi) return;
  ZemblaLogger::LogError("Can not show bubble, the npc {0} is missing  or does not have bubble target",
                         {model.NPCName});
  OnComplete();
}

void BubbleNpcExecutor::OnReset() {
  if (bubbleUi) bubbleUi->HideBubble();
}

void ShowDialogExecutor::Inject(Injector& needs) {
  SpeakingExecutor::Inject(needs);
  needs.Optional(figures);
}

void ShowDialogExecutor::Execute() {
  const auto whileHere = [self = Ref(this)](void (ShowDialogExecutor::*handler)()) {
    return [self, handler] {
      if (self) (*self.*handler)();
    };
  };
  DialogView& view = Navigation().GetIDialogView();
  dialog = view;
  view.SetupCinematicView(actionModel.CinematicView);
  view.SetupSplitScreenSprite(actionModel.SplitScreenBackground);
  view.SetupTargetSplitPosition(actionModel.SplitScreenPercent);
  for (size_t i = 0; i < CHARECTER_SLOT_COUNT; ++i) SetupSlot(view, static_cast<DialogCharacterSlot>(i));
  view.SetupActiveSlot(actionModel.ActiveSlot);
  view.SetupMessage(localization->GetTranslation(actionModel.Message), actionModel.RichText);
  view.SetupCloseAfterShow(actionModel.Close);
  view.SetupMessageseHandlers(whileHere(&ShowDialogExecutor::ShowBubbleForActiveNPC),
                              whileHere(&ShowDialogExecutor::HideLastTextBubble));
  view.SetupCompleteHandler(Completion());
  view.ShowDialog();
}

// The player's figure has a name that is not ours to translate. It hears it a frame after it is placed, and may speak
// at once.
std::string ShowDialogExecutor::NameOf(const NpcView& person) const {
  const NpcDialogSprites* const portraits = person.DialogSprites();
  if (!portraits || !portraits->figure) return localization->GetTranslation(person.labelName);
  const std::string name = figures ? figures->Name() : "";
  return name.empty() ? person.labelName : name;
}

void ShowDialogExecutor::SetupSlot(DialogView& view, DialogCharacterSlot slot) {
  const DialogCommandSlotModel& wanted = actionModel.Slots[static_cast<size_t>(slot)];
  CharacterSlotViewModel shown;
  if (NpcView* const person = wanted.Enabled ? PersonOnMap(*storyService, wanted.NpcName) : nullptr) {
    const NpcDialogSprites* const portraits = person->DialogSprites();
    shown = {NameOf(*person), person->labelColorLeft, person->labelColorRight,
             portraits ? portraits->GetSpriteByName(wanted.NpcSpriteName) : nullptr};
    if (portraits && portraits->figure) shown.Figure = portraits->figure, shown.Mood = wanted.NpcSpriteName;
    if (slot == actionModel.ActiveSlot) activeNpc = person;
    people.emplace_back(*person);
  } else if (wanted.Enabled) {
    ZemblaLogger::LogError("Can't get npc " + wanted.NpcName);
  }
  view.SetupDialogCharacterInSlot(slot, wanted.Enabled, std::move(shown));
}

void ShowDialogExecutor::CheckOnComplete() {
  const auto& camera = storyService->GetAppServices().Camera;
  const std::optional<Rect> speaker = activeNpc ? PlaceOnScreen(*activeNpc, *camera) : std::nullopt;
  if (!speaker || !dialog) return;
  Rect all = *speaker;
  for (const Ref<NpcView>& person : people)
    if (const auto place = person ? PlaceOnScreen(*person, *camera) : std::nullopt) all = all.With(*place);
  const Rect part = dialog->MapPart();
  const bool haveRoom = all.width <= part.width && all.height <= part.height;
  camera->Controller().BringInto(part, haveRoom ? all : *speaker);
}

void ShowDialogExecutor::ShowBubbleForActiveNPC() {
  lastActiveBuubleUI =
      OpenBubbleOver(*storyService, activeNpc.Get(),
                     {.Type = BubbleType::Indicator, .DurationInSeconds = -1, .Placement = actionModel.Placement});
}

void ShowDialogExecutor::HideLastTextBubble() {
  if (lastActiveBuubleUI) lastActiveBuubleUI->HideBubble();
}

void ShowDialogExecutor::OnReset() {
  if (GetActionState() != ActionState::InProgress) return;
  Navigation().GetIDialogView().CloseDialog();
  HideLastTextBubble();
}

}  // namespace lumora
