/*
 * Wires the narratives feature into its module container and holds the parts that stay private to
 * it. The installer binds the mapper, the icon list, the two managers, the config check and the
 * startup command. At startup the command initializes the narratives manager. Later, Open has that
 * manager open the first narratives if need be and then queues a popup with those of the chapter
 * that have started.
 */
#include "engine/draw/texture.h"
#include "framework/config/checked_repository.h"
#include "framework/config/config_check.h"
#include "framework/config/default_scriptable_object_repository.h"
#include "framework/module_frame/bindings.h"
#include "framework/utilities/variables.h"
#include "story/ui/narratives/narratives_manager.h"
#include "story/ui/narratives/narratives_popup.h"

namespace lumora {

// The names carry no values of their own, so their order has to follow that of the enumerators.
template <>
inline constexpr std::string_view EnumNames<NarrativeAlign>[] = {"IconText", "TextIcon", "Text", "Icon"};

namespace {

struct IconsConfigRepositoryScriptableObject : ScriptableObjectDataForRepository<IconConfigEntity> {};

// Turns one config group into an entity; IconText is the fallback handed to ToEnum for the align.
struct NarrativeConfigEntityMapper : IMapper<QVConfigGroup, NarrativeConfigEntity> {
  std::shared_ptr<NarrativeConfigEntity> Map(const QVConfigGroup& group) override {
    // The braces fill the entity by position, so these values must stay in the order in which its
    // fields are declared.
    return std::make_shared<NarrativeConfigEntity>(
        NarrativeConfigEntity{group.GetString("item_id"), group.GetString("icon_id"), group.GetString("description"),
                              ToEnum(group.GetString("align"), NarrativeAlign::IconText)});
  }
};

// Looks up the icon of each row whatever its align, so a narrative that shows just its text must
// name a known icon too.
void CheckNarratives(Container& module) {
  const auto icons = module.Get<IRepository<IconConfigEntity>>();
  CheckEach(QVConfig::GetNode("narratives_module_config").value(), [&](const QVConfigGroup& narrative) {
    ExpectText(narrative, "description");
    ExpectNameOf<NarrativeAlign>(narrative, "align");
    const std::string icon = narrative.GetString("icon_id");
    if (!icons->Get([&](const IconConfigEntity& known) { return known.iconId == icon; }))
      Refuse(narrative, "icon_id", "there is no icon \"" + icon + '"');
  });
}

// Shows those of the first chapter.
class NarrativesViewManager : public INarrativesViewManager {
 public:
  void Inject(Injector& needs) {
    // The opener is a plain member with needs of its own, so they have to be passed on from here.
    popups.Inject(needs);
    needs(narratives);
  }
  void Open() override {
    constexpr const char* chapter = "Chapter1";
    // narrative_1 stands for both: if it is missing or has not started, both are opened; if it has
    // started, neither is.
    if (const Narrative first = narratives->GetNarrativeEntityById("narrative_1"); !first || !first->Started)
      for (const char* id : {"narrative_1", "narrative_2"}) narratives->OpenNarrative(id, chapter);
    // The list is read after the loop, so that narratives opened just now can be in it.
    popups.Open<NarrativesPopupView>(narratives->GetStartedNarrativeEntitiesForChapter(chapter),
                                     {.OpenBehaviour = OpenBehaviour::Queue});
  }

 private:
  PopupOpener popups;
  std::shared_ptr<INarrativesManager> narratives;
};

class InitializeNarrativesManagerCommand : public SimpleCommand {
 public:
  void Inject(Injector& needs) { needs(narratives); }
  int Order() const override { return 100; }
  std::string Description() const override { return "Initialize asset manager"; }
  // A second run leaves the manager as it is and logs an error.
  void Run() override {
    narratives->IsInitialized() ? ZemblaLogger::LogError("Narratives manager was already initialized")
                                : narratives->Initialize();
  }

 private:
  std::shared_ptr<INarrativesManager> narratives;
};

struct NarrativesProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 2;
  void InstallModuleBindings(Container& module, Container&) override {
    using Icons = DefaultScriptableObjectRepository<IconConfigEntity, IconsConfigRepositoryScriptableObject>;
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "narratives_module");
    InstallConfig<class NarrativesInstallPopupsScriptableObjectCommand>(module, "PopupsConfigInstaller");
    module.Bind<IMapper<QVConfigGroup, NarrativeConfigEntity>>().To<NarrativeConfigEntityMapper>();
    BindGroups<NarrativeConfigEntity>(module, "narratives_module_config");
    CheckConfig(module, CheckNarratives);
    module.Bind<IRepository<IconConfigEntity>>().By([](const Request& request) {
      // The repository is made by hand because it takes the name of its data, so its own needs
      // have to be injected here before it is handed out.
      const auto icons = std::make_shared<Icons>("IconsConfigRepositoryData");
      request.from.Inject(*icons);
      return icons;
    });
    Provide<NarrativesManager, INarrativesManager>(module);
    Provide<NarrativesViewManager, INarrativesViewManager>(module);
    AddCommand<InitializeNarrativesManagerCommand>(module);
  }
};

}  // namespace

ModuleLibrary NarrativesModule() {
  return Library<NarrativesProjectInstaller, NarrativesPlayerProfile, IconsConfigRepositoryScriptableObject,
                 NarrativesPopupView, NarrativeContainerView, NarrativeView>("Zembla-Modules-Narratives");
}

}  // namespace lumora
