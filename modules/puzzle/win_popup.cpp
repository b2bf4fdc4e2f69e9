#include "modules/puzzle/win_popup.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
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
  fields("figure", figure);
  fields("figureTemplate", figureTemplate);
  fields("moveAnimation", moveAnimation);
  fields("OnClickWhenIntroAnimationFinished", OnClickWhenIntroAnimationFinished);
  fields.Operation("AllowTapToContinue", &ZudaDerWinPopupView::AllowTapToContinue);
  fields.Operation("OnContinueHandler", &ZudaDerWinPopupView::OnContinueHandler);
}

void ZudaDerWinPopupView::Inject(Injector& needs) {
  needs(audioManager);
  needs(rewardIcons);
  needs(signalBus);
  needs(container);
  needs.Optional(customization);
}

void ZudaDerWinPopupView::Initialized() {
  if (figure && customization) {
    Instantiate(*container, *figureTemplate, figure.Get());
    figure->SetActive(true);
    icon->Parent()->SetActive(HasWonStar());  // without a figure, the window would be empty
  }
  if (!rewardsContainer) return;
  for (Object* picture : rewardIcons->GetItems(Data().Won))
    picture->SetParent(rewardsContainer.Get(), Placement::Local);
}

bool ZudaDerWinPopupView::HasWonStar() const {
  return std::ranges::any_of(Data().Won,
                             [](const auto& item) { return item.Id == QVInventoryItemsGenerated::Star_Id; });
}

void ZudaDerWinPopupView::AllowTapToContinue() { glassAnimationIsActive = false; }

void ZudaDerWinPopupView::OnContinueHandler() {
  if (std::exchange(glassAnimationIsActive, true)) return;
  OnClickWhenIntroAnimationFinished.Fire();
  if (!HasWonStar()) return Leave();
  const bool flies = moveAnimation->StartAnimation(
      *icon, [this] { OnIconCollected(); }, [this] { OnIconArrived(); });
  if (flies) return;
  OnIconArrived();  // a game without a HUD
  OnIconCollected();
}

void ZudaDerWinPopupView::OnIconArrived() {
  audioManager->PlaySound("Chime_MagGlass_Land");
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
