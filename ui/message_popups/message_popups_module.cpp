#include <stdexcept>

#include "framework/module_frame/bindings.h"
#include "ui/message_popups/message_popup_view.h"

namespace lumora {
namespace {

class MessagePopupsViewManager : public IMessagePopupViewManager {
 public:
  void Inject(Injector& needs) { popups.Inject(needs); }
  void ShowPopup(const BaseMessagePopupDataEntity& message) override {
    if (message.PopupType != BaseMessagePopupType::OkButton)
      throw std::out_of_range("messagePopupData: Popup type not implemented");
    popups.Open<MessagePopupView>(message);
  }

 private:
  PopupOpener popups;
};

struct MessagePopupsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "error_popups_module");
    InstallConfig<class MessagePopupsInstallScriptableObjectCommand>(module, "MessagePopupsConfigInstaller");
    Provide<MessagePopupsViewManager, IMessagePopupViewManager>(module);
  }
};

}  // namespace

ModuleLibrary MessagePopupsModule() {
  return Library<MessagePopupsProjectInstaller, MessagePopupView>("Zembla-Modules-MessagePopups");
}

}  // namespace lumora
