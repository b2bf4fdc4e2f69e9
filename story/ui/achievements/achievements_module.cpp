#include "framework/config/checked_repository.h"
#include "framework/config/config_check.h"
#include "framework/module_frame/bindings.h"
#include "story/ui/achievements/achievements.h"

namespace lumora {
namespace {

// Each group of the configuration is one, and its name is the id.
template <class Entity>
struct AchievementConfigMapper : IMapper<QVConfigGroup, Entity> {
  std::shared_ptr<Entity> Map(const QVConfigGroup& group) override {
    const auto config = std::make_shared<AchievementConfigEntity>(group.ToObject<AchievementConfigEntity>());
    config->Id = group.Name;
    return config;
  }
};

template <class Entity>
void BindAchievementsAs(Container& project) {
  project.Bind<IMapper<QVConfigGroup, Entity>>().template To<AchievementConfigMapper<Entity>>().Single();
  BindGroups<Entity>(project, "achievement_module_config");
}

class AchievementsViewManager {
 public:
  void Inject(Injector& needs) { popups.Inject(needs); }
  void ShowJustUnlockedAchievement(const AchievementPlayerProfileEntity& entry) {
    popups.Open<AchievementPopup>(entry, {.OpenBehaviour = OpenBehaviour::Queue});
  }

 private:
  PopupOpener popups;
};

struct AchievementsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom(module, "achievements_module");
    InstallConfig<class AchievementsInstallScriptableObjectCommand>(module, "AchievementsPopupsConfigInstaller");
    BindAchievementsAs<AchievementConfigEntity>(project);
    BindAchievementsAs<BaseAchievementConfigEntity>(project);
    CheckConfig(module, [](Container&) {
      CheckEach(QVConfig::GetNode("achievement_module_config").value(),
                [](const QVConfigGroup& achievement) { ExpectAtLeast(1, achievement, "CountToUnlock"); });
    });
    module.Bind<AchievementsManager>().ToSelf();
    module.Bind<AchievementsViewManager>().ToSelf().Single();

    Handle<CheckAchievementSignal>(module, [](Container& module, const CheckAchievementSignal& signal) {
      for (const auto& entry :
           module.Get<AchievementsManager>()->TryToUpdateAchievements(signal.AchievementType, signal.Amount))
        module.Get<AchievementsViewManager>()->ShowJustUnlockedAchievement(entry);
    });
  }
};

}  // namespace

ModuleLibrary AchievementsModule() {
  return Library<AchievementsProjectInstaller, AchievementPlayerProfile, AchievementPopup>(
      "Zembla-Modules-Achievements");
}

}  // namespace lumora
