#include "modules/puzzle/out_of_moves_popup.h"

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/widgets/text.h"
#include "modules/puzzle/not_enough_crystals_popup.h"
#include "puzzle/core/events/action.h"
#include "puzzle/view/field_view.h"
#include "puzzle/view/match3_controller.h"
#include "puzzle/view/view_factory.h"
#include "sdk/economy/qv_inventory_items.h"

namespace lumora {

void ZudaDerOutOfMovesPopup::Describe(Fields& fields) {
  LevelPopup::Describe(fields);
  fields("movesLabel", movesLabel);
  fields("perlsLabel", perlsLabel);
  fields("scoresPanel", scoresPanel);
  fields("shopOpenData", shopOpenData);
  fields.Operation("OnPlayButtonHandler", &ZudaDerOutOfMovesPopup::OnPlayButtonHandler);
}

void ZudaDerOutOfMovesPopup::Inject(Injector& needs) {
  needs(assetsManagerAsync);
  needs(inventoryManager);
  needs(itemsManager);
  needs(popupViewManager);
  needs(shopViewDisplayHandler);
  needs(signalBus);
}

void ZudaDerOutOfMovesPopup::Created() {
  Keep(OnInited.On([this](BasePopup&) { ShowOffer(); }));
}

void ZudaDerOutOfMovesPopup::ShowOffer() {
  cachedEntity = Data<ZudaDerOutOfMovesPopupViewEntity>();
  cachedController = GetWorld().First<Match3Controller>();
  fieldScaler = GetWorld().First<FieldScaler>();
  if (movesLabel) movesLabel->text = "+" + std::to_string(cachedEntity->MovesToAdd);
  if (perlsLabel) perlsLabel->text = std::to_string(cachedEntity->CrystalsAmount);
}

void ZudaDerOutOfMovesPopup::Open() {
  LevelPopup::Open();
  ShowGoals();  // not before: the mark of a reached goal is animated, and nothing moves on a hidden popup
}

void ZudaDerOutOfMovesPopup::ShowGoals() {
  auto* const board = cachedController ? dynamic_cast<IAnimatableView*>(cachedController->FieldMediator()) : nullptr;
  if (!scoresPanel || !board) return;
  ViewFactory factory(*board);
  AddGoalBuilders(factory);
  scoresPanel->Init(cachedEntity->Target, factory);
}

void ZudaDerOutOfMovesPopup::OnPlayButtonHandler() {
  // A board that still moves would not take the moves that were paid for.
  if (cachedEntity->WasBough || !cachedController || cachedController->CoreIsBusy()) return;
  const Guid& crystal = QVInventoryItemsGenerated::Crystal_Id;
  if (inventoryManager->AmountOf(crystal) < cachedEntity->CrystalsAmount)
    return OfferCurrency(*shopViewDisplayHandler, shopOpenData, *signalBus, *popupViewManager, assetsManagerAsync);

  signalBus->Fire(OnLevelContinueAfterOOMSignal{});
  const Transaction payment = itemsManager->DisposeItem({crystal, cachedEntity->CrystalsAmount}, "");
  cachedController->ApplyAction(std::make_shared<puzzle::AddMovesAction>(cachedEntity->MovesToAdd));
  signalBus->Fire(OnLevelBuyExtraMovesSignal{payment, cachedEntity->MovesToAdd});
  cachedEntity->WasBough = true;
  Run([this]() -> Routine {
    constexpr double Pause = 0.2;  // the player sees that the button was pressed
    co_await Seconds(Pause);
    Close();
  });
  if (fieldScaler) fieldScaler->ResetScale();
}

void ZudaDerOutOfMovesPopup::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "OnPlayButtonHandler");
  check.MustCall(*this, "Close");
}

}  // namespace lumora
