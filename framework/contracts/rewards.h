#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "base/interface.h"
#include "engine/assets/asset.h"
#include "framework/contracts/callbacks.h"
#include "framework/contracts/inventory.h"

// Rewards drawn from seeded pools, loot boxes, chests with timers, and the rewards of story missions.
namespace lumora {

class Object;
class ParticleSystem;
class Sprite;
class Template;
struct BaseVariable;
struct VignetteViewData;

struct BaseRewardResult {
  BaseRewardResult(std::string value, int amount) : Value(std::move(value)), Amount(amount) {}
  virtual ~BaseRewardResult() = default;
  std::string Value;  // as the pool configures it
  int Amount;
};
struct ItemRewardResult : BaseRewardResult {
  ItemRewardResult(const Guid& id, std::string value, int amount)
      : BaseRewardResult(std::move(value), amount), Id(id) {}
  Guid Id;
};
struct ChestRewardResult : BaseRewardResult {
  ChestRewardResult(std::string id, std::string value, int amount, bool isFree)
      : BaseRewardResult(std::move(value), amount), Id(std::move(id)), IsFree(isFree) {}
  std::string Id;
  bool IsFree;
};
// An empty place among the rewards, which the caller may fill from elsewhere.
struct PlaceholderRewardResult : BaseRewardResult {
  PlaceholderRewardResult() : BaseRewardResult("", 0) {}
};
struct GrantRewardResults {
  Items GrantedItems;
  std::shared_ptr<TransactionEntity> Transaction;
  lumora::RewardResults RewardResults;
};

// Names of item types stand in ItemTypesConfig::TypesList; these are places in it.
struct CollectItemType {
  int Value = 0;
  void Describe(Fields& fields) { fields("Value", Value); }
  bool operator==(const CollectItemType&) const = default;
};
struct RewardKind {
  int Value = 0;
  void Describe(Fields& fields) { fields("Value", Value); }
  bool operator==(const RewardKind&) const = default;
};
enum class MissionRewardFlowState { NotInitialized, ReadyForStart, WaitForStartFountaining, Fountaining };

// An item's GUID as configuration stores it. A text that is no GUID reads as the empty one.
struct ItemId {
  ItemId() = default;
  explicit ItemId(std::string text);
  explicit ItemId(const lumora::Guid& guid) : Guid(guid) {}
  lumora::Guid Guid;
  std::string Id() const { return Guid.Text(); }
  bool operator==(const ItemId&) const = default;
};
template <>
struct FieldTraits<ItemId> {
  static void Read(ItemId& field, const Json& json, FieldReader&) { field = ItemId(json.Text()); }
  static void Write(const ItemId& field, JsonWriter& out) { out.Text(field.Id()); }
};

struct ChestId {
  std::string Id, Name;
  void Describe(Fields& fields) {
    fields("Id", Id);
    fields("Name", Name);
  }
  bool operator==(const ChestId&) const = default;
};
struct ItemTypeWithItems {
  CollectItemType ItemType;
  std::vector<ChestId> ChestIds;
  std::vector<ItemId> Items;
};
template <>
struct FieldTraits<ItemTypeWithItems> {
  static void Read(ItemTypeWithItems& field, const Json& json, FieldReader& reader);  // skips ids that are no GUIDs
  static void Write(const ItemTypeWithItems& field, JsonWriter& out);
};
struct ItemTypesConfig {
  std::vector<std::string> TypesList;
  std::vector<ItemTypeWithItems> TypesWithItems;
  void Describe(Fields& fields) {
    fields("TypesList", TypesList);
    fields("TypesWithItems", TypesWithItems);
  }
};

// The order in which the variants of an item leave the reward fountain, and their delays in seconds.
struct ItemVariantOrderingSettings {
  int VariantIndex = 0;
  bool OverrideDelay = false;
  float Delay = 0;
  void Describe(Fields& fields) {
    fields("VariantIndex", VariantIndex);
    fields("OverrideDelay", OverrideDelay);
    fields("Delay", Delay);
  }
};
struct ItemVariantsOrderingSettings {
  lumora::ItemId ItemId;
  float DefaultDelay = 0;
  std::vector<ItemVariantOrderingSettings> OrderingSettings;
  void Describe(Fields& fields) {
    fields("ItemId", ItemId);
    fields("DefaultDelay", DefaultDelay);
    fields("OrderingSettings", OrderingSettings);
  }
};

struct ChestTypeDefinition {
  ChestId Id;
  std::shared_ptr<lumora::Sprite> Sprite;
  std::shared_ptr<Template> ChestOpeningFlowBase, ChestOpeningFlowLid, ChestOpeningFlowTemplate;
  void Describe(Fields& fields);
};
struct ChestTypesConfig {
  ChestTypeDefinition DefaultConfig;  // of every type that the list lacks
  std::vector<ChestTypeDefinition> TypesList;
  const ChestTypeDefinition* Find(const std::string& chestId) const;  // null when the list lacks it
  void Describe(Fields& fields) {
    fields("DefaultConfig", DefaultConfig);
    fields("TypesList", TypesList);
  }
};

enum class ChestStateEnum { Available, Locked, Unlocking, Claimable };
template <>
inline constexpr std::string_view EnumNames<ChestStateEnum>[] = {"Available", "Locked", "Unlocking", "Claimable"};
enum class ChestForceOpenStatusEnum { Success, UnableToFindChest, UnableToRetrieveChestState, NotEnoughCurrency };

struct AddChestSuccess {
  Guid Id;
  std::string ChestId;
  int Index = 0;  // the slot
};
struct AddChestFailed {
  Guid Id;
  std::string ChestId;
  int GemsToBuy = 0;  // price of opening it at once
};

struct ChestRewardEntity {
  BaseInventoryItemEntity InventoryItemEntity;
  std::string Name, FullName, SoundKey;
  std::shared_ptr<lumora::Sprite> Sprite;
  int Amount = 0;
  std::string Description;
};

// What the chest-opening screen shows.
class ChestOpeningFlowEntity {
 public:
  Callback OnComplete;

  void SetChest(std::string configId, const Guid& instanceId);
  // Items that the catalogue does not know are left out.
  void SetRewards(const Items& items, IInventoryItemsInfoManager& catalogue, IItemsIconsManager& icons);
  void AddReward(const BaseInventoryItemEntity& item, std::string name, std::string fullName,
                 std::shared_ptr<Sprite> sprite, int amount, std::string description);
  const std::vector<ChestRewardEntity>& Rewards() const { return rewards; }
  const std::string& ChestConfigId() const { return configId; }
  const Guid& ChestInstanceId() const { return chestInstanceId; }

 private:
  std::vector<ChestRewardEntity> rewards;
  std::string configId;
  Guid chestInstanceId;
};

// Draws from the pools of the configuration. The same player gets the same for the same seed. A draw uses up what a
// flow has changed in the pool, so nothing may draw only to show.
struct IRewardManager : Interface {
  virtual RewardResults GetRewards(const std::string& poolId, int seed) = 0;
  // Grants the items. Chests are left to the caller.
  virtual GrantRewardResults GetRewardsAndGain(const std::string& poolId, int seed, bool lockInventory) = 0;
};
// Rewards of a map region or group that run out as they are taken.
struct IDepletableRewardsManager : Interface {
  virtual void SaveDepletableProgress() = 0;    // what was drawn to be saved counts as taken
  virtual void ForgetDepletableProgress() = 0;  // it does not, as its mission was broken off
  // With `save`, the same seed gets the same reward until it counts as taken, also after a restart: the next save of
  // the profile keeps it.
  virtual RewardResults GetRewards(const std::string& regionId, const std::string& groupId, bool save, int seed) = 0;
};
struct IRewardsModifier : Interface {
  virtual void SetCustomParameters(const std::string& poolId,
                                   const OrderedMap<std::string, std::shared_ptr<BaseVariable>>& parameters) = 0;
};

// The reward of a story mission: granted, thrown over the map as a fountain of items, collected into the HUD.
struct IMissionRewardsFlowManager : Interface {
  struct Grant {
    std::string RewardId, MapObjectId, RegionId, GroupId;
    bool UseGeneralReward = false, Repeatable = false;
  };
  struct Fountain {
    bool SpawnAll = false;
    std::vector<ItemId> Items;
    std::vector<ItemVariantsOrderingSettings> Ordering;
    float DefaultItemDelay = 0;
    bool RandomOrder = false;
    float SpawnInterval = 0;
    std::optional<RewardKind> Kind;
  };
  struct Collection {
    CollectItemType Type;
    bool All = false;
    std::vector<ItemId> SpecificItems;
    std::vector<ItemVariantsOrderingSettings> Ordering;
    float DefaultDelay = 0;
    bool CollectSpecific = false;
  };
  virtual MissionRewardFlowState State() = 0;
  virtual void InitializeFlowBoard() = 0;
  virtual void GrantRewardAndStartCanvasFlow(const Grant& grant, Callback onEnd) = 0;
  virtual void PlayFountain(const Fountain& fountain, Callback onSuccess) = 0;
  virtual void Reset() = 0;
  virtual void CollectItems(const Collection& collection, Callback onCollected, Callback onNothingToCollect) = 0;
  virtual bool AreItemsFlying() { return false; }  // that were collected
  virtual std::string SelectRewardKind(const std::vector<std::string>& kindsByPriority) = 0;
  virtual void ShowRewardHud() = 0;
  virtual void HideRewardHud() = 0;
  virtual std::shared_ptr<VignetteViewData> CreateVignetteViewDataForRewardKind(const std::string& kind) = 0;
  virtual Transaction ApplyPendingRewards() = 0;
};

struct ILootBoxManager : Interface {
  struct OnlyItem {
    Guid Id;
    int MinQuantity = 0, MaxQuantity = 0;
  };
  virtual std::optional<std::string> TryGetLootBoxNameById(const std::string& id) = 0;
  // For previews: what a box gives that never holds more than this. Nothing of any other.
  virtual std::optional<OnlyItem> GetOnlyItem(const std::string& id) = 0;
  virtual Items OpenLootBox(const std::string& id, std::optional<int> seed = {}) = 0;
};

struct IChestState : Interface {
  virtual ChestStateEnum State() = 0;
  virtual int Index() = 0;
  virtual TimeSpan RemainTime() = 0;
  virtual int GemsToPurchase() = 0;
  virtual lumora::ChestId ChestId() = 0;
  virtual Guid Id() = 0;
};
// Chests won go into free slots; one without a slot can be opened at once for gems, or given up.
struct IChestsManager : Interface {
  virtual void AddChests(const std::vector<std::pair<std::string, bool>>& chests, std::vector<AddChestSuccess>& added,
                         std::vector<AddChestFailed>& failed) = 0;
  virtual std::shared_ptr<IChestState> GetChestState(int slot) = 0;  // null when there is none
  virtual std::shared_ptr<IChestState> GetChestState(const Guid& id) = 0;
  virtual int SlotsCount() = 0;
  virtual bool StartOpeningChest(const Guid& id) = 0;
  virtual bool FinishOpeningChest(const Guid& id) = 0;
  virtual bool TryOpenChestOutsideSlot(const Guid& id, Callback onProcessed) = 0;
  virtual ChestForceOpenStatusEnum ForceOpenChestInSlot(const Guid& id) = 0;
};

struct IShowableRewardsViewManager : Interface {
  virtual void ShowReward(const std::string& rewardId, const std::string& viewId) = 0;
  virtual void ShowAllAvailableRewards() = 0;
};
struct IGenericRewardScreenManager : Interface {
  virtual void ShowRewards(const std::string& text, const Items& items, Callback onClose, bool startAtOnce) = 0;
};
// Makes pictures with amounts; the caller puts them into their place.
struct IRewardIconsViewManager : Interface {
  virtual std::vector<Object*> GetReward(const std::string& rewardId) = 0;  // what a pool may give
  virtual std::vector<Object*> GetItems(const Items& items) = 0;
};
struct IReward : Interface {
  virtual std::string GetRewardId() = 0;
};

// --- signals

struct StartCollectingRewardsSignal {
  std::vector<Guid> RewardIds;
  bool RewardContainsChests = false;
  std::optional<int> LayerOrder;
};
struct EndCollectingRewardsSignal {};
struct MoveParticlesSignal {
  std::vector<Ref<ParticleSystem>> ParticleSystems;
  Ref<Object> TargetTransform;
  float Delay = 0;
  Callback OnComplete;
  std::function<void(float)> OnFirstParticleMovementComplete;
};
struct SetAnimatedAmountModeSignal {
  float Duration = 0;
};
struct StartSpecificRewardsSignal {
  std::vector<Guid> RewardIds;
  bool ShowAll = false;
};
struct StartChestOpeningFlowSignal {
  std::shared_ptr<lumora::ChestOpeningFlowEntity> ChestOpeningFlowEntity;
  std::shared_ptr<TransactionEntity> Transaction;
  std::string ChestType;
};
struct ChestResponseSignal {
  enum class ActionType { OpenNow, Forfeit, StartTimer, ReceiveChest };
  std::string ChestType;
  ActionType ChestAction = ActionType::OpenNow;
};
template <>
inline constexpr std::string_view EnumNames<ChestResponseSignal::ActionType>[] = {"OpenNow", "Forfeit", "StartTimer",
                                                                                  "ReceiveChest"};
struct OpenChestOutsideSlotAttemptSignal {
  std::string ChestName, ChestId;
  int GemPrice = 0;
  std::function<bool()> OnPurchase;
  Callback OnDecline;
};
struct NotEnoughCurrencySignal {};
struct OnChestUnlockWaitStarted {
  int ChestIndex = 0;
  Guid ChestGuid;
};
struct OnChestUnlockedByCurrency {
  int ChestIndex = 0;
  Guid ChestGuid;
};
struct OnChestOpeningFlowFinished {};

}  // namespace lumora
