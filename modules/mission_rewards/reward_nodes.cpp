/*
 * Turns the steps of the reward graph into calls to the flow manager and the inventory. A node
 * registers its ports by name; when control enters, it reads its value inputs, makes its call, and
 * passes control on through an output. Nodes without an entry are pure values, computed when
 * another node reads them. Some calls end at once, others hand their output over as a callback or
 * wait frame by frame, so the graph may stand still in between. The chosen reward kind is the one
 * result a node keeps for later readers.
 */
#include "modules/mission_rewards/reward_nodes.h"

#include <algorithm>

#include "engine/services/container.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/story.h"
#include "framework/module_frame/module.h"
#include "modules/mission_rewards/fountain_config.h"
#include "story/missions/nodes/story_node.h"

namespace lumora {

// By which type fountains are collected, or all that are left.
struct CollectItemTypeEntity {
  static constexpr const char* ALL_OPTION_NAME = "<All>";
  CollectItemType ItemType;
  // False by default, so a document that leaves it out collects by ItemType. One that sets it need
  // not give a type.
  bool CollectAllRemaining = false;
  void Describe(Fields& fields) {
    // These names are the keys in the graph's document; to rename one is to lose the values
    // already stored under it.
    fields("ItemType", ItemType);
    fields("CollectAllRemaining", CollectAllRemaining);
  }
};

namespace {

// Holds what the nodes share, but registers no port: a derived node must register "completed"
// itself and may name it differently, as CollectItems does.
class RewardNode : public BaseVarovUvazedeNode {
 public:
  // A node with further needs must override this and call it too, or flowManager stays null.
  void Inject(Injector& needs) override { needs(flowManager); }

 protected:
  std::shared_ptr<IMissionRewardsFlowManager> flowManager;
  FlowOutput completed;
};

class ShowRewardHud final : public RewardNode {
  void RegisterPorts(Ports& ports) override {
    ports.Out("Completed", completed);
    // The comma keeps the order: the HUD is asked for first, then control goes on within the same
    // call. Connections go by port name, and here it is "in", while the fountain and the
    // collection have "In".
    ports.In("in", [this] { flowManager->ShowRewardHud(), completed.Call(); });
  }
};

class HideRewardHud final : public RewardNode {
  void RegisterPorts(Ports& ports) override {
    ports.Out("Completed", completed);
    ports.In("in", [this] { flowManager->HideRewardHud(), completed.Call(); });
  }
};

// Remembers which of the kinds, the most wanted first, the reward holds.
class RewardKindSelector final : public RewardNode {
 public:
  void Inject(Injector& needs) override {
    RewardNode::Inject(needs);
    needs(fountainConfig);
  }

 private:
  void RegisterPorts(Ports& ports) override {
    ports.In("Reward Kinds Priorities", priorities);
    ports.Out("Completed", completed);
    // Both outputs give what the last pass through "in" found. Before the first pass the name is
    // empty and the kind has no value.
    ports.Out("Reward kind name", [this] { return rewardKindName; });
    ports.Out("Reward kind", [this] { return rewardKind; });
    ports.In("in", [this] {
      // Both results are stored before control goes on, because the next node, such as the
      // fountain, reads them during that call.
      rewardKindName = flowManager->SelectRewardKind(priorities());
      rewardKind = CreateRewardKind(rewardKindName);
      completed.Call();
    });
  }
  // A kind is its index in the configured list: with "Plain", "Fair", "Feast" the name "Feast"
  // gives 2. A name not in the list gives no value. Reordering the list changes what the numbers
  // stored in the configuration mean.
  std::optional<RewardKind> CreateRewardKind(const std::string& name) const {
    const auto& kinds = fountainConfig->RewardKinds;
    const auto kind = std::ranges::find(kinds, name);
    return kind == kinds.end() ? std::nullopt : std::optional(RewardKind{int(kind - kinds.begin())});
  }

  std::shared_ptr<FountainConfig> fountainConfig;
  ValueInput<std::vector<std::string>> priorities;
  std::string rewardKindName;
  std::optional<RewardKind> rewardKind;
};

class GetVignetteViewData final : public RewardNode {
  void RegisterPorts(Ports& ports) override {
    // Takes the kind's name, so it fits the selector's "Reward kind name" and not its "Reward
    // kind".
    ports.In("reward_kind", kind);
    ports.Out("VignetteViewData", [this] { return flowManager->CreateVignetteViewDataForRewardKind(kind()); });
  }
  ValueInput<std::string> kind;
};

class GetItemsQuantity final : public BaseVarovUvazedeNode {
 public:
  void Inject(Injector& needs) override { needs(inventory); }

 private:
  void RegisterPorts(Ports& ports) override {
    ports.In("item", item);
    // Asked anew at every reading, so the number follows the inventory while the graph runs.
    ports.Out("Quantity", [this] { return inventory->AmountOf(item().Guid); });
  }
  std::shared_ptr<IInventoryManager> inventory;
  ValueInput<ItemId> item;
};

class ItemsFountain final : public RewardNode {
  void RegisterPorts(Ports& ports) override {
    ports.In("spawn_all_items", spawnAll);
    ports.In("items_types", types);
    ports.In("item_ordering", ordering);
    ports.In("default_item_delay", defaultDelay);
    ports.In("use_random_order", randomOrder);
    ports.In("spawn_interval", interval);
    ports.In("reward_kind", kind);
    ports.Out("Completed", completed);
    ports.In("In", [this] {
      // The values are matched by position, not by name. spawnAll and randomOrder are both bool,
      // so swapping them would still compile. The inputs are read now, once; control goes on only
      // when the manager calls back.
      flowManager->PlayFountain({spawnAll(), types(), ordering(), defaultDelay(), randomOrder(), interval(), kind()},
                                [this] { completed.Call(); });
    });
  }
  ValueInput<bool> spawnAll, randomOrder;
  ValueInput<std::vector<ItemId>> types;
  ValueInput<std::vector<ItemVariantsOrderingSettings>> ordering;
  ValueInput<float> defaultDelay, interval;
  ValueInput<std::optional<RewardKind>> kind;
};

class CollectItems final : public RewardNode {
  void RegisterPorts(Ports& ports) override {
    ports.In("item_type", type);
    ports.In("collect_specific_items", collectSpecific);
    ports.In("specific_items", specificItems);
    ports.In("item_ordering", ordering);
    ports.In("default_item_delay", defaultDelay);
    ports.Out("collected", completed);
    ports.Out("no_items_to_collect", nothingToCollect);
    ports.In("In", [this] {
      // Exactly as with the fountain, position decides, and collectSpecific comes last here though
      // its port is registered second. The two callbacks are the two ways out, so a graph that
      // must go on in either case has to connect both.
      flowManager->CollectItems(
          {type().ItemType, type().CollectAllRemaining, specificItems(), ordering(), defaultDelay(), collectSpecific()},
          [this] { completed.Call(); }, [this] { nothingToCollect.Call(); });
    });
  }
  ValueInput<CollectItemTypeEntity> type;
  ValueInput<bool> collectSpecific;
  ValueInput<std::vector<ItemId>> specificItems;
  ValueInput<std::vector<ItemVariantsOrderingSettings>> ordering;
  ValueInput<float> defaultDelay;
  FlowOutput nothingToCollect;
};

// Goes on when all that was collected has arrived.
class WaitForItems final : public RewardNode {
  void RegisterPorts(Ports& ports) override {
    ports.Out("Completed", completed);
    // The wait runs as a routine, so this call returns while things are still flying.
    ports.In("in", [this] { Run([this] { return Wait(); }); });
  }
  // The question comes before the first wait: if nothing is flying, control goes on without losing
  // a frame.
  Routine Wait() {
    while (flowManager->AreItemsFlying()) co_await NextFrame();
    completed.Call();
  }
};

}  // namespace

// The node classes are private to this file, so a new one can reach a graph only by being added
// here. Documents refer to them by class name.
void AddRewardNodes(ModuleLibrary& library) {
  library.Add<ShowRewardHud>();
  library.Add<HideRewardHud>();
  library.Add<RewardKindSelector>();
  library.Add<GetVignetteViewData>();
  library.Add<GetItemsQuantity>();
  library.Add<ItemsFountain>();
  library.Add<CollectItems>();
  library.Add<WaitForItems>();
}

}  // namespace lumora
