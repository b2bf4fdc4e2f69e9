/*
 * Collects the libraries of the shell's modules into one list.
 */
#include "ui/ui_modules.h"

namespace lumora {

ModuleLibraries UiModules() {
  return {AssetBundlesModule(), PopupModule(), PopupViewModule(), MessagePopupsModule(), AudioModule()};
}

}  // namespace lumora
