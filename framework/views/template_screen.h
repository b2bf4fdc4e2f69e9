#pragma once
#include <memory>
#include <string>
#include <utility>

#include "base/zembla_logger.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "framework/contracts/assets.h"
#include "framework/module_frame/main_installer.h"

namespace lumora {

// A screen made from a template when it is first opened. T is the view on the template's top. With `useCache`
// it is only switched off when it closes; without, it is made anew each time.
template <std::derived_from<Component> T>
class TemplateScreen : public IBaseScreen {
 public:
  explicit TemplateScreen(std::string templateName, bool useCache = true)
      : templateName(std::move(templateName)), useCache(useCache) {}
  virtual void Inject(Injector& needs) {
    needs(container);
    needs(assetsManagerAsync);
  }

  std::string Id() override { return templateName; }
  void Open() override {
    isOpen = true;
    if (cachedScreen) return Show();
    assetsManagerAsync->LoadAsync<Template>(
        templateName,
        [this](std::shared_ptr<Template> loaded) {
          if (!isOpen) return;  // the player was faster
          if (!loaded) return ZemblaLogger::LogError("Can't load template: \"{0}\"", {templateName});
          Object* const parent = MainInstaller::ObjectIn(loaded->Top().GetWorld());
          if (!parent)
            return ZemblaLogger::LogError("Can't find parent \"{0}\" for template: \"{1}\"",
                                          {MainInstaller::ObjectName, templateName});
          if (!cachedScreen) cachedScreen = Instantiate(*container, *loaded, parent).template Get<T>();
          if (cachedScreen) Show();
        },
        [](const std::exception& error) { ZemblaLogger::LogError(error); });
  }
  void Close() override {
    isOpen = false;
    if (cachedScreen) cachedScreen->Owner().SetActive(false);
    OnClose();
    if (useCache) return;
    if (const Ref<T> screen = std::exchange(cachedScreen, nullptr)) screen->GetWorld().Destroy(screen->Owner());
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
  const bool useCache;
  bool isOpen = false;
  std::shared_ptr<Container> container;
  std::shared_ptr<IAssetsManagerAsync> assetsManagerAsync;
};

}  // namespace lumora
