#pragma once
#include <string>

#include "base/event.h"
#include "engine/objects/describe.h"
#include "framework/contracts/inventory.h"

namespace lumora {

// Amounts of items, such as what a mission costs. An entry stays when its amount falls to 0, or below.
class ResourcePackModel {
 public:
  static constexpr int DEFAULT_AMOUNT = 1;

  void Describe(Fields& fields);

  const Items& Entries() const { return resourcePackItemList; }  // each item once, in the order of their coming
  bool IsEmpty() const;                                          // no amount is above 0

  // --- changes. Each raises OnChange once, unless it says otherwise.
  void AddResource(const Guid& id, int amount, bool raisesEvent = true);
  void ClearCurrentResources();  // silently
  void Copy(const ResourcePackModel& other);
  Event<> OnChange;

  // --- unused in this game
  int GetResourceAmount(const Guid& id) const;
  bool HasResource(const Guid& id, int amount) const;
  bool HasResources(const ResourcePackModel& needed) const;
  std::shared_ptr<ResourcePackModel> GetNotEnoughResource(const ResourcePackModel& needed) const;
  std::string GetResourceAsText(const std::string& placeholder) const;  // "Star: 2, Crystal: 0"
  const std::string& GetUniqueID();
  void AddResources(const ResourcePackModel& other) { Add(other.Entries(), 1); }
  void SubstractResource(const Guid& id, int amount, bool raisesEvent = true) { AddResource(id, -amount, raisesEvent); }
  void SubstractResources(const ResourcePackModel& other) { Add(other.Entries(), -1); }

 private:
  void Add(Items items, int sign);

  Items resourcePackItemList;
  std::string uniqueID;
};

// How many of them the player has for a cost: none of what the catalogue does not know.
int AmountToPay(const Guid& item, IInventoryManager& inventory, IInventoryItemsInfoManager& catalogue);

// A pack whose changes since the last commit can be taken back. Unused in this game.
class TransactionResourcePackModel : public ResourcePackModel {
 public:
  void Commit() { transactionPackModel.Copy(*this); }
  void Rollback() { Copy(transactionPackModel); }

 private:
  ResourcePackModel transactionPackModel;
};

}  // namespace lumora
