/*
 * Wires up what finds a sprite atlas by its tag in an asset bundle. The parts are bound in the
 * module's own container, and the project gets just the resolver, as an initializable.
 */
#include "framework/module_frame/bindings.h"
#include "ui/sprite_atlases/sprite_atlases.h"

namespace lumora {
namespace {

struct DetachedSpriteAtlasesResolverProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = -149;  // right after the bundles, before anybody loads from them
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<IAssetBundleSpriteAtlasesInfoProvider>().To<AssetBundleSpriteAtlasesInfoProvider>();
    module.Bind<ISpriteAtlasProvider>().To<AssetBundleSpriteAtlasProvider>().Single();
    module.Bind<DetachedSpriteAtlasResolver>().ToSelf().Single();
    // Looked up in the module's container, so the project starts the single resolver bound above.
    project.Bind<IInitializable>().From<DetachedSpriteAtlasResolver>(module).Eager();
  }
};

}  // namespace

ModuleLibrary SpriteAtlasesModule() {
  return Library<DetachedSpriteAtlasesResolverProjectInstaller>("Zembla-Modules-DetachedSpriteAtlases");
}

}  // namespace lumora
