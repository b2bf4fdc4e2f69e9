#pragma once
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/services/signals.h"
#include "framework/config/qv_config_repository.h"
#include "framework/contracts/rewards.h"
#include "modules/chests/chest_state.h"
#include "ui/hud/map_rest.h"

namespace lumora {

// Two slots for chests that were won, one of which may be unlocking. What does not fit in waits outside until a slot is
// free, unless the player buys it open or gives it up.
//
// Whatever opens a chest grants its content with frozen counters, for the screens that follow. All that belongs to one
// opening happens within a frame.
class ChestsManager : public IChestsManager {
 public:
  void Inject(Injector& needs);

  void AddChests(const std::vector<std::pair<std::string, bool>>& chests, std::vector<AddChestSuccess>& added,
                 std::vector<AddChestFailed>& failed) override;
  std::shared_ptr<IChestState> GetChestState(int slot) override;
  std::shared_ptr<IChestState> GetChestState(const Guid& id) override;
  int SlotsCount() override { return ChestsPlayerProfileState::Slots; }
  bool StartOpeningChest(const Guid& id) override;
  bool FinishOpeningChest(const Guid& id) override;
  bool TryOpenChestOutsideSlot(const Guid& id, Callback onProcessed) override;  // only while the map is free
  ChestForceOpenStatusEnum ForceOpenChestInSlot(const Guid& id) override;
  bool TakeIn();  // the oldest one outside into a free slot; false when there is none of either

 private:
  using Action = ChestResponseSignal::ActionType;

  ChestsPlayerProfileState& Saved() { return *profiles->GetOrEmpty<ChestsPlayerProfileState>(); }
  ChestInSlot* FindInSlot(const Guid& id);  // null, and a line in the log
  std::optional<int> FreeSlot();
  Guid NewId(size_t place);  // of one among those that come together

  std::shared_ptr<const ChestsConfig> Config();  // null, and logged once, when it is of no use
  std::shared_ptr<const ChestConfig> ConfigOf(const std::string& chestId);
  lumora::ChestId TypeOf(const std::string& chestId);
  std::shared_ptr<IChestState> StateOf(const ChestInSlot& chest);

  std::optional<Items> Draw(const ChestConfig& chest);
  bool UnlockToPay(int price);  // false when it is too much
  StartChestOpeningFlowSignal Open(const ChestConfig& chest, const Guid& id, const Items& content, int price);
  bool Purchase(const Guid& id, const Callback& onProcessed);
  void Decline(const Guid& id, const Callback& onProcessed);
  void Tell(const std::string& chestId, Action action) { signalBus->Fire(ChestResponseSignal{chestId, action}); }

  std::shared_ptr<Container> container;  // which has the chests' looks once start-up has loaded them
  std::shared_ptr<IInventoryItemsInfoManager> catalogue;
  std::shared_ptr<IInventoryManager> inventory;
  std::shared_ptr<IItemsIconsManager> icons;
  std::shared_ptr<IItemsManager> items;
  std::shared_ptr<ILootBoxManager> lootBoxes;
  std::shared_ptr<IPlayerProfileManager> profiles;
  std::shared_ptr<QVConfigRepository<ChestsConfig>> configs;
  std::shared_ptr<ISeedManager> seeds;
  std::shared_ptr<ITimeManager> time;
  std::shared_ptr<SignalBus> signalBus;
  MapRest rest;

  OrderedMap<Guid, std::shared_ptr<IChestState>> states;
  // What the present configuration does not know: slots ask in each frame, and are told once.
  std::set<Guid> unknownChests;
  bool isConfigBroken = false;
  Subscription configChanges;
};

}  // namespace lumora
