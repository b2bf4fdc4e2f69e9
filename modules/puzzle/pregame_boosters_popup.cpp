/*
 * Offers the boosters before the first move and spends those the player checks. The manager
 * decides whether there is anything to offer and hands the configs to the board's controller. The
 * popup then makes one button for each entry of a fixed table, and each button keeps its own
 * checked state. The play button pays for what is checked, while GetCheckedPregameBoosters reads
 * the same buttons to tell which boosters were chosen.
 */
#include "modules/puzzle/pregame_boosters_popup.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/time/tween.h"
#include "modules/puzzle/buy_booster_popup.h"
#include "puzzle/view/match3_controller.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

using enum puzzle::PreGameBoosterType;

void ZudaDerPregameBoostersManager::OpenPregameBoosterPopup() {
  const auto configs = container->Get<IRepository<BoosterConfigEntity>>()->GetAll();
  if (std::ranges::none_of(configs, [](const auto& config) { return config->IsEnabled; })) return;
  // The board is found by the object's name: renaming "Player" in the scene would end in the log
  // line below.
  const Object* player = container->Get<World>()->Find("Player");
  if (auto* controller = player ? player->Get<Match3Controller>() : nullptr) {
    controller->ShowPreGameBoosters(configs);
  } else {
    ZemblaLogger::Log("ZudaDerPregameBoostersManager -> Match3Controller is null !!!");
  }
}

// --- one booster

void PregameBoosterButtonView::Describe(Fields& fields) {
  fields("amountLabel", amountLabel);
  fields("iconImage", iconImage);
  fields("animator", animator);
  fields.Operation("TurnOnBooster", &PregameBoosterButtonView::TurnOnBooster);
  fields.Operation("TurnOffBooster", &PregameBoosterButtonView::TurnOffBooster);
  fields.Operation("Toggle", &PregameBoosterButtonView::Toggle);
  fields.Operation("ShopButtonClicked", &PregameBoosterButtonView::ShopButtonClicked);
}

void PregameBoosterButtonView::Inject(Injector& needs) {
  needs(signalBus);
  popups.Inject(needs);
  needs(inventoryManager);
  needs(itemsIconsManager);
}

// Must run after injection, since it uses the icons, the inventory and the signal bus at once.
void PregameBoosterButtonView::Init(const Guid& item, puzzle::PreGameBoosterType type, Configs configs) {
  itemId = item;
  boosterType = type;
  boosterConfig = std::move(configs);
  if (iconImage) iconImage->sprite = itemsIconsManager->GetIconSprite(item);
  const auto config = std::ranges::find_if(boosterConfig, [&](const auto& c) { return c->BoosterItemId == item; });
  // A booster without a config counts as locked, just like one whose config is disabled.
  isUnlocked = config != boosterConfig.end() && (*config)->IsEnabled;
  // The amount may have changed in the shop, so the label and the animator are brought up to date
  // when it closes.
  Keep(signalBus->On<OnShopViewClosedSignal>([this](const OnShopViewClosedSignal&) { UpdateView(); }));
  UpdateView();
}

int PregameBoosterButtonView::Amount() const { return inventoryManager->AmountOf(itemId); }

void PregameBoosterButtonView::UpdateView() {
  if (amountLabel) amountLabel->text = std::to_string(Amount());
  if (!animator) return;
  animator->SetInt("BoostAmount", Amount());
  animator->SetBool("Unlocked", isUnlocked);
}

// Sets the mark without looking at the lock or the amount. Toggle asks for both first;
// TurnOnBooster and TurnOffBooster come straight here.
void PregameBoosterButtonView::Check(bool on) {
  isChecked = on;
  if (animator) animator->SetBool("Active", on);
}

void PregameBoosterButtonView::Toggle() {
  // The amount matters only for checking: with 0 left a checked booster can still be unchecked,
  // but an unchecked one stays so. A locked one does not react at all.
  if (isUnlocked && (isChecked || Amount() > 0)) Check(!isChecked);
}

void PregameBoosterButtonView::ShopButtonClicked() {
  // Holds a Ref instead of a bare this, because the button may be gone by the time the popup
  // closes.
  const auto closed = [self = Ref(*this)](ZudaDerBuyPregameBoosterPopupView& shop) {
    if (self && shop.BoosterWasBought()) self->UpdateView();
  };
  popups.Open<ZudaDerBuyPregameBoosterPopupView>({itemId, boosterConfig}, {.OnClosed = closed});
}

// --- all of them

void ZudaDerPregameBoosterPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("buttonsLayout", buttonsLayout);
  fields("boosterButtonTemplate", boosterButtonTemplate);
  fields("shade", shade);
  fields.Operation("OnPlayButtonClicked", &ZudaDerPregameBoosterPopupView::OnPlayButtonClicked);
}

void ZudaDerPregameBoosterPopupView::Inject(Injector& needs) {
  needs(container);
  needs(itemsManager);
}

void ZudaDerPregameBoosterPopupView::Start() {
  using Ids = QVInventoryItemsGenerated;
  // The order of this table is the order in which buttons are made, paid for and reported as
  // checked.
  const std::tuple<const char*, puzzle::PreGameBoosterType, Guid> boosters[] = {
      {"Rocket", Rocket, Ids::RocketPreGameBooster_Id},
      {"Bomb", Bomb, Ids::BombPreGameBooster_Id},
      {"Lightbulb", Lightbulb, Ids::LightbulbPreGameBooster_Id},
      {"PlusThreeMoves", PlusThreeMoves, Ids::PlusXMovesPreGameBooster_Id}};
  for (const auto& [name, type, item] : boosters) {
    // The template must carry a PregameBoosterButtonView, which is fetched below without a test.
    // The copy is switched on by hand, whatever state the template is in.
    Object& copy = Instantiate(*container, *boosterButtonTemplate, buttonsLayout.Get());
    copy.name = name;
    copy.SetActive(true);
    auto& button = *copy.Get<PregameBoosterButtonView>();
    // Each button gets the whole list: it finds its own entry there and passes the list on to the
    // buying popup.
    button.Init(item, type, Data().BoostersConfig);
    instantiatedButtons.push_back(button);
  }
}

void ZudaDerPregameBoosterPopupView::Open() {
  PregameBoosterPopup::Open();
  if (!shade) return;
  shade->alpha = 0;
  // The shade is full after half the opening time: with 0.4 seconds to open, it takes 0.2.
  tween::Fade(*shade, 1, openSeconds / 2).Opening();
}

void ZudaDerPregameBoosterPopupView::Close() {
  PregameBoosterPopup::Close();
  if (shade) tween::Fade(*shade, 0, closeSeconds).Unscaled();
}

void ZudaDerPregameBoosterPopupView::OnPlayButtonClicked() {
  // The marks are not cleared after paying, so GetCheckedPregameBoosters still names these
  // boosters once the popup is closing.
  for (const auto& button : instantiatedButtons)
    if (button->IsChecked()) itemsManager->DisposeItem({button->ItemId(), 1}, "");
  Close();
}

std::vector<puzzle::PreGameBoosterType> ZudaDerPregameBoosterPopupView::GetCheckedPregameBoosters() const {
  std::vector<puzzle::PreGameBoosterType> checked;
  // Empty references are skipped. With Rocket and Lightbulb checked the result is those two, in
  // that order.
  for (const auto& button : instantiatedButtons)
    if (button && button->IsChecked()) checked.push_back(button->BoosterType());
  return checked;
}

void ZudaDerPregameBoosterPopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "OnPlayButtonClicked");
}

}  // namespace lumora
