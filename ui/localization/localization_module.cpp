#include "engine/assets/texts.h"
#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "framework/contracts/views.h"
#include "framework/module_frame/bindings.h"

namespace lumora {
namespace {

// Passes on what the world's Texts say.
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
  }
  std::string CurrentLanguage() override { return texts->Language(); }
  void SetCurrentLanguage(const std::string& language) override { texts->SetLanguage(language); }
  std::vector<std::string> GetAllLanguages() override { return texts->Languages(); }
  std::string GetTranslation(const std::string& term) override { return texts->Translate(term); }
  std::string ApplyLocalizationParams(const std::string& translation, bool allowLocalizedParameters) override {
    return texts->Fill(translation, allowLocalizedParameters);
  }

 private:
  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
  Texts* texts = nullptr;
  Subscription changes;
};

struct LocalizationProjectInstaller : BaseProjectInstaller {
  void InstallBindings(Container& project) override {
    project.Rebind<ILocalizationManager>().To<LocalizationManager>().Eager();
  }
};

}  // namespace

ModuleLibrary LocalizationModule() { return Library<LocalizationProjectInstaller>("Zembla-Modules-Localization"); }

}  // namespace lumora
