#include "base/log.h"
#include "engine/assets/texts.h"
#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "framework/contracts/views.h"
#include "framework/module_frame/bindings.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

// Passes on what the world's Texts say. What is published brings its translations along, as files of the configuration:
// "languages.German".
class LocalizationManager : public ILocalizationManager {
 public:
  void Inject(Injector& needs) {
    needs(world);
    needs(signalBus);
    texts = &world->Use<Texts>();
    changes = texts->changed.On([this] {
      OnLanguageChanged.Fire();
      signalBus->Fire(LanguageChangedSignal{{CurrentLanguage()}});
    });
    sdkStarts = QVApi::OnInit().On([this] { AddPublished(); });
    configChanges = QVConfig::OnConfigApplied().On([this](uint32_t) { AddPublished(); });
  }
  std::string CurrentLanguage() override { return texts->Language(); }
  void SetCurrentLanguage(const std::string& language) override { texts->SetLanguage(language); }
  std::vector<std::string> GetAllLanguages() override { return texts->Languages(); }
  std::string GetTranslation(const std::string& term) override { return texts->Translate(term); }
  std::string ApplyLocalizationParams(const std::string& translation, bool allowLocalizedParameters) override {
    return texts->Fill(translation, allowLocalizedParameters);
  }

 private:
  void AddPublished() {
    for (const std::string& language : texts->Languages()) {
      log::Guarded([&] {
        const std::optional<Json> published = QVConfig::TryGetBinaryAsJsonSync("languages." + language);
        if (!published) return;
        TextTable table;
        table.language = language;
        for (const auto& [term, text] : published->Members()) table.texts[term] = text.Text();
        texts->Add(table);
      });
    }
  }

  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
  Texts* texts = nullptr;
  Subscription changes, sdkStarts, configChanges;
};

struct LocalizationProjectInstaller : BaseProjectInstaller {
  void InstallBindings(Container& project) override {
    project.Rebind<ILocalizationManager>().To<LocalizationManager>().Eager();
  }
};

}  // namespace

ModuleLibrary LocalizationModule() { return Library<LocalizationProjectInstaller>("Zembla-Modules-Localization"); }

}  // namespace lumora
