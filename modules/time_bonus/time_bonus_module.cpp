#include "base/text.h"
#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/config/checked_repository.h"
#include "framework/config/config_check.h"
#include "framework/module_frame/bindings.h"
#include "modules/time_bonus/time_bonus_view_manager.h"

namespace lumora {
namespace {

constexpr std::string_view TimeBonusSubcontainer = "TimeBonusSubcontainer";

void CheckBonuses(Container&) {
  CheckEach(QVConfig::GetNode("time_bonus_config_module_config").value(), [](const QVConfigGroup& bonus) {
    ExpectAtLeast(1, bonus, "max_claims");
    for (const char* const rule : {"cooldown.time", "cooldown.next_bonus_period"})
      if (bonus.GetDouble(rule) < 0) Refuse(bonus, rule, "it must be 0 or more");
    if (bonus.GetDouble("cooldown.time") + bonus.GetDouble("cooldown.next_bonus_period") == 0)
      Refuse(bonus, "cooldown.time", "without a time between two gifts, nobody is given any");
    ExpectNameOf<TimeBonusType>(bonus, "bonus_type");
    for (const std::string& pool : Split(bonus.GetString("reward_id"), ','))
      if (!QVConfig::TryGetNode("rewards.pools." + pool))
        Refuse(bonus, "reward_id", "there is no pool of rewards \"" + pool + '"');
    const QVConfigGroup conditions = bonus.GetNode("reset_conditions");
    for (const auto& condition : conditions.Variables())
      ExpectNameOf<TimeBonusResetCondition>(conditions, condition->Name);
    const TimeBonusConfigEntity gifts = *TimeBonusConfigEntityMapper().Map(bonus);
    const int round = gifts.RoundLength(), pools = gifts.RewardsIds.size();
    if (round < pools && gifts.MaxClaims < round)
      Refuse(bonus, "max_claims", "it must be " + std::to_string(round) + " or more, or the gifts may stop for good");
  });
}

struct TimeBonusProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    project.Bind<Container>(TimeBonusSubcontainer).Instance(module.Unowned());
    module.Bind<IMapper<QVConfigGroup, TimeBonusConfigEntity>>().To<TimeBonusConfigEntityMapper>();
    BindGroups<TimeBonusConfigEntity>(module, "time_bonus_config_module_config");
    module.Bind<TimeBonusNotificationsManager>().ToSelf().Single();
    module.Bind<TimeBonusManager>().ToSelf().Single();
    Handle(module, &TimeBonusManager::Initialize);
    CheckConfig(module, CheckBonuses);
  }
};

// --- views

struct AddTimeBonusBuiltInObjectsToPoolCommand : AddBuiltInObjectsToPoolCommand {
  std::string Description() const override { return "Adding TimeBonus Objects To Pool"; }
  std::vector<ObjectInBundle> Objects() const override {
    constexpr const char* bundle = "time_bonus_module";
    return {{"TimeBonusPopupActiveIcon", bundle},
            {"TimeBonusPopupLockedIcon", bundle},
            {"TimeBonusPopupPassedIcon", bundle}};
  }
};

struct TimeBonusViewProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallBindings(Container& project) override {
    Container& module = *project.Get<Container>(TimeBonusSubcontainer)->Child();
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "time_bonus_module");
    InstallConfig<class TimeBonusInstallScriptableObjectCommand>(module, "timebonuspopupsconfig");
    Provide<TimeBonusViewManager, ITimeBonusViewManager>(module);
    AddCommand<AddTimeBonusBuiltInObjectsToPoolCommand>(module);
    Handle(module, &TimeBonusViewManager::CheckNewTimeBonuses);
    Handle(module, &TimeBonusViewManager::OnMissionStarted);
  }
};

class ExtraBonusesViewManager : public IExtraBonusesManager {
 public:
  void Inject(Injector& needs) { popups.Inject(needs); }
  void OnExtraBonus(const RewardResults& rewards) override {
    popups.Open<ExtraBonusClaimPopupView>({rewards}, {.OpenBehaviour = OpenBehaviour::Queue});
  }

 private:
  PopupOpener popups;
};

struct ExtraBonusesProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallBindings(Container& project) override {
    Container& module = *project.Get<Container>(TimeBonusSubcontainer)->Child();
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "time_bonus_extra_bonuses_module");
    InstallConfig<class ExtraTimeBonusInstallScriptableObjectCommand>(module, "ExtraTimeBonusPopupsConfigInstaller");
    Provide<ExtraBonusesViewManager, IExtraBonusesManager>(module);
    Handle<OnTimeBonusCollectedSignal>(module, [](Container& module, const auto& signal) {
      module.Get<ExtraBonusesViewManager>()->OnExtraBonus(signal.Rewards);
    });
  }
};

}  // namespace

// A reward that comes again and again, such as a daily gift; its popup, its icon beside the map, and the popup that
// shows what it has paid.
ModuleLibrary TimeBonusModule() {
  return Library<TimeBonusProjectInstaller, TimeBonusPlayerProfile, TimeBonusViewProjectInstaller,
                 TimeBonusAvailablePopupView, TimeBonusPopupIconView, TimeBonusIconView, ExtraBonusesProjectInstaller,
                 ExtraBonusClaimPopupView>("Zembla-Modules-TimeBonus");
}

}  // namespace lumora
