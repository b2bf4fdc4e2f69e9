#include <algorithm>
#include <utility>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"
#include "framework/module_frame/bindings.h"
#include "sdk/core/qv_api.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/engine/graph_queries.h"
#include "story/engine/nodes/mission_nodes.h"
#include "story/engine/progress/story_profile.h"
#include "story/engine/resource_pack.h"
#include "story/engine/script_controller.h"
#include "ui/hud/map_rest.h"

namespace lumora {
namespace {

// Where two copies of a player's story have met, one of them stays as a whole, but the stars that the other has cost
// stay spent. The levels pay hardly more than the story costs, so he could never end it. Hence nobody has fewer than he
// has won in levels, less the price of the missions that count as completed: what is missing comes back.
class LostStars : public ITickable {
 public:
  void Inject(Injector& needs) {
    needs(container);
    needs(items);
    needs(allLevels);
    needs(profiles);
    needs(rewards);
    needs(world);
    rest.Inject(needs);
  }

  void Tick() override {
    constexpr double EnoughRest = 1.5;
    if (rest.Seconds().value_or(0) < EnoughRest || !QVApi::IsInStep()) return void(isCounted = false);
    const auto* const story = world->First<VarovUvazedeScriptController>();
    if (std::exchange(isCounted, true) || !story) return;
    // A price that is only reserved is still his.
    const int missing =
        Won() - PaidIn(story->GetGraph()) - QVInventory::GetItemAmount(QVInventoryItemsGenerated::Star());
    if (missing <= 0) return;
    ZemblaLogger::Log("{0} stars come back", {std::to_string(missing)});
    items->GrantItem({Star, missing}, "");
    profiles->Save();
  }

 private:
  int Won() {
    const auto levels = container->Get<ILevelManager>();  // not before: the level tools' own begins with its making
    int stars = 0;
    for (const Level& level : allLevels->GetAll())
      if (levels->WasCompletedBefore(level)) stars += rewards->CertainAmountOf(Star, level->RewardId);
    return stars;
  }

  int PaidIn(const Graph& story) {
    const auto progress = profiles->GetOrEmpty<StoryProgressPlayerProfile>();
    int stars = 0;
    for (MissionBaseNode* mission : CanvasUtils::GetAllNodesOfType<MissionBaseNode>(&story)) {
      const auto* const model = mission->CommonModel()->GetSubModel<MissionConcreteModel>();
      if (!model || !model->Resources || !std::ranges::count(progress->CompletedMissions, mission->UniqueId()))
        continue;
      const int* const times = progress->MissionsCompleteCounter.Find(mission->UniqueId());
      stars += model->Resources->GetResourceAmount(Star) * std::max(times ? *times : 1, 1);
    }
    return stars;
  }

  const Guid& Star = QVInventoryItemsGenerated::Star_Id;
  std::shared_ptr<Container> container;
  std::shared_ptr<IItemsManager> items;
  std::shared_ptr<IRepository<BaseLevelConfigEntity>> allLevels;
  std::shared_ptr<IPlayerProfileManager> profiles;
  std::shared_ptr<IRewardManager> rewards;
  std::shared_ptr<World> world;
  MapRest rest;
  bool isCounted = false;  // since the map came to rest
};

struct LostStarsInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<LostStars>().ToSelf().Single();
    project.Bind<ITickable>().From<LostStars>(module).Single();
  }
};

}  // namespace

ModuleLibrary LostStarsModule() { return Library<LostStarsInstaller>("Lumora-LostStars"); }

}  // namespace lumora
