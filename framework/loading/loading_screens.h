#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/template.h"
#include "framework/contracts/services.h"
#include "framework/module_frame/modules_settings.h"

namespace lumora {

// The artwork that a loading screen may show.
struct LoadingScreenInformation {
  std::string Identifier;
  bool IsDefault = false;
  // Loaded with the list, while the game starts. Without it, the template IDENTIFIERScreen of the list's bundle is
  // loaded when the screen is first chosen.
  std::shared_ptr<Template> LoadingScreen;

  void Describe(Fields& fields) {
    fields("Identifier", Identifier);
    fields("IsDefault", IsDefault);
    fields("LoadingScreen", LoadingScreen);
  }
};
struct AvailableLoadingScreens {
  std::vector<LoadingScreenInformation> LoadingScreens;
};

// The configuration asset that lists them.
class PreloaderScreensConfigInstaller : public BaseScriptableObjectInstaller {
 public:
  std::vector<LoadingScreenInformation> Screens;
  void Describe(Fields& fields) override { fields("Screens", Screens); }
  void InstallBindings(Container& project) override {
    project.Bind<AvailableLoadingScreens>().Value(AvailableLoadingScreens{Screens});
  }
};

// Lets the server's flow "PreloadingScreenSelector" choose the screen. Without an answer it is the default one.
class PreloaderScreenSelector {
 public:
  using Arguments = OrderedMap<std::string, std::shared_ptr<BaseVariable>>;
  void Inject(Injector& needs);
  std::shared_ptr<Template> GetLoadingScreenTemplate(const std::string& reason, const Arguments* arguments) const;

 private:
  std::string ChooseByFlow(const std::string& reason, const Arguments* arguments) const;  // empty: no answer
  std::shared_ptr<Template> TemplateOf(LoadingScreenInformation& screen) const;

  std::shared_ptr<Container> project;
  std::string bundle;
  std::shared_ptr<AvailableLoadingScreens> available = std::make_shared<AvailableLoadingScreens>();
};

}  // namespace lumora
