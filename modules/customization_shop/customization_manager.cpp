#include "modules/customization_shop/customization_manager.h"

#include "base/zembla_logger.h"

namespace lumora {

void CustomizationEntity::Describe(Fields& fields) {
  fields("Id", Id);
  fields("IsAvailable", IsAvailable);
  fields("Subclass", Subclass);
  fields("Type", Type);
  fields("Name", Name);
  fields("Asset", Asset);
  fields("MinLevel", MinLevel);
  fields("PricePackageId", PricePackageId);
}

void CustomizationPlayerProfile::Describe(Fields& fields) {
  fields("AppliedCustomizations", AppliedCustomizations);
  fields("UnlockedCustomizations", UnlockedCustomizations);
}

bool CustomizationPlayerProfile::MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) {
  const auto& theirs = dynamic_cast<const CustomizationPlayerProfile&>(other);
  const auto& known = dynamic_cast<const CustomizationPlayerProfile&>(lastKnown);
  const auto merge = [](auto& ours, const auto& theirs, const auto& known) {
    bool hasChanged = false;
    for (const auto& [key, value] : theirs) {
      const auto *const own = ours.Find(key), *const before = known.Find(key);
      if (own && (*own == value || !before || *own != *before)) continue;
      ours[key] = value;
      hasChanged = true;
    }
    return hasChanged;
  };
  const bool isAnyApplied = merge(AppliedCustomizations, theirs.AppliedCustomizations, known.AppliedCustomizations);
  return merge(UnlockedCustomizations, theirs.UnlockedCustomizations, known.UnlockedCustomizations) || isAnyApplied;
}

void CustomizationManager::Inject(Injector& needs) {
  needs(configRepository);
  needs(playerProfileManager);
  needs(shopPurchaser);
}

std::shared_ptr<CustomizationPlayerProfile> CustomizationManager::Profile() {
  return playerProfileManager->GetOrEmpty<CustomizationPlayerProfile>();
}

CustomizationManager::Entity CustomizationManager::Find(const std::string& id) {
  return configRepository->Get([&](const CustomizationEntity& entity) { return entity.Id == id; });
}

CustomizationManager::Entity CustomizationManager::FindOrComplain(const std::string& id) {
  Entity entity = Find(id);
  if (!entity) ZemblaLogger::LogError("Customization config with id " + id + " not found");
  return entity;
}

std::vector<CustomizationManager::Entity> CustomizationManager::GetAll(const std::string& type) {
  return configRepository->GetAll([&](const CustomizationEntity& entity) { return entity.Type == type; });
}

void CustomizationManager::Get(const std::string& id, const std::function<void(Entity)>& callback) {
  Call(callback, Find(id));
}

std::optional<std::string> CustomizationManager::GetCurrentData(const std::string& type) {
  if (const std::string* id = Profile()->AppliedCustomizations.Find(type)) return *id;
  ZemblaLogger::LogError("No default data for type " + type);
  return {};
}

bool CustomizationManager::Change(const std::string& id) {
  const Entity entity = FindOrComplain(id);
  if (!entity) return false;
  Profile()->AppliedCustomizations[entity->Type] = entity->Id;
  playerProfileManager->Save();
  return true;
}

std::vector<std::string> CustomizationManager::GetAllUnlocked() {
  std::vector<std::string> ids;
  for (const auto& [id, isUnlocked] : Profile()->UnlockedCustomizations) ids.push_back(id);
  return ids;
}

void CustomizationManager::UnlockCustomization(const std::string& id) {
  Profile()->UnlockedCustomizations[id] = true;
  playerProfileManager->Save();
}

void CustomizationManager::BuyCustomization(const std::string& id, std::function<void(bool)> callback) {
  const Entity entity = FindOrComplain(id);
  if (!entity) return Call(callback, false);
  const auto bought = [self = shared_from_this(), id, callback](const std::shared_ptr<StorePurchaseEvent>&) {
    self->UnlockCustomization(id);
    Call(callback, true);
  };
  const auto failed = [callback](const std::exception&) {
    ZemblaLogger::LogError("Can't purchase customization package'");
    Call(callback, false);
  };
  shopPurchaser->Purchase(entity->PricePackageId, "", bought, failed);
}

void CustomizationManager::UnlockPaidFor(const Guid& package) {
  for (const Entity& entity : GetAll())
    if (Guid::Parse(entity->PricePackageId) == package) UnlockCustomization(entity->Id);
}

}  // namespace lumora
