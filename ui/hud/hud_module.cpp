#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/contracts/customization.h"
#include "framework/module_frame/bindings.h"
#include "ui/hud/chest_icon.h"
#include "ui/hud/chest_view.h"
#include "ui/hud/hud_buttons.h"
#include "ui/hud/hud_element.h"
#include "ui/hud/hud_group.h"
#include "ui/hud/hud_state_machine.h"
#include "ui/hud/hud_view_manager.h"
#include "ui/hud/resource_view.h"
#include "ui/hud/state_complete.h"
#include "ui/hud/task_notification.h"
#include "ui/hud/variants_panel.h"

namespace lumora {
namespace {

constexpr std::string_view HudModuleContainer = "HudModuleContainer";

class AddBuiltInHudToPoolCommand : public AddBuiltInObjectsToPoolCommand {
 public:
  void Inject(Injector& needs) override {
    AddBuiltInObjectsToPoolCommand::Inject(needs);
    hudCanvas = HudCanvasOf(needs.request.from);
  }
  int Order() const override { return 1; }
  std::string Description() const override { return "Adding Hud objects to pool"; }
  std::vector<ObjectInBundle> Objects() const override { return {{hudCanvas, "hud_module"}}; }

 private:
  std::string hudCanvas;
};

class HudCommandInstaller : public SimpleCommand {
 public:
  void Inject(Injector& needs) { needs(container, HudModuleContainer); }
  int Order() const override { return 1001; }
  std::string Description() const override { return "Installing Hud!"; }
  void Run() override {
    HudViewManager& hud = *InstantiateCached(*container, HudCanvasOf(*container)).Get<HudViewManager>();
    container->Bind<HudViewManager>().Instance({std::shared_ptr<void>(), &hud});  // it stays through all scenes
    const auto machine = container->Get<HudStateMachine>();
    machine->Initialize();
    machine->Start();
    hud.RefreshResourcesCount();
  }

 private:
  std::shared_ptr<Container> container;
};

// What comes before the HUD is there is dropped.
template <class Signal>
void TellHud(Container& module, void (*handler)(HudViewManager&, const Signal&)) {
  Handle<Signal>(module, [handler](Container& module, const Signal& signal) {
    if (const auto hud = module.Find<HudViewManager>()) handler(*hud, signal);
  });
}

struct HudProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallModuleBindings(Container& module, Container& project) override {
    project.Bind<Container>(HudModuleContainer).Instance(module.Unowned());
    LoadFromResources(module);
    module.Bind<HudStateMachine>().ToSelf().Single();
    project.Bind<ITickable>().From<HudStateMachine>(module).Single();
    AddCommand<AddBuiltInHudToPoolCommand>(module);
    AddCommand<HudCommandInstaller>(module);

    TellHud<InventoryUpdatedSignal>(module, [](auto& hud, auto&) { hud.RefreshResourcesCount(); });
    TellHud<StartTaskAnimationStarted>(module, [](auto& hud, auto&) { hud.LockWholeUI(HudLock::Payment, true); });
    TellHud<StartTaskAnimationFinished>(module, [](auto& hud, auto&) { hud.LockWholeUI(HudLock::Payment, false); });
    TellHud<CustomizationStartedSignal>(module,
                                        [](auto& hud, auto&) { hud.LockWholeUI(HudLock::Customization, true); });
    TellHud<CustomizationFinishedSignal>(module,
                                         [](auto& hud, auto&) { hud.LockWholeUI(HudLock::Customization, false); });
    TellHud<OnLoadingStartedSignal>(module, [](auto& hud, auto&) {  // what goes with its scene never finishes
      for (const HudLock lock : {HudLock::Payment, HudLock::Customization}) hud.LockWholeUI(lock, false);
    });
    TellHud<OnTasksManagerUpdateSignal>(module, [](auto& hud, auto&) { hud.OnTasksUpdate(); });
    TellHud<OnPopupOpenedSignal>(module, [](auto& hud, auto&) { hud.UpdateJournal(); });
    TellHud<OnPopupClosedSignal>(module, [](auto& hud, auto&) { hud.UpdateJournal(); });
    TellHud<SetAnimatedAmountModeSignal>(
        module, [](auto& hud, auto& signal) { hud.SetResourceAnimatedAmount(signal.Duration); });
  }
};

struct TrophiesModuleProjectInstaller : BaseProjectInstaller {
  void InstallBindings(Container& project) override { project.Bind<TrophiesManager>().ToSelf(); }
};

}  // namespace

ModuleLibrary HudModule() {
  return Library<HudProjectInstaller, HudViewManager, HudGroup, FollowsHud, HudResourceView, HudRegionRewardTargets,
                 ChestView, ChestIcon, HudPlayButtonContainerView, JournalButton, NewTaskNotificationView,
                 CallPopupOnClick, CallPopupOnClickWithConditions, OpenPopupIfShopAllows, HudVariantsContainerView,
                 HudVariantView, HudVariantDescription, OnStateCompleteBehaviour, OnStateCompleteHandlerComponent,
                 TrophiesModuleProjectInstaller, TrophiesContainerView, TrophiesPlayerProfile,
                 ShopOpenDataScriptableObject, PrecedingActionScriptableObject, SharedBool>("Zembla-Modules-Hud");
}

}  // namespace lumora
