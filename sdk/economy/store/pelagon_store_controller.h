#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/economy/store/app_store.h"
#include "sdk/economy/store/package_container.h"

namespace lumora {

struct StoreState : BaseControllerState {
  DateTime UpdatedAt{0, DateTime::Kind::Utc};
  std::string IsoCurrencyCode;
  PackageMap Packages;
  void Describe(Fields& fields);
};

// Does not look into the packages. Unused in this game.
struct StoreStateComparer {
  bool operator()(const StoreState& a, const StoreState& b) const;
};

class IPackageGetter {
 public:
  // Available or not; null when there is none. It holds until the list changes.
  virtual const PackageContainer* GetPackageById(const Guid& id) const = 0;

 protected:
  ~IPackageGetter() = default;
};

// The packages that the game may sell. Of the settings' list, the saved one and the server's, the latest holds as a
// whole; what the device's store has told about a package outlasts the change.
class PelagonStoreController : public ControllerWithSaveRoutine<StoreState>, public IPackageGetter {
 public:
  PelagonStoreController(SdkRuntime& sdk, backend::tallyhold::PackageServiceClient packageService,
                         StoreIdentifierPolicyDelegate customIdentifierPolicy);

  StoreKind GetStore() const;
  const PackageMap& Packages() const { return State.Packages; }
  const PackageContainer* GetPackageById(const Guid& id) const override { return State.Packages.Find(id.Text()); }
  const PackageContainer* GetPackageByStoreSpecificId(const std::string& id) const;  // the first
  const QVStore& GetApiStore();

  void RetrievePackages(std::function<void()> onSuccess, OnFail onFail);
  void UpdateStoreInfo(const std::vector<StoreProductInfo>& products);

 private:
  void SetPackages(DateTime updatedAt, const std::vector<backend::tallyhold::MultiStorePackage>& packages,
                   bool forceAvailableToPurchase);
  void TakeServerPackages(const backend::tallyhold::AppPackages& served);
  void UpdatePackageIds();
  std::optional<std::string> TryGetStoreIdentifier(const backend::tallyhold::MultiStorePackage& package) const;
  void LogPackages() const;
  bool IsOlderThan(DateTime time) const { return State.UpdatedAt.ToUtc() < time.ToUtc(); }
  void ClearCachedStore() { cachedApiStore.reset(); }

  const backend::tallyhold::PackageServiceClient packageService;
  const StoreIdentifierPolicyDelegate customIdentifierPolicy;
  std::optional<QVStore> cachedApiStore;
};

}  // namespace lumora
