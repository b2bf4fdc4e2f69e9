/*
 * Wires the mission rewards into the game: configurations, flow manager, fountain, node manager,
 * tray and profile part are bound or registered here. A command then prepares the reward graph,
 * before which no grant is accepted. While playing, two signals matter: a mission's start passes
 * its cost to the general pool, and a cancel lets the flow manager drop what was pending.
 */
#include "framework/contracts/story.h"
#include "framework/module_frame/bindings.h"
#include "framework/utilities/variables.h"
#include "modules/mission_rewards/mission_reward_node.h"
#include "modules/mission_rewards/mission_rewards_flow_manager.h"
#include "modules/mission_rewards/received_rewards.h"
#include "modules/mission_rewards/reward_nodes.h"
#include "modules/mission_rewards/reward_places_check.h"
#include "modules/mission_rewards/reward_tray.h"
#include "story/story_modules.h"
#include "story/ui/journal/task_entities.h"
#include "ui/hud/hud_element.h"

namespace lumora {
namespace {

// Holds the container and looks the manager up when it runs, so the manager is not needed before
// the command's turn.
class CacheRewardFlowCommand final : public SimpleCommand {
 public:
  int Order() const override { return 1; }  // after the configurations
  std::string Description() const override { return "Caching reward flow"; }
  void Inject(Injector& needs) { needs(container); }
  void Run() override { container->Get<IMissionRewardsFlowManager>()->InitializeFlowBoard(); }

 private:
  std::shared_ptr<Container> container;
};

// The flow that changes the general pool may reward by what a mission has cost.
void TellCostOfMission(Container& module, const OnMissionStartedSignal&) {
  const std::string mission = module.Get<IMissions>()->Running()->UID();
  // Looks for the task of the running mission, since the cost is kept there. The first match ends
  // the search; without one the parameters are left as they are.
  for (const Task& task : module.Get<ITasksManager>()->GetAllTasks())
    if (const auto* entity = dynamic_cast<const TaskEntity*>(task.get()); entity && task->TaskId == mission)
      return module.Get<IRewardsModifier>()->SetCustomParameters(
          "general", {{"mission_cost", std::make_shared<FlowValues::LongVariable>(entity->Cost)}});
}

struct MissionRewardsFlowProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;  // after the story's container
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom(module, "mission_rewards");
    InstallConfig<class RewardFountainConfigInstallScriptableObjectCommand>(module, "FountainConfig");
    InstallConfig<class ItemToCollectTypeConfigInstallScriptableObjectCommand>(module, "ItemTypesConfig");
    module.Bind<MissionRewardFountain>().ToSelf().Single();
    Provide<MissionRewardsFlowManager, IMissionRewardsFlowManager>(module);
    AddCommand<CacheRewardFlowCommand>(module);
    module.Bind<MissionRewardNodeManager>().ToSelf().Single();
    // Offers the manager bound above to the story's container under its interface, while it is
    // still resolved from this module.
    project.Get<Container>(VarovUvazedeModuleContainer)
        ->Bind<INodeManager>()
        .From<MissionRewardNodeManager>(module)
        .Single();
    AddToHud(module, "BoosterTray", "RewardTray");
    CheckConfig(module, CheckRewardPlaces);

    Handle<OnMissionStartedSignal>(module, TellCostOfMission);
    // `OnMissionCanceled` is not part of the interface, so the handler asks for the class itself.
    Handle<OnMissionCanceledSignal>(
        module, [](Container& module, const auto&) { module.Get<MissionRewardsFlowManager>()->OnMissionCanceled(); });
  }
};

}  // namespace

// What finished missions give, thrown out over the map and flown to the HUD.
ModuleLibrary MissionRewardsModule() {
  ModuleLibrary library =
      Library<MissionRewardsFlowProjectInstaller, ReceivedRewardsPlayerProfile, FountainConfigInstaller,
              ItemTypesConfigInstaller, MissionRewardNode, RewardTray>("Zembla-Modules-MissionRewardsFlow");
  AddRewardNodes(library);
  return library;
}

}  // namespace lumora
