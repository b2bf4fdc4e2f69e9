#include "modules/puzzle/out_of_moves_popup.h"

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/text.h"
#include "puzzle/core/events/action.h"
#include "puzzle/view/board/field_view.h"
#include "puzzle/view/board/view_factory.h"
#include "puzzle/view/match3_controller.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "ui/popups/fader_view.h"

namespace lumora {

void ZudaDerOutOfMovesPopup::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("movesLabel", movesLabel);
  fields("perlsLabel", perlsLabel);
  fields("scoresPanel", scoresPanel);
  fields("boardFrame", boardFrame);
  fields("shopOpenData", shopOpenData);
  fields.Operation("OnPlayButtonHandler", &ZudaDerOutOfMovesPopup::OnPlayButtonHandler);
}

void ZudaDerOutOfMovesPopup::Inject(Injector& needs) {
  needs(inventoryManager);
  needs(itemsManager);
  currencyOffer.Inject(needs);
  needs(signalBus);
}

void ZudaDerOutOfMovesPopup::Initialized() {
  cachedController = Match3Controller::Find(GetWorld());
  fieldScaler = GetWorld().First<FieldScaler>();
  if (movesLabel) movesLabel->text = "+" + std::to_string(Data().MovesToAdd);
  if (perlsLabel) perlsLabel->text = std::to_string(Data().CrystalsAmount);
}

void ZudaDerOutOfMovesPopup::Open() {
  Popup::Open();
  ShowBoard();
  ShowGoals();  // not before: the mark of a reached goal is animated, and nothing moves on a hidden popup
}

// Whoever pays wants to see whether a few moves will do.
void ZudaDerOutOfMovesPopup::ShowBoard() {
  if (fieldScaler && boardFrame) fieldScaler->MoveInto(*boardFrame);
  if (auto* const fader = Owner().InChildren<FaderView>()) fader->Dim(0);  // it only keeps taps from the board
}

void ZudaDerOutOfMovesPopup::ShowGoals() {
  auto* const board = cachedController ? dynamic_cast<IAnimatableView*>(cachedController->FieldMediator()) : nullptr;
  if (!scoresPanel || !board) return;
  ViewFactory factory(*board);
  scoresPanel->Init(Data().Target, factory);
}

void ZudaDerOutOfMovesPopup::OnPlayButtonHandler() {
  // A board that still moves would not take the moves that were paid for.
  if (Data().WasBough || !cachedController || cachedController->CoreIsBusy()) return;
  const Guid& crystal = QVInventoryItemsGenerated::Crystal_Id;
  if (inventoryManager->SpendableAmountOf(crystal) < Data().CrystalsAmount) return currencyOffer.Show(shopOpenData);

  signalBus->Fire(OnLevelContinueAfterOOMSignal{});
  const Transaction payment = itemsManager->DisposeItem({crystal, Data().CrystalsAmount}, "");
  cachedController->ApplyAction(std::make_shared<puzzle::AddMovesAction>(Data().MovesToAdd));
  signalBus->Fire(OnLevelBuyExtraMovesSignal{payment, Data().MovesToAdd});
  Data().WasBough = true;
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
