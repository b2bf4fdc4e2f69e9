#pragma once
#include <memory>
#include <string>

#include "base/zembla_logger.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "framework/contracts/assets.h"
#include "framework/module_frame/main_installer.h"

namespace lumora {

// A screen made from a template when it is first opened. T is the view on the template's top.
template <std::derived_from<Component> T>
class TemplateScreen : public IBaseScreen {
 public:
  explicit TemplateScreen(std::string templateName) : templateName(std::move(templateName)) {}
  virtual void Inject(Injector& needs) {
    needs(container);
    needs(assetsManagerAsync);
  }

  std::string Id() override { return templateName; }
  void Open() override {
    if (cachedScreen) return Show();
    assetsManagerAsync->LoadAsync<Template>(
        templateName,
        [this](std::shared_ptr<Template> loaded) {
          if (!loaded) return ZemblaLogger::LogError("Can't load template: \"{0}\"", {templateName});
          World& world = loaded->Top().GetWorld();
          cachedScreen = Instantiate(*container, *loaded, MainInstaller::ObjectIn(world)).template Get<T>();
          if (cachedScreen) Show();
        },
        [](const std::exception& error) { ZemblaLogger::LogError(error); });
  }
  void Close() override {
    if (cachedScreen) cachedScreen->Owner().SetActive(false);
    OnClose();
  }

 protected:
  virtual void OnOpen() {}
  virtual void OnClose() {}
  Ref<T> cachedScreen;

 private:
  void Show() {
    cachedScreen->Owner().SetActive(true);
    OnOpen();
  }
  const std::string templateName;
  std::shared_ptr<Container> container;
  std::shared_ptr<IAssetsManagerAsync> assetsManagerAsync;
};

}  // namespace lumora
