#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "framework/config/default_scriptable_object_repository.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/shop.h"

// Things whose look can be chosen, one for each type, and unlocked for a store package. Unused in this game.
namespace lumora {

struct CustomizationEntity : BaseCustomizationEntity {
  bool IsAvailable = false;
  std::string Subclass, Type, Name;
  std::shared_ptr<lumora::Asset> Asset;
  int MinLevel = 0;
  std::string PricePackageId;
  void Describe(Fields& fields);
};
struct CustomizationEntityScriptableObject : ScriptableObjectDataForRepository<CustomizationEntity> {};

struct CustomizationPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<CustomizationPlayerProfile> FullName =
      "Zembla.Assets.Modules.Customization.Entities.CustomizationPlayerProfile";
  OrderedMap<std::string, std::string> AppliedCustomizations;  // ids by type
  OrderedMap<std::string, bool> UnlockedCustomizations;        // by id
  void Describe(Fields& fields) override;
  // Adds what ours lacks, and what only the other copy has changed.
  bool Merge(const BasePlayerProfile& other) override { return MergeKnowing(other, CustomizationPlayerProfile()); }
  bool MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) override;
};

class CustomizationManager : public std::enable_shared_from_this<CustomizationManager> {
 public:
  using Entity = std::shared_ptr<CustomizationEntity>;

  void Inject(Injector& needs);

  std::vector<Entity> GetAll() { return configRepository->GetAll(); }
  std::vector<Entity> GetAll(const std::string& type);
  void Get(const std::string& id, const std::function<void(Entity)>& callback);  // at once; null for none

  std::optional<std::string> GetCurrentData(const std::string& type);  // the id of the one in use
  bool Change(const std::string& id);                                  // also to one that is locked

  std::vector<std::string> GetAllUnlocked();
  void UnlockCustomization(const std::string& id);
  void BuyCustomization(const std::string& id, std::function<void(bool isUnlocked)> callback);
  void UnlockPaidFor(const Guid& package);

 private:
  Entity Find(const std::string& id);
  Entity FindOrComplain(const std::string& id);
  std::shared_ptr<CustomizationPlayerProfile> Profile();

  std::shared_ptr<IRepository<CustomizationEntity>> configRepository;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<IShopPurchaser> shopPurchaser;
};

}  // namespace lumora
