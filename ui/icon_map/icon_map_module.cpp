#include "framework/module_frame/bindings.h"
#include "ui/icon_map/lumora_icon_mapper.h"

namespace lumora {
namespace {

struct LumoraIconMapperInstaller : BaseProjectInstaller {
  static constexpr int Order = 999;
  void InstallModuleBindings(Container& module, Container&) override {
    InstallConfig<class IconMapScobInstallerCommand>(module, "IconMapScobData", "lumora_icon_mapper");
    Provide<LumoraIconMapper, ILumoraIconMapper>(module);
  }
};

}  // namespace

ModuleLibrary IconMapModule() {
  return Library<LumoraIconMapperInstaller, IconMapScob, ILumoraIconMapper>("Zembla-IconMapper");
}

}  // namespace lumora
