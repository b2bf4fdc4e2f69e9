/*
 * Keeps the saved list of packages on sale and decides which source may replace it. At
 * construction the saved list is loaded and gives way to the settings' list if that is newer;
 * later the server's list is fetched under the same rule. Each package gets the product id of the
 * current store, and one without an id is left out. What the device's store then says sets
 * availability, texts and prices. The game's view is built from this on demand and cached, so a
 * change to the list has to clear the cache.
 */
#include "sdk/economy/store/pelagon_store_controller.h"

#include <algorithm>

#include "base/text.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/settings/settings.h"
#include "sdk/economy/queue/tallyhold_exceptions.h"

namespace lumora {
namespace {

namespace tallyhold = backend::tallyhold;

// The settings hold the list as loose JSON, which is written out as text and parsed again into the
// typed packages. Null gives an empty list.
std::vector<tallyhold::MultiStorePackage> GetBundledStorePackages(const StoreSettings& settings) {
  const Measured timer("GetBundledStorePackages()");
  if (settings.BundledPackages.IsNull()) return {};
  return backend::FromJson<std::vector<tallyhold::MultiStorePackage>>(settings.BundledPackages.Write());
}

void FailPackages(const backend::shared::CommonFailure& failure, const OnFail& onFail) {
  QVDebug::Tallyhold.LogError("PelagonStoreController: Can't retrieve packages. Code: {0}. Error: \"{1}\"",
                              {std::to_string(failure.Code), failure.Message});
  FailWith(onFail, CommonFailureTallyholdException(failure.Message));
}

}  // namespace

void StoreState::Describe(Fields& fields) {
  fields("UpdatedAt", UpdatedAt);
  fields("IsoCurrencyCode", IsoCurrencyCode);
  fields("Packages", Packages);
  BaseControllerState::Describe(fields);
}

bool StoreStateComparer::operator()(const StoreState& a, const StoreState& b) const {
  return a.IsoCurrencyCode == b.IsoCurrencyCode && a.UpdatedAt == b.UpdatedAt && a.Version == b.Version &&
         a.Packages.Size() == b.Packages.Size();
}

PelagonStoreController::PelagonStoreController(SdkRuntime& sdk, tallyhold::PackageServiceClient packageService,
                                               StoreIdentifierPolicyDelegate customIdentifierPolicy)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.StorePackages}),
      packageService(std::move(packageService)),
      customIdentifierPolicy(std::move(customIdentifierPolicy)) {
  Load();
  const StoreSettings& settings = sdk.Settings().Services.Store;
  // The comparison is strict, so with equal times the saved list stays. The flag true lets bundled
  // packages new to the list be offered before the device's store has answered.
  if (IsOlderThan(settings.BundledPackagesUpdateTime)) {
    const auto bundled = GetBundledStorePackages(settings);
    const Measured timer("SetPackages()");
    SetPackages(settings.BundledPackagesUpdateTime, bundled, true);
  } else {
    // SetPackages works out the product ids itself. A list that is kept needs it done here, as the
    // identifier policy or the current store may differ from when it was saved.
    UpdatePackageIds();
  }
  if (!State.Packages.Empty()) LogPackages();
}

StoreKind PelagonStoreController::GetStore() const {
  return sdk.Settings().Services.Store.GetCurrentStore(sdk.device.platform);
}

// The pointer leads into the saved list, so it must not be kept across a change of packages.
const PackageContainer* PelagonStoreController::GetPackageByStoreSpecificId(const std::string& id) const {
  for (const auto& [key, container] : State.Packages)
    if (container.StoreSpecificId == id) return &container;
  return nullptr;
}

// Packages that are not available are left out. The reference is to the cache and ends with the
// next change to the list, so a caller that needs it longer must copy it.
const QVStore& PelagonStoreController::GetApiStore() {
  if (cachedApiStore) return *cachedApiStore;
  cachedApiStore = {State.UpdatedAt, State.IsoCurrencyCode};
  for (const auto& [key, container] : State.Packages)
    if (container.IsAvailableToPurchase) cachedApiStore->Packages[container.Package.Id.Id] = container.ToApiPackage();
  return *cachedApiStore;
}

void PelagonStoreController::SetPackages(DateTime updatedAt, const std::vector<tallyhold::MultiStorePackage>& packages,
                                         bool forceAvailableToPurchase) {
  State.UpdatedAt = updatedAt;
  // The old list is kept aside so that packages found in both can take over what the device's
  // store told about them.
  const PackageMap before = std::exchange(State.Packages, {});
  for (const auto& package : packages) {
    const auto storeId = TryGetStoreIdentifier(package);
    if (!storeId) continue;
    const std::string key = package.Id.Id.Text();
    // Of two packages with the same GUID, the first one stays and the second is only logged.
    if (State.Packages.Contains(key)) {
      QVDebug::Store.LogError("PelagonStoreController:: Package with id {0} already existed", {key});
    } else if (const PackageContainer* old = before.Find(key)) {
      // A known package keeps its localised texts and its availability, so
      // forceAvailableToPurchase counts only for new ones. A package new from the server comes
      // with false and stays hidden until UpdateStoreInfo finds it on sale.
      State.Packages[key] = {*storeId, package, old->LocalizedPackage, old->IsAvailableToPurchase};
    } else {
      State.Packages[key] = {*storeId, package, {}, forceAvailableToPurchase};
    }
  }
  // Without this, GetApiStore would go on answering with the replaced packages.
  ClearCachedStore();
  Save();
}

void PelagonStoreController::UpdatePackageIds() {
  for (auto& [key, container] : std::exchange(State.Packages, {})) {
    if (const auto storeId = TryGetStoreIdentifier(container.Package)) {
      container.StoreSpecificId = *storeId;
      State.Packages[key] = std::move(container);
    } else {
      Save();
    }
  }
}

std::optional<std::string> PelagonStoreController::TryGetStoreIdentifier(
    const tallyhold::MultiStorePackage& package) const {
  // The cast goes by number, so StoreKind and the backend's Store must agree on their values.
  const std::string* storeId = package.StoreID.Find(static_cast<tallyhold::Store>(GetStore()));
  if (!storeId) return std::nullopt;
  try {
    return customIdentifierPolicy ? customIdentifierPolicy(*storeId) : *storeId;
  } catch (const std::exception& error) {
    // An exception from the custom policy costs just this package; let through, it would stop the
    // whole list from being set.
    QVDebug::Store.LogError(
        "PelagonStoreController:: Custom store identifier policy \"{0}\" threw exception: \"{1}\" for value: \"{2}",
        {TypeName(customIdentifierPolicy.target_type()), error.what(), *storeId});
    return std::nullopt;
  }
}

void PelagonStoreController::LogPackages() const {
  // Leaves before the text is put together, which would be wasted work with logging off.
  if (!QVDebug::Store.LogEnable) return;
  std::string text = "PelagonStoreController:: Local packages:\n";
  for (const auto& [key, container] : State.Packages) {
    text += Compose("{0}: {1} ({2})\n", {container.Package.Name, container.StoreSpecificId,
                                         container.IsAvailableToPurchase ? "available" : "not available"});
  }
  QVDebug::Store.Log(text);
}

void PelagonStoreController::UpdateStoreInfo(const std::vector<StoreProductInfo>& products) {
  // The currency is taken from the first product, for the store as a whole. An empty answer keeps
  // the currency known so far.
  if (!products.empty()) State.IsoCurrencyCode = products.front().IsoCurrencyCode;
  for (auto& [key, container] : State.Packages) {
    const auto product = std::ranges::find(products, container.StoreSpecificId, &StoreProductInfo::Id);
    // A package that the store did not list becomes unavailable, but its earlier texts and price
    // stay in place.
    container.IsAvailableToPurchase = product != products.end() && product->AvailableToPurchase;
    if (!container.IsAvailableToPurchase) continue;
    // Micros become cents by whole division: 4'990'000 gives 499, and a fraction of a cent is
    // dropped.
    container.LocalizedPackage = {{product->LocalizedTitle, product->LocalizedDescription,
                                   product->LocalizedPriceString, static_cast<int>(product->PriceMicros / 10'000)}};
  }
  ClearCachedStore();
  Save();
}

void PelagonStoreController::RetrievePackages(std::function<void()> onSuccess, OnFail onFail) {
  using Check = tallyhold::PackageService::OutCheck;
  using List = tallyhold::PackageService::OutRetrieve;
  const auto onList = [=, this](const List& answer) {
    if (const auto* failure = answer.As<List::CommonFailure>()) return FailPackages(failure->Value, onFail);
    TakeServerPackages(answer.As<List::AppPackages>()->Value);
    SafeCallback::Call(onSuccess);
  };
  // Asks for the date of the server's list first and fetches the list only if that is newer than
  // the one held. Having the latest already counts as success, so onSuccess does not mean that the
  // packages changed.
  packageService.Check(
      [=, this](const Check& answer) {
        if (const auto* failure = answer.As<Check::CommonFailure>()) return FailPackages(failure->Value, onFail);
        if (!IsOlderThan(answer.As<Check::AppPackagesCheck>()->Value.UpdatedAt)) return SafeCallback::Call(onSuccess);
        packageService.Retrieve(onList, onFail);
      },
      onFail);
}

void PelagonStoreController::TakeServerPackages(const tallyhold::AppPackages& served) {
  // Checked again on arrival, because another request may have brought in the same or a newer list
  // since the Check.
  if (!IsOlderThan(served.UpdatedAt)) return;
  // The refused empty list leaves UpdatedAt as it was, so the next RetrievePackages finds the
  // server newer and fetches again. The caller still gets onSuccess.
  if (served.All.empty() && sdk.Settings().Services.Store.IgnoreZeroNumberOfPackages) {
    return QVDebug::Store.LogError(
        "PelagonStoreController:: \"IgnoreZeroNumberOfPackages\" is enabled and server returned zero count of "
        "packages.");
  }
  const Measured timer("PelagonStoreController.SetPackages()");
  SetPackages(served.UpdatedAt, served.All, false);
  LogPackages();
}

}  // namespace lumora
