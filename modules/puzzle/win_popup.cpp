#include "modules/puzzle/win_popup.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/contracts/rewards.h"
#include "modules/puzzle/puzzle_level.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

void ZudaDerWinPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("icon", icon);
  fields("rewardsContainer", rewardsContainer);
  fields("moveAnimation", moveAnimation);
  fields("OnClickWhenIntroAnimationFinished", OnClickWhenIntroAnimationFinished);
  fields.Operation("AllowTapToContinue", &ZudaDerWinPopupView::AllowTapToContinue);
  fields.Operation("OnContinueHandler", &ZudaDerWinPopupView::OnContinueHandler);
}

void ZudaDerWinPopupView::Inject(Injector& needs) {
  needs(audioManager);
  needs(levelManager);
  needs(rewardIcons);
  needs(signalBus);
}

void ZudaDerWinPopupView::Initialized() {
  signalBus->Fire(LockInventoryItemsSignal{{QVInventoryItemsGenerated::Star_Id}});
  Keep(signalBus->On<OnLoadingStartedSignal>([this](auto&) { ReleaseCounter(); }));  // whatever way leads out
  const Items won = CompleteLevel();
  hasWonStar = std::ranges::count(won, QVInventoryItemsGenerated::Star_Id, &BaseInventoryItemEntity::Id) > 0;
  if (!rewardsContainer) return;
  for (Object* picture : rewardIcons->GetItems(won)) picture->SetParent(rewardsContainer.Get(), Placement::Local);
}

// An event pays its own levels when it hears that they are completed.
Items ZudaDerWinPopupView::CompleteLevel() {
  const auto& end = Data();
  const Level& level = end.LevelConfigEntity;
  Items won;
  const Subscription paying = signalBus->On<OnLevelRewardGrantedSignal>([&](const OnLevelRewardGrantedSignal& reward) {
    if (!reward.Transaction) return;
    for (const auto& [id, amount] : reward.Transaction->CurrencySource) won.push_back({id, amount});
  });
  levelManager->CompleteLevel(level);
  signalBus->Fire(OnLevelCompletedSignal{LevelNumberOf(level), level, static_cast<float>(end.MinimumFPS),
                                         static_cast<float>(end.AverageFPS)});
  return won;
}

void ZudaDerWinPopupView::AllowTapToContinue() { glassAnimationIsActive = false; }

void ZudaDerWinPopupView::OnContinueHandler() {
  if (std::exchange(glassAnimationIsActive, true)) return;
  OnClickWhenIntroAnimationFinished.Fire();
  if (!hasWonStar) return Leave();
  const bool flies = moveAnimation->StartAnimation(
      *icon, [this] { OnIconCollected(); }, [this] { OnIconArrived(); });
  if (flies) return;
  OnIconArrived();  // a game without a HUD
  OnIconCollected();
}

void ZudaDerWinPopupView::OnIconArrived() {
  audioManager->PlaySound("Chime_MagGlass_Land");
  signalBus->Fire(SetAnimatedAmountModeSignal{});
  ReleaseCounter();
}

void ZudaDerWinPopupView::ReleaseCounter() {
  signalBus->Fire(UnlockInventoryItemSignal{QVInventoryItemsGenerated::Star_Id});
}

void ZudaDerWinPopupView::OnIconCollected() {
  icon->SetActive(false);
  Leave();
}

void ZudaDerWinPopupView::Leave() {
  GetWorld().Post([self = Ref(*this)] {
    if (self) self->Close();
  });
}

void ZudaDerWinPopupView::Close() {
  const auto& end = Data();
  const Level& level = end.LevelConfigEntity;
  CloseBehindLoadingScreen(*signalBus);
  signalBus->Fire(GameFieldExitFlowParametrizedSignal{{LevelNumberOf(level), false, level},
                                                      end.MovesTaken,
                                                      end.MovesAvailable,
                                                      static_cast<int>(end.MinimumFPS),
                                                      static_cast<int>(end.AverageFPS)});
}

void ZudaDerWinPopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "AllowTapToContinue");
  check.MustCall(*this, "OnContinueHandler");
  if (!icon || !moveAnimation) return check.Refuse(*this, "an icon and its flight (moveAnimation) are needed");
  moveAnimation->CheckSourceWithin(Owner(), check);
}

}  // namespace lumora
