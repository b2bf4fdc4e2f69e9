#include "framework/commands/command_sequence.h"
#include "framework/commands/install_scriptable_object_command.h"
#include "framework/contracts/popups.h"
#include "ui/message_popups/message_popup_view.h"
#include "ui/ui_modules.h"

namespace lumora {
namespace {

constexpr const char* Bundle = "error_popups_module";

class MessagePopupsViewManager : public IMessagePopupViewManager {
 public:
  static constexpr const char* MessagePopupId = "MessagePopup";

  void Inject(Injector& needs) {
    needs(popupViewManager);
    needs(assetBundlesManagerAsync);
  }
  void ShowPopup(const BaseMessagePopupDataEntity& message) override {
    if (message.PopupType != BaseMessagePopupType::OkButton)
      throw std::out_of_range("messagePopupData: Popup type not implemented");
    popupViewManager->OpenPopup(
        {.PopupId = MessagePopupId, .Data = message, .BundlesManagerAsync = assetBundlesManagerAsync});
  }

 private:
  std::shared_ptr<IPopupViewManager> popupViewManager;
  std::shared_ptr<IAssetsManagerAsync> assetBundlesManagerAsync;
};

struct MessagePopupsInstallScriptableObjectCommand : BaseInstallScriptableObjectCommand {
  std::string Name() const override { return "MessagePopupsConfigInstaller"; }
  std::string AssetBundlePath() const override { return Bundle; }
};

struct MessagePopupsProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<MessagePopupsProjectInstaller> FullName =
      "Zembla.Modules.MessagePopups.MessagePopupsProjectInstaller";
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<MessagePopupsViewManager>().ToSelf();
    module.Bind<std::string>("asset_bundle").Value(Bundle);
    module.Bind<ServiceClass>().Value(ServiceClass::Of<IAssetBundlesAssetsManagerAsync>());
    project.Bind<IMessagePopupViewManager>().From<MessagePopupsViewManager>(module);
    project.Bind<ICommand>().To<MessagePopupsInstallScriptableObjectCommand>().Into<PreloaderCommandSequence>();
  }
};

}  // namespace

ModuleLibrary MessagePopupsModule() {
  return {"Zembla-Modules-MessagePopups", Installers<MessagePopupsProjectInstaller>(), {}, [](ClassTable& classes) {
            classes.Add<MessagePopupView>();
          }};
}

}  // namespace lumora
