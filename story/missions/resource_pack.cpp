#include "story/missions/resource_pack.h"

#include <algorithm>

#include "base/text.h"
#include "base/zembla_logger.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

int& AmountAmong(Items& items, const Guid& id) {
  const auto found = std::ranges::find(items, id, &BaseInventoryItemEntity::Id);
  return (found != items.end() ? *found : items.emplace_back(BaseInventoryItemEntity{id, 0})).Amount;
}

// Of an item that is written twice the later amount holds.
struct EachItemOnce {
  static void Read(Items& field, const Json& json, FieldReader& reader) {
    Items written;
    FieldTraits<Items>::Read(written, json, reader);
    field.clear();
    for (const BaseInventoryItemEntity& item : written) AmountAmong(field, item.Id) = item.Amount;
  }
  static void Write(const Items& field, JsonWriter& out) { FieldTraits<Items>::Write(field, out); }
};

}  // namespace

void ResourcePackModel::Describe(Fields& fields) {
  fields.Converted<EachItemOnce>("resourcePackItemList", resourcePackItemList);
  fields("uniqueID", uniqueID);
}

int ResourcePackModel::GetResourceAmount(const Guid& id) const {
  const auto found = std::ranges::find(Entries(), id, &BaseInventoryItemEntity::Id);
  return found == Entries().end() ? 0 : found->Amount;
}

bool ResourcePackModel::HasResource(const Guid& id, int amount) const {
  return std::ranges::count(Entries(), id, &BaseInventoryItemEntity::Id) ? GetResourceAmount(id) >= amount
                                                                         : amount == 0;
}

bool ResourcePackModel::HasResources(const ResourcePackModel& needed) const {
  return std::ranges::all_of(needed.Entries(), [this](const auto& item) { return HasResource(item.Id, item.Amount); });
}

std::shared_ptr<ResourcePackModel> ResourcePackModel::GetNotEnoughResource(const ResourcePackModel& needed) const {
  auto lacking = std::make_shared<ResourcePackModel>();
  for (const auto& [id, amount] : needed.Entries())
    if (const int had = GetResourceAmount(id); amount > had) lacking->AddResource(id, amount - had);
  return lacking;
}

bool ResourcePackModel::IsEmpty() const {
  return std::ranges::none_of(Entries(), [](const auto& item) { return item.Amount > 0; });
}

std::string ResourcePackModel::GetResourceAsText(const std::string& placeholder) const {
  if (IsEmpty()) return placeholder;
  std::vector<std::string> parts;
  for (const auto& [id, amount] : Entries()) {
    if (const auto item = QVInventoryItems::TryGetItemById(id)) {
      parts.push_back(item->Name + ": " + std::to_string(amount));
    } else {
      ZemblaLogger::LogError("ResourcePackModel containt unknown resource");
    }
  }
  return Join(parts, ", ");
}

const std::string& ResourcePackModel::GetUniqueID() {
  if (uniqueID.empty()) uniqueID = Guid::New().Text();
  return uniqueID;
}

void ResourcePackModel::AddResource(const Guid& id, int amount, bool raisesEvent) {
  AmountAmong(resourcePackItemList, id) += amount;
  if (raisesEvent) OnChange.Fire();
}

void ResourcePackModel::ClearCurrentResources() {
  for (BaseInventoryItemEntity& item : resourcePackItemList) item.Amount = 0;
}

void ResourcePackModel::Copy(const ResourcePackModel& other) {
  Items theirs = other.Entries();  // which may be ours
  ClearCurrentResources();
  Add(std::move(theirs), 1);
}

void ResourcePackModel::Add(Items items, int sign) {
  for (const auto& [id, amount] : items) AddResource(id, sign * amount, false);
  OnChange.Fire();
}

int AmountToPay(const Guid& item, IInventoryManager& inventory, IInventoryItemsInfoManager& catalogue) {
  return catalogue.GetItemById(item) ? inventory.AmountOf(item) : 0;
}

}  // namespace lumora
