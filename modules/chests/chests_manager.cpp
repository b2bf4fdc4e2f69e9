/*
 * Moves chests from reward to opening, with the saved profile as the one record of where each of
 * them is. New chests take a free slot or wait outside; from there they are taken in, bought or
 * declined. Each way of opening checks first, then draws the content, and only then lets Open
 * grant it, charge for it and remove the chest. The signal that starts the opening screens is
 * fired last, after the profile has been saved.
 */
#include "modules/chests/chests_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "framework/profile/claim.h"
#include "sdk/core/util/hashing.h"

namespace lumora {
namespace {

void Complain(const std::string& what, const std::string& id) {
  ZemblaLogger::LogError("ChestsManager:: Can't find chest " + what + " with id \"" + id + "\".");
}

}  // namespace

void ChestsManager::Inject(Injector& needs) {
  needs(container);
  needs(catalogue);
  needs(inventory);
  needs(icons);
  needs(items);
  needs(lootBoxes);
  needs(profiles);
  needs(configs);
  needs(seeds);
  needs(time);
  needs(signalBus);
  rest.Inject(needs);
  // New configuration gives failed lookups another chance. States already made are not dropped, as
  // they keep the configuration they began with.
  configChanges = configs->Changed.On([this] {
    isConfigBroken = false;
    unknownChests.clear();
  });
}

// --- the configuration

std::shared_ptr<const ChestsConfig> ChestsManager::Config() {
  // A failure is remembered until the configuration changes, so callers that ask in each frame
  // neither read it again nor fill the log.
  if (isConfigBroken) return nullptr;
  std::shared_ptr<const ChestsConfig> config;
  try {
    config = configs->GetFromRoot();
  } catch (const std::exception& error) {
    ZemblaLogger::LogError("ChestsManager:: Can't read the configuration: " + std::string(error.what()));
  }
  isConfigBroken = !config;
  return config;
}

std::shared_ptr<const ChestConfig> ChestsManager::ConfigOf(const std::string& chestId) {
  const auto config = Config();
  const ChestConfig* const chest = config ? config->ChestConfigs.Find(chestId) : nullptr;
  if (!chest) Complain("config", chestId);
  // The result points to the one chest but shares ownership of the whole configuration, which
  // keeps the entry alive after a change. For an unknown chest the pointer is null and the result
  // tests as false.
  return {config, chest};
}

lumora::ChestId ChestsManager::TypeOf(const std::string& chestId) {
  const auto types = container->Get<ChestTypesConfig>();
  const ChestTypeDefinition* const type = types->Find(chestId);
  if (!type) ZemblaLogger::LogError("Could not find chest with id " + chestId);
  // A chest without a definition of its own gets the default look, so a missing entry does not
  // stop it from being used.
  return type ? type->Id : types->DefaultConfig.Id;
}

// --- slots

ChestInSlot* ChestsManager::FindInSlot(const Guid& id) {
  // The pointer leads into the saved list itself: writing through it changes the profile, and it
  // must not be used after chests were added or removed.
  auto& chests = Saved().ChestsInSlot;
  const auto found = std::ranges::find(chests, id, &ChestInSlot::Id);
  if (found != chests.end()) return &*found;
  Complain("instance", id.Text());
  return nullptr;
}

// On each of the player's devices the chest of one reward is the same, unless he wins it anew after he has opened it:
// two stories have met, and the one with its mission was given up.
Guid ChestsManager::NewId(size_t place) {
  const std::string& claim = QVInventory::Claim::Current();
  if (claim.empty()) return Guid::New();
  // The hash depends only on the claim and the place, so the first and second chest of one claim
  // differ, yet each gets the same id wherever the claim is processed.
  const Guid id = Guid::Parse(QVBaseHashAlgorithm::GetMD5(claim + ' ' + std::to_string(place))).value();
  return Saved().WasOpened(id) ? Guid::New() : id;
}

// A chest that is no longer configured is kept, but blocks no slot.
std::optional<int> ChestsManager::FreeSlot() {
  for (int slot = 0; slot < SlotsCount(); ++slot)
    if (!GetChestState(slot)) return slot;
  return std::nullopt;
}

void ChestsManager::AddChests(const std::vector<std::pair<std::string, bool>>& chests,
                              std::vector<AddChestSuccess>& added, std::vector<AddChestFailed>& failed) {
  const std::string& claim = QVInventory::Claim::Current();
  bool isAnyAdded = false;
  for (const auto& [chestId, isFree] : chests) {
    const auto chest = ConfigOf(chestId);
    if (!chest) continue;
    // The place is the number of results so far: the first chest gets 0, the next 1. Unknown
    // chests are skipped and take no place. This assumes that the caller passes both lists in the
    // same condition for the same claim.
    const Guid id = NewId(failed.size() + added.size());
    const auto& inSlots = Saved().ChestsInSlot;  // one that waits is the one that comes, and not a second
    // Reported as added with the slot it already has, but nothing is saved or signalled for it.
    if (const auto own = std::ranges::find(inSlots, id, &ChestInSlot::Id); own != inSlots.end()) {
      added.push_back({id, chestId, own->Index});
      continue;
    }
    // A copy waiting outside is removed before the chest is placed again, so that it is never both
    // in a slot and outside.
    std::erase_if(Saved().ChestsOutsideSlot, [&](const ChestOutsideSlot& chest) { return chest.Id == id; });
    if (const auto slot = FreeSlot()) {
      Saved().ChestsInSlot.push_back({id, chestId, *slot, {}, isFree, claim});
      added.push_back({id, chestId, *slot});
    } else {
      // Config cannot be null here, since ConfigOf has just found the chest in it.
      const int price = isFree ? 0 : Config()->PriceOf(std::chrono::minutes(chest->MinutesToUnlock));
      Saved().ChestsOutsideSlot.push_back({id, chestId, price, false, claim});
      failed.push_back({id, chestId, price});
    }
    isAnyAdded = true;
    Tell(chestId, Action::ReceiveChest);
  }
  // One save covers the whole batch.
  if (isAnyAdded) profiles->Save();
}

std::shared_ptr<IChestState> ChestsManager::GetChestState(int slot) {
  // Two share a slot when the older one was not configured for a while: it comes to light behind the other.
  const auto& chests = Saved().ChestsInSlot;
  for (auto chest = chests.rbegin(); chest != chests.rend(); ++chest)
    if (const auto state = chest->Index == slot ? StateOf(*chest) : nullptr) return state;
  return nullptr;
}

std::shared_ptr<IChestState> ChestsManager::GetChestState(const Guid& id) {
  const auto& chests = Saved().ChestsInSlot;
  const auto found = std::ranges::find(chests, id, &ChestInSlot::Id);
  return found == chests.end() ? nullptr : StateOf(*found);
}

// The state is made at the first request and then shared, so later callers get the same object. A
// failed attempt is remembered as well, until the configuration changes.
std::shared_ptr<IChestState> ChestsManager::StateOf(const ChestInSlot& chest) {
  if (const auto* known = states.Find(chest.Id)) return *known;
  if (unknownChests.contains(chest.Id)) return nullptr;
  const auto config = ConfigOf(chest.ChestId);
  if (!config) {
    unknownChests.insert(chest.Id);
    // Only a readable configuration proves that the chest is gone from it. When reading failed,
    // the active chest keeps its claim to the timer.
    if (Config() && Saved().ActiveChest == chest.Id) Saved().ActiveChest = {};  // the others need not wait for it
    return nullptr;
  }
  return states[chest.Id] = std::make_shared<ChestState>(chest, TypeOf(chest.ChestId), *config, Config(),
                                                         profiles->GetOrEmpty<ChestsPlayerProfileState>(), time);
}

bool ChestsManager::StartOpeningChest(const Guid& id) {
  // A reference into the profile: the assignments below change what is saved.
  Guid& active = Saved().ActiveChest;
  if (!active.IsEmpty()) {
    const auto other = GetChestState(active);
    // Asking for the state can itself clear the active chest when its time is up. Whatever is left
    // after this check belongs to a chest that is finished or gone, and must not block the new
    // one.
    if (other && other->State() == ChestStateEnum::Unlocking) {
      ZemblaLogger::LogError("ChestsManager:: Another chest opening in progress.");
      return false;
    }
    active = {};
    profiles->Save();
  }
  ChestInSlot* const chest = FindInSlot(id);
  const auto config = chest ? ConfigOf(chest->ChestId) : nullptr;
  // Checked before anything is written for the new chest, so a failure starts no timer.
  if (!config) return false;
  chest->WillBeOpenedAt = time->GetCurrentTime() + std::chrono::minutes(config->MinutesToUnlock);
  active = id;
  profiles->Save();
  Tell(config->Id, Action::StartTimer);
  return true;
}

// --- opening

// Nothing when the chest's loot box cannot be opened: then the chest stays, and nobody pays for it.
std::optional<Items> ChestsManager::Draw(const ChestConfig& chest) {
  const auto isKnown = [this](const BaseInventoryItemEntity& item) {
    return catalogue->GetItemById(item.Id).has_value();
  };
  if (lootBoxes->TryGetLootBoxNameById(chest.LootBox)) {
    const Items content = lootBoxes->OpenLootBox(chest.LootBox, seeds->GenerateRandom());
    // One item missing from the catalogue rejects the whole draw, rather than granting a part of
    // it.
    if (std::ranges::all_of(content, isKnown)) return content;
  }
  ZemblaLogger::LogError("ChestsManager:: Can't open the loot box \"" + chest.LootBox + "\".");
  return std::nullopt;
}

// A chest that was opened just before may have frozen the counter: what counts is what the player owns.
bool ChestsManager::UnlockToPay(int price) {
  // A free opening leaves the currency counter as it is, even when that is frozen.
  if (price <= 0) return true;
  const Guid currency = Config()->HardCurrencyId;
  inventory->UnlockItem(currency);
  return inventory->SpendableAmountOf(currency) >= price;
}

// Expects that the caller has checked the price and drawn the content. It returns the signal
// instead of firing it, so that callers can add a callback or report the action first. Pointers to
// the chest in the saved lists are not to be used afterwards.
StartChestOpeningFlowSignal ChestsManager::Open(const ChestConfig& chest, const Guid& id, const Items& content,
                                                int price) {
  const ClaimOf<ChestsPlayerProfileState> claim(id.Text());
  LockInventoryItemsSignal counters;
  for (const BaseInventoryItemEntity& item : content) counters.Items.push_back(item.Id);
  // Must come before the grant: the counters have to be frozen while they still show the old
  // amounts.
  signalBus->Fire(counters);
  // Payment and content go through one trade, so neither is booked in a separate step.
  const Transaction transaction = price > 0 ? items->Trade(content, {{Config()->HardCurrencyId, price}}, "", "")
                                            : items->GrantItems(content, "", false);
  Saved().Remove(id);
  profiles->Save();

  const auto flow = std::make_shared<ChestOpeningFlowEntity>();
  flow->SetChest(chest.Id, id);
  flow->SetRewards(content, *catalogue, *icons);
  return {flow, transaction, chest.Id};
}

bool ChestsManager::FinishOpeningChest(const Guid& id) {
  const ChestInSlot* const chest = FindInSlot(id);
  // Here the time must have run out; ForceOpenChestInSlot is the way to open earlier.
  if (!chest || chest->WillBeOpenedAt > time->GetCurrentTime()) return false;
  const auto config = ConfigOf(chest->ChestId);
  const auto content = config ? Draw(*config) : std::nullopt;
  if (!content) return false;
  signalBus->Fire(Open(*config, id, *content, 0));
  return true;
}

ChestForceOpenStatusEnum ChestsManager::ForceOpenChestInSlot(const Guid& id) {
  using enum ChestForceOpenStatusEnum;
  const ChestInSlot* const chest = FindInSlot(id);
  if (!chest) return UnableToFindChest;
  const auto state = StateOf(*chest);
  // Asked again although a state exists: the state's price follows the configuration it was made
  // with, while the loot box comes from the present one.
  const auto config = state ? ConfigOf(chest->ChestId) : nullptr;
  if (!config) return UnableToRetrieveChestState;
  const int price = state->GemsToPurchase();
  if (!UnlockToPay(price)) return NotEnoughCurrency;
  // Drawn after the check of the price but before any payment, so a failed draw costs nothing.
  const auto content = Draw(*config);
  if (!content) return UnableToRetrieveChestState;
  const auto flow = Open(*config, id, *content, price);
  Tell(config->Id, Action::OpenNow);
  signalBus->Fire(flow);
  return Success;
}

// --- outside the slots

bool ChestsManager::TakeIn() {
  const auto config = Config();
  const auto slot = config ? FreeSlot() : std::nullopt;
  if (!slot) return false;
  ChestsPlayerProfileState& saved = Saved();
  // Takes the first one in the list that is still configured. Others are passed over and stay
  // outside, without a line in the log.
  const auto chest = std::ranges::find_if(saved.ChestsOutsideSlot, [&](const ChestOutsideSlot& waiting) {
    return config->ChestConfigs.Find(waiting.ChestId) != nullptr;
  });
  if (chest == saved.ChestsOutsideSlot.end()) return false;
  // A price of 0 is what AddChests gives a free chest, and so it is free again in the slot. The
  // empty time means that it has not been started.
  saved.ChestsInSlot.push_back({chest->Id, chest->ChestId, *slot, {}, chest->GemPrice == 0, chest->Claim});
  // Only now, because the line above still reads from this entry.
  saved.ChestsOutsideSlot.erase(chest);
  profiles->Save();
  return true;
}

// Not while a scene is played, whose reward it may be: the offer comes when that is over.
bool ChestsManager::TryOpenChestOutsideSlot(const Guid& id, Callback onProcessed) {
  if (!rest.IsFree()) return false;
  auto& chests = Saved().ChestsOutsideSlot;
  const auto chest = std::ranges::find(chests, id, &ChestOutsideSlot::Id);
  if (chest == chests.end()) {
    Complain("instance", id.Text());
    return false;
  }
  // Saved before the configuration is looked up, so a chest that is no longer configured also
  // counts as offered.
  chest->WasOffered = true;
  profiles->Save();
  const auto config = ConfigOf(chest->ChestId);
  if (!config) return false;
  // The callbacks copy the id and not the entry: until the player answers, the chest may have been
  // taken into a slot, and both look it up again.
  signalBus->Fire(OpenChestOutsideSlotAttemptSignal{config->Name, config->Id, chest->GemPrice,
                                                    [=, this] { return Purchase(id, onProcessed); },
                                                    [=, this] { Decline(id, onProcessed); }});
  return true;
}

// The result tells the popup whether to close: false keeps the offer open when currency,
// configuration or content is lacking.
bool ChestsManager::Purchase(const Guid& id, const Callback& onProcessed) {
  const auto& chests = Saved().ChestsOutsideSlot;
  const auto chest = std::ranges::find(chests, id, &ChestOutsideSlot::Id);
  if (chest == chests.end()) return true;  // a second tap
  const auto config = ConfigOf(chest->ChestId);
  if (!config) return false;
  // Copied, because Open removes the entry it comes from.
  const int price = chest->GemPrice;
  if (!UnlockToPay(price)) {
    signalBus->Fire(NotEnoughCurrencySignal{});
    return false;
  }
  const auto content = Draw(*config);
  if (!content) return false;
  const auto flow = Open(*config, id, *content, price);
  // Set before the signal is fired, so that it is in place when the screens start. The caller goes
  // on when the opening is complete, not right after the payment.
  flow.ChestOpeningFlowEntity->OnComplete = onProcessed;
  Tell(config->Id, Action::OpenNow);
  signalBus->Fire(flow);
  return true;
}

void ChestsManager::Decline(const Guid& id, const Callback& onProcessed) {
  auto& chests = Saved().ChestsOutsideSlot;
  const auto chest = std::ranges::find(chests, id, &ChestOutsideSlot::Id);
  if (chest == chests.end()) return;
  // Copied before the entry is erased, since the last line still needs it.
  const std::string chestId = chest->ChestId;
  chests.erase(chest);  // it was not opened: whoever has done so on another device keeps what was in it
  profiles->Save();
  Call(onProcessed);
  Tell(chestId, Action::Forfeit);
}

}  // namespace lumora
