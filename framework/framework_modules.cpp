/*
 * Gathers the framework's module libraries into one list for the program to install. The
 * placeholder library is built here from PlaceholderInstallers(); the other entries come from
 * functions that their own modules define. A new module has to be added to this list to be part of
 * it.
 */
#include "framework/framework_modules.h"

#include "framework/placeholders/placeholders.h"

namespace lumora {

ModuleLibrary PlaceholdersModule() { return {"Zembla", PlaceholderInstallers()}; }

ModuleLibraries FrameworkModules() {
  return {PlaceholdersModule(),
          ViewsModule(),
          FileSystemApiModule(),
          RebinderModule(),
          LoadingModule(),
          LumoraLoadingScreensModule(),
          AppVersionModule(),
          CustomRandomModule(),
          GameStatesFlowModule(),
          MinConfigVersionModule(),
          PlayerProfileModule(),
          PreloaderModule(),
          ScenesModule(),
          ScreenModule(),
          ScreenSizeModule(),
          ServerTimeModule(),
          PreloaderCompletedModule(),
          PreloaderViewModule(),
          LumoraPreloaderModule(),
          TraitsUpdaterModule()};
}

}  // namespace lumora
