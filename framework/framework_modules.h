#pragma once
#include "framework/module_frame/module.h"

namespace lumora {

// All of the framework's own modules, with the placeholders behind every contract.
ModuleLibraries FrameworkModules();

// One by one.
ModuleLibrary PlaceholdersModule();
ModuleLibrary ViewsModule();  // components for every module's templates
ModuleLibrary FileSystemApiModule();
ModuleLibrary RebinderModule();
ModuleLibrary LoadingModule();
ModuleLibrary LumoraLoadingScreensModule();
ModuleLibrary AppVersionModule();
ModuleLibrary CustomRandomModule();
ModuleLibrary GameStatesFlowModule();
ModuleLibrary MinConfigVersionModule();
ModuleLibrary PlayerProfileModule();
ModuleLibrary PreloaderModule();
ModuleLibrary ScenesModule();
ModuleLibrary ScreenModule();
ModuleLibrary ScreenSizeModule();
ModuleLibrary ServerTimeModule();
ModuleLibrary PreloaderCompletedModule();
ModuleLibrary PreloaderViewModule();
ModuleLibrary LumoraPreloaderModule();
ModuleLibrary TraitsUpdaterModule();

}  // namespace lumora
