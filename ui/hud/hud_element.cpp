#include "ui/hud/hud_element.h"

#include "framework/contracts/services.h"

namespace lumora {

void AddToHud(Container& module, const std::string& path, const std::string& templateName) {
  module.Bind<HudElement>(path)
      .By([=](const Request& request) {
        const auto element = std::make_shared<HudElement>(path, templateName);
        request.from.Inject(*element);
        return element;
      })
      .Single();
  ProjectOf(module).Bind<IHudElement>().From<HudElement>(module, path).Single();
  // Until the HUD asks for it, other threads have unpacked its pictures.
  Handle<OnQVSDKInitCompletedSignal>(module, [=](Container& module, const auto&) {
    module.Get<IAssetsManagerAsync>()->LoadAsync<Template>(templateName, {}, {});
  });
}

}  // namespace lumora
