#include "base/zembla_logger.h"
#include "framework/module_frame/bindings.h"
#include "modules/outfit_reward_screen/outfit_screen_popup.h"

namespace lumora {
namespace {

class OutfitRewardScreenManager final : public IOutfitRewardScreenManager {
 public:
  void Inject(Injector& needs) {
    popups.Inject(needs);
    needs(playerCustomization);
  }

  void ShowOutfit(const std::string& text, const std::string& categoryId, const std::string& itemId, Callback onClose,
                  std::function<void(bool)> onChoice) override {
    if (!playerCustomization->GetItemInfo(categoryId, itemId)) {
      ZemblaLogger::LogError("OutfitRewardScreenManager: There is no \"" + itemId + "\" in category \"" + categoryId +
                             "\".");
      return Call(onClose);
    }
    // The saved look stays as it is until the player has chosen.
    const auto dress = [=, manager = playerCustomization](BasePlayerCustomizationInstance& model) {
      manager->InitializePreviewBasedOnSavedProfile(model);
      manager->ApplyCustomizationToPreview(model, categoryId, itemId);
    };
    popups.Open<OutfitScreenPopup>({text, dress, std::move(onChoice)},
                                   {.HideFader = true,
                                    .OnClosed = [onClose](OutfitScreenPopup&) { Call(onClose); },
                                    .OnFailed = [onClose](const std::exception&) { Call(onClose); }});
  }

 private:
  PopupOpener popups;
  std::shared_ptr<IPlayerCustomizationManager> playerCustomization;
};

struct OutfitScreenProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<OutfitScreenProjectInstaller> FullName =
      "OutfitRewardScreen.Installers.ScreenProjectInstaller";
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "outfit_reward_screen");
    InstallConfig<class OutfitScreenInstallPopupCommand>(module, "OutfitRewardScreenPopupsConfig");
    Provide<OutfitRewardScreenManager, IOutfitRewardScreenManager>(module);
  }
};

}  // namespace

ModuleLibrary OutfitRewardScreenModule() {
  return Library<OutfitScreenProjectInstaller, OutfitScreenPopup>("Zembla-Modules-OutfitRewardScreen");
}

}  // namespace lumora
