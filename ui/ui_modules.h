#pragma once
#include "framework/modules/module.h"

namespace lumora {

ModuleLibrary AssetBundlesModule();

}  // namespace lumora
