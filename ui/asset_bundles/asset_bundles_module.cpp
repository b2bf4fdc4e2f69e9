/*
 * Wires the asset managers and bundle storages into the containers when the project is installed.
 * Storages and managers are built in this module's own container, and the project container passes
 * requests on to it under unnamed, "Local", "Remote" and "Resources" bindings. A request for an
 * unnamed IAssetsManagerAsync or IAssetsManagerSync goes through CreateAssetsManager instead,
 * which looks at the asking container to choose a class and hand over a bundle name.
 */
#include "framework/module_frame/bindings.h"
#include "framework/rebinder/rebind_manager.h"
#include "ui/asset_bundles/asset_bundle_storage_managers.h"
#include "ui/asset_bundles/assets_managers.h"

namespace lumora {
namespace {

// Every module asks for a manager and receives one of the class that it bound, set to the bundle that it named:
//
//   LoadFrom<IAssetBundlesAssetsManagerAsync>(module, "lives_module");
template <class T>
std::shared_ptr<T> CreateAssetsManager(const Request& request) {
  Container& module = request.from;
  // The factory is taken from the asking container, so bindings made there decide which class
  // comes out.
  std::shared_ptr<T> manager = module.Get<IRebindFactory<T>>()->Create();
  const auto bundle = module.Find<std::string>("asset_bundle");
  // ResourcesAssetsManagerAsync takes no bundle name, so it fails the cast and is returned as it
  // is, even for a module that binds "asset_bundle".
  if (auto* const settable = dynamic_cast<ISetable<std::string>*>(manager.get()); settable && bundle)
    settable->Set(*bundle);
  return manager;
}

struct AssetBundlesProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = -150;  // before every module that loads views
  void InstallModuleBindings(Container& module, Container& project) override {
    using Local = BuiltinAssetBundleAssetsManagerAsync;
    using Remote = RemoteAssetBundleAssetsManagerAsync;
    using Resources = ResourcesAssetsManagerAsync;
    module.Bind<BuiltinAssetBundleStorageManager>().ToSelf().Single();
    module.Bind<RemoteAssetBundleStorageManager>().ToSelf().Single();
    // One list for the managers of both sources, or loads through two managers would not see each
    // other.
    module.Bind<PendingAssetBundles>().ToSelf().Single();
    module.Bind<Local>().ToSelf();
    module.Bind<Remote>().ToSelf();
    module.Bind<Resources>().ToSelf();

    project.Bind<IAssetBundlesStorage>("Local").From<BuiltinAssetBundleStorageManager>(module).Single();
    project.Bind<IAssetBundlesStorage>("Remote").From<RemoteAssetBundleStorageManager>(module).Single();
    project.Rebind<IAssetBundlesAssetsManagerAsync>().From<Local>(module);
    project.Rebind<IAssetBundlesAssetsManagerAsyncSync>().From<Local>(module);
    project.Rebind<IAssetBundlesAssetsManagerAsync>("Remote").From<Remote>(module);
    project.Rebind<IAssetBundlesAssetsManagerAsyncSync>("Remote").From<Remote>(module);
    project.Rebind<IAssetsManagerAsync>("Resources").From<Resources>(module);
    project.Bind<Local>().From<Local>(module);  // never shared, since each is set to the bundle of its module
    project.Bind<Remote>().From<Remote>(module);
    project.Bind<Resources>().From<Resources>(module).Single();

    BindRebindFactories<IAssetsManagerAsync, IAssetsManagerSync>(project);
    // Child containers reach these two through the project, and CreateAssetsManager then reads the
    // child's own bindings.
    project.Rebind<IAssetsManagerAsync>().By(CreateAssetsManager<IAssetsManagerAsync>).Inherited();
    project.Rebind<IAssetsManagerSync>().By(CreateAssetsManager<IAssetsManagerSync>).Inherited();
    project.Bind<ServiceClass>().Value(ServiceClass::Of<Resources>());  // for modules that name no class
  }
};

}  // namespace

ModuleLibrary AssetBundlesModule() {
  return Library<AssetBundlesProjectInstaller, BuiltinAssetBundleAssetsManagerAsync,
                 RemoteAssetBundleAssetsManagerAsync, ResourcesAssetsManagerAsync, IAssetBundlesAssetsManagerAsync,
                 IAssetBundlesAssetsManagerAsyncSync, IAssetsManagerAsync, IAssetsManagerSync>(
      "Zembla-Modules-AssetBundles");
}

}  // namespace lumora
