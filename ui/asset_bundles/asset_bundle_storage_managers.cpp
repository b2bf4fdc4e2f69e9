#include "ui/asset_bundles/asset_bundle_storage_managers.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "framework/utilities/failures.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/whole/qv_api.h"

namespace lumora {

BundlePointer AssetBundleAccessor::LoadAssetBundle() { return storage.LoadAssetBundleSync(Info.bundlePath); }
void AssetBundleAccessor::LoadAssetBundle(OnSuccess<BundlePointer> success, OnFailure failure) {
  storage.LoadAssetBundleAsync(Info.bundlePath, std::move(success), std::move(failure));
}
void AssetBundleAccessor::Unload(bool unloadAllLoadedObjects) {
  storage.UnloadAssetBundle(Info.bundlePath, unloadAllLoadedObjects);
}

// --- what all storages share

void BaseAssetBundleStorageManager::Inject(Injector& needs) {
  needs(world);
  const auto list = GetAssets().Load<AssetBundlesInformation>("AssetBundlesInformation");
  if (!list) return;
  for (const AssetBundleInformation& info : list->AssetBundles) {
    auto state = std::make_unique<AssetBundleState>();
    state->Accessor = std::make_shared<AssetBundleAccessor>(*this, info);
    assetBundles[info.bundlePath] = std::move(state);
  }
  for (const auto& [name, state] : assetBundles) Link(*state);
}

Assets& BaseAssetBundleStorageManager::GetAssets() const { return world->Use<Assets>(); }

bool BaseAssetBundleStorageManager::AssetBundleState::Needs(const AssetBundleState& other) const {
  return this == &other || std::ranges::any_of(Dependencies, [&](const auto* state) { return state->Needs(other); });
}

bool BaseAssetBundleStorageManager::AssetBundleState::IsNeeded() const {
  return std::ranges::any_of(Parents, [](const auto* parent) { return parent->IsLoaded() || parent->LoadsUnderWay; });
}

void BaseAssetBundleStorageManager::Link(AssetBundleState& state) {
  for (const std::string& name : state.Accessor->Info.dependencies) {
    const auto* const dependency = assetBundles.Find(name);
    if (!dependency) continue;
    if ((*dependency)->Needs(state)) {
      ZemblaLogger::LogError("Asset bundles need each other: " + state.Accessor->Info.bundlePath + " and " + name);
      continue;
    }
    state.Dependencies.push_back(dependency->get());
    (*dependency)->Parents.push_back(&state);
  }
}

std::vector<std::shared_ptr<AssetBundleAccessor>> BaseAssetBundleStorageManager::GetAvailableAssetBundles() {
  std::vector<std::shared_ptr<AssetBundleAccessor>> all;
  for (const auto& [name, state] : assetBundles) all.push_back(state->Accessor);
  return all;
}

std::shared_ptr<AssetBundleAccessor> BaseAssetBundleStorageManager::GetAssetBundleAccessor(const std::string& name) {
  const auto* const state = assetBundles.Find(name);
  return state ? (*state)->Accessor : nullptr;
}

BundlePointer BaseAssetBundleStorageManager::LoadAssetBundleSync(const std::string& name) {
  const auto* const state = assetBundles.Find(name);
  if (!state) return nullptr;
  Load(**state, false);
  return (*state)->AssetBundle;
}

void BaseAssetBundleStorageManager::Load(AssetBundleState& state, bool asDependency) {
  if (state.IsLoaded()) return;
  for (AssetBundleState* const dependency : state.Dependencies) Load(*dependency, true);
  state.AssetBundle = GetAssetBundleByNameSync(state.Accessor->Info.bundlePath);
  if (state.AssetBundle && !asDependency) state.IsAssetBundleInUse = true;
}

void BaseAssetBundleStorageManager::LoadAssetBundleAsync(const std::string& name, OnSuccess<BundlePointer> success,
                                                         OnFailure failure) {
  if (const auto* const state = assetBundles.Find(name))
    return LoadAsync(**state, false, std::move(success), std::move(failure));
  Call(failure, std::runtime_error("Can't find asset bundle \"" + name + "\"."));
}

void BaseAssetBundleStorageManager::LoadAsync(AssetBundleState& state, bool asDependency,
                                              OnSuccess<BundlePointer> success, OnFailure failure) {
  if (state.IsLoaded()) return Call(success, state.AssetBundle);
  ++state.LoadsUnderWay;
  const auto loaded = [=, &state](BundlePointer bundle) {
    --state.LoadsUnderWay;
    if (!asDependency) state.IsAssetBundleInUse = true;
    state.AssetBundle = std::move(bundle);
    Call(success, state.AssetBundle);
  };
  const auto failed = [=, this, &state](const std::exception& error) {
    --state.LoadsUnderWay;
    for (AssetBundleState* const dependency : state.Dependencies) Unload(*dependency, true, false);
    Call(failure, error);
  };
  const auto goOn = [=, this, &state] { GetAssetBundleByNameAsync(state.Accessor->Info.bundlePath, loaded, failed); };
  if (state.Dependencies.empty()) return goOn();
  // What it needs may be missing: then its own assets still can be had.
  const auto waiting = std::make_shared<size_t>(state.Dependencies.size());
  const auto count = [=] {
    if (--*waiting == 0) goOn();
  };
  for (AssetBundleState* const dependency : state.Dependencies)
    LoadAsync(
        *dependency, true, [=](BundlePointer) { count(); }, [=](const std::exception&) { count(); });
}

void BaseAssetBundleStorageManager::UnloadAssetBundle(const std::string& name, bool unloadAllLoadedObjects) {
  if (const auto* const state = assetBundles.Find(name)) Unload(**state, false, unloadAllLoadedObjects);
}

void BaseAssetBundleStorageManager::Unload(AssetBundleState& state, bool asDependency, bool unloadAllLoadedObjects) {
  if (!asDependency) state.IsAssetBundleInUse = false;
  if (state.IsAssetBundleInUse || !state.IsLoaded() || state.IsNeeded()) return;
  std::exchange(state.AssetBundle, nullptr)->Unload(unloadAllLoadedObjects);
  for (AssetBundleState* const dependency : state.Dependencies) Unload(*dependency, true, unloadAllLoadedObjects);
}

// --- the game's own bundles

void BuiltinAssetBundleStorageManager::Inject(Injector& needs) {
  BaseAssetBundleStorageManager::Inject(needs);
  needs(fileSystemManager);
  needs(asyncProcessor);
}

std::string BuiltinAssetBundleStorageManager::GetFullBundlePath(const std::string& name) const {
  return std::filesystem::path(fileSystemManager->GetAssetBundlesFolderPath()) / name;
}

BundlePointer BuiltinAssetBundleStorageManager::GetAssetBundleByNameSync(const std::string& name) {
  return GetAssets().OpenBundle(std::filesystem::path(GetFullBundlePath(name)));
}

void BuiltinAssetBundleStorageManager::GetAssetBundleByNameAsync(const std::string& name,
                                                                 OnSuccess<BundlePointer> success, OnFailure failure) {
  asyncProcessor->Process([=, this, path = GetFullBundlePath(name)]() -> Routine {
    const auto loading = GetAssets().OpenBundleAsync(path);
    co_await Done(loading);
    if (loading->result) co_return Call(success, loading->result);
    ZemblaLogger::LogError("BuiltinAssetBundleStorageManager:: Async loading of asset bundle \"" + path +
                           "\" failed. " + loading->error);
    Call(failure, std::runtime_error(loading->error));
  });
}

// --- bundles that come with the configuration

namespace {

std::string PathInConfig(const std::string& name) { return "asset_bundles." + name + ".bundle"; }
std::string RemoteName(const std::string& name) { return "Remote/" + name; }  // apart from the game's own of that name

}  // namespace

BundlePointer RemoteAssetBundleStorageManager::GetAssetBundleByNameSync(const std::string& name) {
  std::string bytes = QVConfig::GetBinarySync(PathInConfig(name));
  return QVApi::IsInit() ? GetAssets().OpenBundle(RemoteName(name), std::move(bytes)) : nullptr;
}

void RemoteAssetBundleStorageManager::GetAssetBundleByNameAsync(const std::string& name,
                                                                OnSuccess<BundlePointer> success, OnFailure failure) {
  QVConfig::GetBinaryAsync(
      PathInConfig(name),
      [=, this](std::string bytes) {
        if (BundlePointer bundle = GetAssets().OpenBundle(RemoteName(name), std::move(bytes)))
          return Call(success, std::move(bundle));
        Call(failure, std::runtime_error("The file of the asset bundle \"" + name + "\" is damaged."));
      },
      Telling(failure));
}

}  // namespace lumora
