#include "ui/hud/chest_view.h"

#include <algorithm>
#include <map>

#include "engine/assets/content_check.h"
#include "engine/device/input.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/views.h"
#include "framework/views/ui_utils.h"
#include "ui/hud/chest_icon.h"
#include "ui/hud/hud_state_machine.h"

namespace lumora {
namespace {

struct ExistingChestViews : std::map<int, ChestView*> {
  explicit ExistingChestViews(World&) {}
};

const char* ParameterOf(std::optional<ChestStateEnum> state) {
  return state ? EnumNames<ChestStateEnum>[static_cast<int>(*state)].data() : "Empty";
}

}  // namespace

// --- the slots of a world

ChestView* ChestView::GetViewByIndex(World& world, int slot) {
  const auto& views = world.Use<ExistingChestViews>();
  const auto found = views.find(slot);
  return found == views.end() ? nullptr : found->second;
}

void ChestView::LockUpdatesForAllEmptySlots(World& world) {
  for (const auto& [slot, view] : world.Use<ExistingChestViews>())
    if (!view->cachedState) view->LockUpdates(true);
}

void ChestView::UnlockUpdatesForAllSlots(World& world) {
  for (const auto& [slot, view] : world.Use<ExistingChestViews>()) view->LockUpdates(false);
}

bool ChestView::HasOpenPopup(World& world) {
  return std::ranges::any_of(world.Use<ExistingChestViews>(), [](auto& entry) { return entry.second->popupOpened; });
}

void ChestView::Enabled() { GetWorld().Use<ExistingChestViews>()[chestSlotIndex] = this; }

void ChestView::Destroyed() {
  std::erase_if(GetWorld().Use<ExistingChestViews>(), [this](const auto& entry) { return entry.second == this; });
}

// --- how it is made

void ChestView::Face::Describe(Fields& fields) {
  fields("button", button);
  fields("chestName", chestName);
  fields("time", time);
  fields("price", price);
  fields("close", close);
  fields("startOpen", startOpen);
  fields("openNow", openNow);
  fields("timePopup", timePopup);
  fields("pricePopup", pricePopup);
}

void ChestView::Describe(Fields& fields) {
  fields("chestSlotIndex", chestSlotIndex);
  fields("chestIcons", chestIcons);
  fields("flyTarget", flyTarget);
  fields("available", available);
  fields("locked", locked);
  fields("unlocking", unlocking);
  fields("empty", empty);
  fields("claimable", claimable);
  fields("animator", animator);
  fields("shopOpenData", shopOpenData);
  fields.Operation("ClosePopup", &ChestView::ClosePopup);
}

void ChestView::Inject(Injector& needs) {
  needs(chestsManager);
  needs(hudStateMachine);
  needs(localization);
  needs.Optional(shop);
  needs(signalBus);
}

void ChestView::CheckContent(ContentCheck& check) const {
  if (!available.IsComplete() || !available.startOpen || !locked.IsComplete() || !unlocking.IsComplete() ||
      !unlocking.price || !empty || !claimable || !flyTarget)
    check.Refuse(*this, "a button or a text of one of its states is missing, or the flyTarget");
  for (const char* parameter : {"Empty", "Available", "Locked", "Unlocking", "Claimable", "PopupIntro", "PopupOutro"})
    if (!animator || !animator->HasParameter(parameter))
      check.Refuse(*this, "its animator needs the parameter \"" + std::string(parameter) + '"');
}

void ChestView::Created() {
  for (const Face* face : {&available, &locked, &unlocking}) Listen(*face);
  Keep(empty->onClick.On([this] { OpenPopup(); }));
  Keep(available.startOpen->onClick.On([this] { StartOpen(); }));
  Keep(claimable->onClick.On([this] { Claim(); }));
}

void ChestView::Listen(const Face& face) {
  Keep(face.button->onClick.On([this] { OpenPopup(); }));
  Keep(face.close->onClick.On([this] { ClosePopup(); }));
  Keep(face.openNow->onClick.On([this] { OpenNow(); }));
}

// --- how it looks

void ChestView::Update() {
  using enum HudStateStatus;
  const HudStateStatus hud = hudStateMachine->CurrentStateType();
  const bool isMapTouched = GetWorld().Use<Input>().WentDown() && !UIUtils::IsPointerOverUIObject(GetWorld());
  if (hud == Hidden || isMapTouched) ClosePopup();  // or it would lie over the map when the player comes back
  if ((hud != Shown && hud != Rewards) || updatesAreLocked) return;
  chest = chestsManager->GetChestState(chestSlotIndex);
  const State now = chest ? State(chest->State()) : std::nullopt;
  if (now != cachedState || !isInited || (chest && chest->Id() != shownChest)) ChangeLook(now);
  if (now == ChestStateEnum::Unlocking) Fill(unlocking, UIUtils::ClockText(chest->RemainTime()));
}

void ChestView::ChangeLook(State to) {
  animator->SetBool(ParameterOf(cachedState), false);
  animator->SetBool(ParameterOf(to), true);
  isInited = true;
  cachedState = to;
  if (!to || to == ChestStateEnum::Claimable) ClosePopup();
  if (!to) return;
  shownChest = chest->Id();
  for (const auto& icon : chestIcons) icon->Init(chest->ChestId().Id);
  if (to == ChestStateEnum::Available) Fill(available, UIUtils::ShortTimeText(chest->RemainTime(), *localization));
  if (to == ChestStateEnum::Locked) Fill(locked, UIUtils::ShortTimeText(chest->RemainTime(), *localization));
}

void ChestView::Fill(const Face& face, const std::string& time) {
  const int gems = chest->GemsToPurchase();
  const std::string price = gems > 0 ? std::to_string(gems) : localization->GetTranslation("FREE");
  face.chestName->text = localization->GetTranslation(chest->ChestId().Name);
  face.time->text = face.timePopup->text = time;
  face.pricePopup->text = price;
  if (face.price) face.price->text = price;
}

// --- what the player does

void ChestView::OpenPopup() {
  if (hudStateMachine->CurrentStateType() != HudStateStatus::Shown || popupOpened) return;
  for (const auto& [slot, other] : GetWorld().Use<ExistingChestViews>()) other->ClosePopup();
  popupOpened = true;
  animator->SetTrigger("PopupIntro");
}

void ChestView::ClosePopup() {
  if (std::exchange(popupOpened, false)) animator->SetTrigger("PopupOutro");
}

void ChestView::StartOpen() {
  if (!chest || chest->State() != ChestStateEnum::Available) return;  // a second finger may have started it just now
  const Guid id = chest->Id();
  chestsManager->StartOpeningChest(id);
  signalBus->Fire(OnChestUnlockWaitStarted{chest->Index(), id});
}

void ChestView::OpenNow() {
  if (!chest || !popupOpened) return;  // a second tap on "Start" may meet this button as the popup leaves
  const int index = chest->Index();
  const Guid id = chest->Id();
  const ChestForceOpenStatusEnum status = chestsManager->ForceOpenChestInSlot(id);
  if (status == ChestForceOpenStatusEnum::Success) {
    chest = nullptr;  // a second tap in this frame finds nothing
    ClosePopup();
    signalBus->Fire(OnChestUnlockedByCurrency{index, id});
  } else if (status == ChestForceOpenStatusEnum::NotEnoughCurrency) {
    if (shopOpenData && shop && shop->IsShopEnabled()) {
      // Not within the tap, which has asked for no shop: so it takes no tap at first.
      GetWorld().Post([bus = signalBus, why = shopOpenData] { bus->Fire(OpenShopSignal{why, {}}); });
    } else {
      signalBus->Fire(NotEnoughCurrencySignal{});
    }
  }
}

void ChestView::Claim() {
  if (!chest || hudStateMachine->CurrentStateType() != HudStateStatus::Shown) return;
  chestsManager->FinishOpeningChest(std::exchange(chest, nullptr)->Id());
}

}  // namespace lumora
