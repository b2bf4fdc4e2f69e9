#include "ui/hud/hud_view_manager.h"

#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/views.h"
#include "framework/views/ui_utils.h"
#include "ui/hud/hud_buttons.h"
#include "ui/hud/resource_view.h"
#include "ui/hud/state_complete.h"
#include "ui/hud/task_notification.h"
#include "ui/hud/variants_panel.h"

namespace lumora {

bool IsCurrentPopup(IPopupViewManager& popups, std::string_view id) {
  const BasePopup* const popup = popups.CurrentOpenedPopup();
  return popup && popup->PopupDataEntity() && popup->PopupDataEntity()->PopupId == id;
}

void HudViewManager::Describe(Fields& fields) {
  fields("animator", animator);
  fields("onTrophiesHided", onTrophiesHided);
  fields("lockUiObjects", lockUiObjects);
  fields("mapPart", mapPart);
  fields("playContainer", playContainer);
  fields("settings", settings);
  fields("chestsCanvas", chestsCanvas);
  fields("resourcesPlusIcon", resourcesPlusIcon);
  fields("shopOpenData", shopOpenData);
  fields("outOfMovesShopOpenData", outOfMovesShopOpenData);
  fields("choiceTitleContainer", choiceTitleContainer);
  fields("choiceTitleText", choiceTitleText);
  fields("hudVariantsContainerView", hudVariantsContainerView);
  fields("trophiesContainerView", trophiesContainerView);
  fields("journalContainer", journalContainer);
  fields("journalButton", journalButton);
  fields("newTaskNotificationView", newTaskNotificationView);
  fields("showJournalDelay", showJournalDelay);
  fields.Operation("OnPlayClick", &HudViewManager::OnPlayClick);
  fields.Operation("OnSettingsClick", &HudViewManager::OnSettingsClick);
  fields.Operation("OnJournalCLick", &HudViewManager::OnJournalCLick);
  fields.Operation("OnResourcesClicked", &HudViewManager::OnResourcesClicked);
  fields.Operation("ShowJournalButton", &HudViewManager::ShowJournalButton);
  fields.Operation("HideJournalButton", &HudViewManager::HideJournalButton);
  fields.Operation("HideVariants", &HudViewManager::HideVariants);
}

void HudViewManager::Inject(Injector& needs) {
  needs(container);
  needs(signalBus);
  needs(comingSoonViewManager);
  needs(inventoryManager);
  needs(levelManager);
  needs(popupViewManager);
  needs.Optional(shopDisplayHandler);
  needs(tasksManager);
  needs(tasksViewManager);
  needs(trophiesManager);
  needs.Optional(tutorials);
}

void HudViewManager::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "OnPlayClick");
  check.MustCall(*this, "OnJournalCLick");
  for (const char* source : {"ProgressionCurrency", "PremiumCurrency", "img"})
    check.MustSay(*this, source);  // of flying costs
}

void HudViewManager::Created() {
  trophiesContainerView->OnRestoreClick = [this](int amount) { OnRestoreButtonHandler(amount); };
  Keep(newTaskNotificationView->OnTaskNotificationComplete.On([this](auto& id) { OnTaskNotificationComplete(id); }));
  Keep(signalBus->On<OnShopViewOpenedSignal>([this](auto&) { ChangePlusIconVisibility(false); }));
  Keep(signalBus->On<OnShopViewClosedSignal>([this](auto&) { ChangePlusIconVisibility(true); }));
}

void HudViewManager::Enabled() {
  ChangePlusIconVisibility(shopDisplayHandler && shopDisplayHandler->IsShopEnabled() &&
                           !shopDisplayHandler->IsShopOpen());
  for (auto* behaviour : animator->Behaviours<OnStateCompleteBehaviour>()) {
    Keep(behaviour->OnCompleteExtended.On([this](Animator&, const StateInfo& state, int layer) {
      if (animator->LayerName(layer) == AnimatorId("Trophies") && state.Is("Hide")) onTrophiesHided.Fire();
    }));
    Keep(behaviour->OnEnter.On([this, label = behaviour->label](const StateInfo&) {
      if (label == "JournalShow" && !journalButtonIsDisplayed) OnJournalButtonWasShown();
      if (label == "JournalHide" && journalButtonIsDisplayed) OnJournalButtonWasHidden();
    }));
  }
}

void HudViewManager::Start() {
  PlaceHudElements();
  RefreshResourcesCount();
  ResetAnimator();
}

void HudViewManager::PlaceHudElements() {
  for (const auto& element : container->All<IHudElement>()) {
    const auto pattern = element->GetTemplate();
    Object* const parent = pattern ? Owner().FindChild(element->HierarchyPath()) : nullptr;
    if (!parent) continue;
    element->Init();
    Object& instance = Instantiate(*container, *pattern, parent);
    instance.name = pattern->Top().name;
    element->SetInstantiatedObject(instance);
  }
}

// --- for the states

void HudViewManager::Switch(std::initializer_list<const char*> parameters, bool on) {
  for (const char* parameter : parameters) animator->SetBool(parameter, on);
}

void HudViewManager::LockWholeUI(HudLock lock, bool locked) {
  if (locked) {
    locks.insert(lock);
  } else {
    locks.erase(lock);
  }
  for (const auto& blocker : lockUiObjects) blocker->SetActive(IsLocked());
  if (lock == HudLock::Payment && locked) AdvanceTaskNotifications();
}

void HudViewManager::SetSettingsInteractable(bool on) { settings->interactable = on; }
void HudViewManager::SetPlayInteractable(bool on) { playContainer->EnablePlayBtn(on); }
void HudViewManager::UpdateLevelIndex() { playContainer->UpdateLevelIndex(); }
Rect HudViewManager::MapPart() const { return UIUtils::RectOnScreen(mapPart ? *mapPart : Owner()); }

// --- counters

void HudViewManager::RefreshResourcesCount() {
  HudResourceView::InvokeForEachView(GetWorld(), [&](auto& view) { view.UpdateAmount(*inventoryManager); });
}

void HudViewManager::SetResourceAnimatedAmount(float seconds) {
  HudResourceView::InvokeForEachView(GetWorld(), [&](auto& view) { view.SetAnimatedResourceAmountMode(seconds); });
}

void HudViewManager::ChangeResourcesSortingOrder(const SortingLayer& layer, int order) {
  chestsCanvas->SetSorting(layer, order);
  HudResourceView::InvokeForEachView(GetWorld(), [&](auto& view) { view.SetCanvasLayerOverride(layer, order); });
}

void HudViewManager::ResetRewardsSortingOrder() {
  chestsCanvas->overridesSorting = false;
  HudResourceView::InvokeForEachView(GetWorld(), [](auto& view) { view.ResetLayerOverride(); });
}

// --- choices

void HudViewManager::SetVariants(const HudVariants& variants, OnVariant onConfirmed, OnVariant onSelected,
                                 const std::string& question) {
  HudVariantsContainerView& panel = *hudVariantsContainerView;
  panel.OnVariantConfirmed = std::move(onConfirmed);
  selections = panel.OnSelectedEvent.On([onSelected](const std::string& id) { Call(onSelected, id); });
  choiceTitleContainer->SetActive(!question.empty());
  choiceTitleText->text = question;

  const bool isFading = panel.SetVariants(variants);
  if (!variants.empty() && variants.front()->VariantType == HudVariantType::Submission) {
    if (isFading) {
      fadeEnds = panel.OnFadeComplete.On([this] { BreakTrophy(); });
      return;
    }
    trophiesContainerView->JustShow();
  }
  panel.SetDefaultVariant();
}

void HudViewManager::BreakTrophy() {
  fadeEnds.End();
  Keep(trophiesContainerView->OnAnimationComplete.On([this] { hudVariantsContainerView->SetDefaultVariant(); }));
  trophiesContainerView->AnimateBreak();
}

void HudViewManager::ResetVariants() {
  hudVariantsContainerView->Reset();
  hudVariantsContainerView->ClearVariantsToAnimate();
}

void HudViewManager::HideVariants() { hudVariantsContainerView->Hide(); }

void HudViewManager::SetTrophiesStatus(TrophyStatus status) {
  trophiesContainerView->Set(status);
  hudVariantsContainerView->SetTrophy(status);
}

void HudViewManager::RebindTrophiesAfterHide() {
  trophiesContainerView->Rebind();
  trophiesContainerView->BindAnimationBehaviour();
}

void HudViewManager::OnRestoreButtonHandler(int amount) {
  trophiesContainerView->Set(Raised(trophiesContainerView->CurrentStatus, trophiesManager->BuyRestoreItems(amount)));
  trophiesContainerView->JustShow();
}

// --- buttons

void HudViewManager::OnPlayClick() { signalBus->Fire(LevelStartRequestSignal{levelManager->GetCurrentLevel()}); }

void HudViewManager::OnSettingsClick() { signalBus->Fire(OpenSettingsButtonClickedSignal{}); }

void HudViewManager::OnResourcesClicked() {
  // Beside the map's buttons and over the offer of moves. Elsewhere the counter only shows where rewards fly to.
  const bool isOutOfMoves = IsCurrentPopup(*popupViewManager, "OOMPopup");
  if ((!ShowsButtons() || IsLocked()) && !isOutOfMoves) return;
  const auto& why = isOutOfMoves ? outOfMovesShopOpenData : shopOpenData;
  if (!why || !shopDisplayHandler || !shopDisplayHandler->IsShopEnabled()) return comingSoonViewManager->Show();
  if (shopDisplayHandler->IsShopOpen()) return;
  signalBus->Fire(OpenShopSignal{why, [self = Ref(*this)] {
                                   if (self) self->ChangePlusIconVisibility(false);
                                 }});
}

void HudViewManager::ChangePlusIconVisibility(bool visible) {
  if (resourcesPlusIcon) resourcesPlusIcon->SetActive(visible);
}

}  // namespace lumora
