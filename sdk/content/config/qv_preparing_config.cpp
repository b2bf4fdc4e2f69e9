/*
 * Resolves the flow, item and package ids found in a configuration to the things they name. Each
 * read asks Sdk() for the runtime, reads the id at the path, and looks it up in the matching
 * controller. With no runtime the answer is null or empty, even from the Get forms.
 */
#include "sdk/content/config/qv_preparing_config.h"

#include "sdk/content/config/flow_config_getter.h"
#include "sdk/content/config/speed_config.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/sdk_state_checker.h"
#include "sdk/economy/inventory/inventory_item_list_controller.h"
#include "sdk/economy/store/pelagon_store_controller.h"

namespace lumora {
namespace {

// Uses Find and accepts a missing controller, which then counts as no flow with that id.
std::shared_ptr<QVFlow> FindFlow(SdkRuntime& sdk, int64_t id) {
  const auto* flows = sdk.Find<FlowConfigGetterController>();
  return flows ? flows->find(id) : nullptr;
}

// Returns an object built from the store's container, so callers hold no pointer into the store.
std::optional<QVPackage> FindStorePackage(SdkRuntime& sdk, const Guid& id) {
  const PackageContainer* package = sdk.Get<PelagonStoreController>().GetPackageById(id);
  return package ? std::optional(package->ToApiPackage()) : std::nullopt;
}

}  // namespace

std::shared_ptr<QVFlow> IQVPreparingVariablesProvider::GetFlow(std::string_view path) const {
  SdkRuntime* sdk = Sdk();
  // Comes before the path is read, so without a runtime even a wrong path gives null and no
  // exception.
  if (!sdk) return nullptr;
  const int64_t id = GetFlowId(path);
  if (auto flow = FindFlow(*sdk, id)) return flow;
  throw QVNotFoundValueException("Flow with id \"" + std::to_string(id) + "\"doesn't exists (config path: \"" +
                                 std::string(path) + "\").");
}

std::shared_ptr<QVFlow> IQVPreparingVariablesProvider::TryGetFlow(std::string_view path) const {
  SdkRuntime* sdk = Sdk();
  // The path is read only if there is a runtime; the item and package versions below read it in
  // either case and test both afterwards.
  const auto id = sdk ? TryGetFlowId(path) : std::nullopt;
  return id ? FindFlow(*sdk, *id) : nullptr;
}

std::shared_ptr<const QVInventoryItem> IQVPreparingVariablesProvider::GetItem(std::string_view path) const {
  SdkRuntime* sdk = Sdk();
  return sdk ? sdk->Get<InventoryItemListController>().GetItemById(GetItemId(path)) : nullptr;
}

std::shared_ptr<const QVInventoryItem> IQVPreparingVariablesProvider::TryGetItem(std::string_view path) const {
  SdkRuntime* sdk = Sdk();
  const auto id = TryGetItemId(path);
  return sdk && id ? sdk->Get<InventoryItemListController>().TryGetItemById(*id) : nullptr;
}

QVPackage IQVPreparingVariablesProvider::GetPackage(std::string_view path) const {
  SdkRuntime* sdk = Sdk();
  if (!sdk) return {};
  const Guid id = GetPackageId(path);
  // The move is explicit because the package sits inside an optional, and a plain return of
  // *package would copy it.
  if (auto package = FindStorePackage(*sdk, id)) return std::move(*package);
  throw QVNotFoundValueException("Package with id \"" + id.Text() + "\"doesn't exists (config path: \"" +
                                 std::string(path) + "\").");
}

std::optional<QVPackage> IQVPreparingVariablesProvider::TryGetPackage(std::string_view path) const {
  SdkRuntime* sdk = Sdk();
  const auto id = TryGetPackageId(path);
  return sdk && id ? FindStorePackage(*sdk, *id) : std::nullopt;
}

// Looks in the document's own nodes, so the pointer is good only as long as the document.
const RuntimeConfigNode* QVPreparingConfig::TryGetRuntimeNode(std::string_view path) const {
  return document.ConfigNodes.Find(path);
}

SdkRuntime* QVPreparingConfig::Sdk() const { return SdkStateChecker::CheckInitComplete("get config data"); }

}  // namespace lumora
