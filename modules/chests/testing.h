#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "framework/contracts/rewards.h"

// For tests: chests that lie in their slots as a test has put them there.
namespace lumora {

struct KnownChest : IChestState {
  ChestStateEnum state = ChestStateEnum::Unlocking;
  TimeSpan remaining = std::chrono::hours(2);
  Guid id = Guid::New();
  ChestStateEnum State() override { return state; }
  int Index() override { return 0; }
  TimeSpan RemainTime() override { return remaining; }
  int GemsToPurchase() override { return 0; }
  lumora::ChestId ChestId() override { return {"bronze", "Bronze chest"}; }
  Guid Id() override { return id; }
};

struct KnownChests : IChestsManager {
  void AddChests(const std::vector<std::pair<std::string, bool>>&, std::vector<AddChestSuccess>&,
                 std::vector<AddChestFailed>&) override {}
  std::shared_ptr<IChestState> GetChestState(int slot) override { return slot < SlotsCount() ? slots[slot] : nullptr; }
  std::shared_ptr<IChestState> GetChestState(const Guid& id) override {
    for (const auto& chest : slots)
      if (chest && chest->id == id) return chest;
    return nullptr;
  }
  int SlotsCount() override { return static_cast<int>(slots.size()); }
  bool StartOpeningChest(const Guid&) override { return false; }
  bool FinishOpeningChest(const Guid&) override { return false; }
  bool TryOpenChestOutsideSlot(const Guid&, Callback) override { return false; }
  ChestForceOpenStatusEnum ForceOpenChestInSlot(const Guid&) override { return {}; }
  std::vector<std::shared_ptr<KnownChest>> slots;
};

}  // namespace lumora
