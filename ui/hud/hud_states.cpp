#include "ui/hud/hud_states.h"

#include <algorithm>

#include "engine/draw/drawable.h"
#include "framework/views/look_first.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "ui/hud/hud_view_manager.h"

namespace lumora {

void MissionsWatchingState::Inject(Injector& needs) {
  needs(missions);
  HudStateEntity::Inject(needs);
}

void MissionsWatchingState::Listen() {
  On<OnRelicTrailsVisibleSignal>(
      [this](auto& signal) { openTrails = std::max(openTrails + (signal.IsVisible ? 1 : -1), 0); });
  On<OnBeforeActivatePopup>([this](auto& signal) {
    if (!signal.Popup->CoversAll()) return;
    isLeaving = true;
    openTrails = 0;
  });
  On<OnSceneLoadedSignal>([this](auto&) { isLeaving = false; });
  On<OnLoadingCompleteSignal>([this](auto&) { isLeaving = false; });
  On<StartCollectingRewardsSignal>([this](auto&) { isCollectingRewards = true; });
  On<EndCollectingRewardsSignal>([this](auto&) { isCollectingRewards = false; });
}

// --- hidden

void HideAllStateEntity::StartState() {
  using namespace HudParameter;
  hud->Switch({Choices, Play, Trophies, Chests, Settings, BoosterTray, GemMeter, StarMeter, RTMeter, Avatar}, false);
  for (const char* trigger : {"HideConfirm", "HideJournal", "HideDescription"}) hud->Trigger(trigger);
}

void HideAllStateEntity::EndState() { hud->ResetRewardsSortingOrder(); }

bool HideAllStateEntity::IsReadyForExit() {
  return !IsNeeded() || std::ranges::any_of(choices, &ChoiceHudState::IsReadyForActivation);
}

bool HideAllStateEntity::IsReadyForActivation() {
  return !IsMainScene() || IsNeeded() || std::ranges::any_of(choices, &ChoiceHudState::IsUnderWay);
}

// --- shown

void ShowAllStateEntity::Inject(Injector& needs) {
  needs.Optional(preloaderViewManager);
  needs.Optional(services);
  MissionsWatchingState::Inject(needs);
}

void ShowAllStateEntity::Listen() {
  MissionsWatchingState::Listen();
  On<OnMissionCompletedSignal>([this](auto&) { followsMission = true; });
}

void ShowAllStateEntity::StartState() {
  using namespace HudParameter;
  hud->ResetRewardsSortingOrder();
  hud->SetSettingsInteractable(true);
  hud->SetPlayInteractable(true);
  hud->UpdateLevelIndex();
  hud->Switch({Play, Chests, Settings, GemMeter, StarMeter, RTMeter, Avatar}, true);
  hud->Trigger("ShowJournal");
  if (std::exchange(followsMission, false)) LetLookFirst(hud->GetWorld());  // many still tap the talk away
}

void ShowAllStateEntity::EndState() {
  hud->SetSettingsInteractable(false);
  hud->SetPlayInteractable(false);
}

bool ShowAllStateEntity::IsReadyForActivation() {
  return !isCollectingRewards && !IsScreenTaken() && IsMainScene() && services && services->IsInitialized &&
         !(preloaderViewManager && preloaderViewManager->IsPreloading());
}

// --- rewards

void ShownRewardsStateEntity::Inject(Injector& needs) {
  needs(popupViewManager);
  HudStateEntity::Inject(needs);
}

void ShownRewardsStateEntity::Listen() {
  On<OnBeforeActivatePopup>([this](auto& signal) { OnBeforeActivate(*signal.Popup); });
  On<StartCollectingRewardsSignal>([this](auto& signal) {
    if (request == Request::Show) return ShowAlso(signal);
    layerOverride = signal.LayerOrder;
    Show(signal.RewardIds, signal.RewardContainsChests);
  });
  On<EndCollectingRewardsSignal>([this](auto&) {
    if (request == Request::Show) request = Request::Exit;
  });
  On<OnShopViewClosedSignal>([this](auto&) {
    if (!IsCurrentPopup(*popupViewManager, "OOMPopup")) return;
    request = Request::Show;
    keepGemCounterVisible = false;
  });
}

void ShownRewardsStateEntity::OnBeforeActivate(BasePopup& popup) {
  using Item = QVInventoryItemsGenerated;
  const std::string& id = popup.PopupDataEntity()->PopupId;
  if (id == "WinPopup" || id == "OOMPopup") {
    Show({id == "WinPopup" ? Item::Star_Id : Item::Crystal_Id}, false);
    this->popup = popup;
    popupCloses = popup.OnClose.On([this](BasePopup&) { request = Request::Exit; });
  } else if (id == "ShopView") {
    request = Request::Exit;
    keepGemCounterVisible = true;
  } else if (id == "LM_ChestOpeningScreen" && std::exchange(showChests, false)) {
    hud->Switch({HudParameter::Chests}, false);  // one that found no slot opens right where they are
  }
}

void ShownRewardsStateEntity::Show(std::vector<Guid> items, bool withChests) {
  popup.reset();
  itemsToShow = std::move(items);
  showChests = withChests;
  request = Request::Show;
  if (isShowing) ShowCounters();  // the last ones have just arrived
}

// A chest may open while the things of a mission fly.
void ShownRewardsStateEntity::ShowAlso(const StartCollectingRewardsSignal& more) {
  if (more.LayerOrder) layerOverride = more.LayerOrder;
  itemsToShow.insert(itemsToShow.end(), more.RewardIds.begin(), more.RewardIds.end());
  if (isShowing) ShowCounters();
}

void ShownRewardsStateEntity::ProcessState() {
  if (popup && !*popup) request = Request::Exit;  // it has gone with its scene, and told nobody
}

bool ShownRewardsStateEntity::Shows(const Guid& item) const { return std::ranges::count(itemsToShow, item) > 0; }

void ShownRewardsStateEntity::StartState() {
  isShowing = true;
  hud->LockWholeUI(HudLock::State, true);
  ShowCounters();
}

void ShownRewardsStateEntity::ShowCounters() {
  using namespace HudParameter;
  using Item = QVInventoryItemsGenerated;
  hud->ChangeResourcesSortingOrder("UI", layerOverride.value_or(5));
  const auto hasMeter = [](const Guid& item) {
    return item == Item::Crystal_Id || item == Item::Star_Id || item == Item::Coin_Id;
  };
  if (!std::ranges::all_of(itemsToShow, hasMeter)) {
    hud->Switch({BoosterTray}, true);
    hud->Switch({Play}, false);  // stands where the tray comes
  }
  if (showChests) hud->Switch({Chests}, true);
  if (Shows(Item::Crystal_Id)) hud->Switch({GemMeter}, true);
  if (Shows(Item::Star_Id)) hud->Switch({StarMeter}, true);
  if (Shows(Item::Coin_Id)) hud->Switch({RTMeter}, true);
}

void ShownRewardsStateEntity::EndState() {
  using namespace HudParameter;
  hud->Switch({Chests, BoosterTray, StarMeter, RTMeter}, false);
  if (!keepGemCounterVisible) hud->Switch({GemMeter}, false);
  hud->LockWholeUI(HudLock::State, false);
  request = Request::None;
  isShowing = showChests = false;
  itemsToShow.clear();
}

// --- shop

void ShownShopStateEntity::Listen() {
  On<OpenShopSignal>([this](const OpenShopSignal& signal) {
    const auto preceding = signal.ShopOpenData ? signal.ShopOpenData->PrecedingAction() : nullptr;
    if (preceding && preceding->Description() == action) request = Request::Show;
  });
  // One that could not open must not make room later.
  On<OnShopViewClosedSignal>(
      [this](auto&) { request = std::exchange(hasEnteredState, false) ? Request::Exit : Request::None; });
}

void ShownShopStateEntity::StartState() {
  MakeRoom(true);
  hud->ChangeResourcesSortingOrder("UI", 10);
  hasEnteredState = true;
}

void ShownShopStateEntity::EndState() {
  MakeRoom(false);
  hud->ResetRewardsSortingOrder();
  request = Request::None;
}

void ShownShopStateEntity::MakeRoom(bool forShop) {
  using namespace HudParameter;
  if (over == Over::Map) {
    hud->Switch({RTMeter, StarMeter, Play, Settings, Chests}, !forShop);
    hud->LockWholeUI(HudLock::State, forShop);
  } else if (over == Over::Level) {
    hud->Switch({GemMeter}, forShop);
    if (!forShop) hud->LockWholeUI(HudLock::State, false);
  }
}

}  // namespace lumora
