#include "ui/hud/hud_element.h"

#include "base/log.h"
#include "base/text.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "framework/contracts/services.h"

namespace lumora {

std::shared_ptr<Template> HudElement::GetTemplate() {
  auto pattern = assets->Load<Template>(templateName);
  if (!pattern)
    log::Error("the HUD finds no template \"" + templateName + "\" in the bundle of the module that adds it");
  return pattern;
}

void AddToHud(Container& module, const std::string& path, const std::string& templateName) {
  module.Bind<HudElement>(templateName)
      .By([=](const Request& request) {
        const auto element = std::make_shared<HudElement>(path, templateName);
        request.from.Inject(*element);
        return element;
      })
      .Single();
  ProjectOf(module).Bind<IHudElement>().From<HudElement>(module, templateName).Single();
  // Until the HUD asks for it, other threads have unpacked its pictures.
  Handle<OnQVSDKInitCompletedSignal>(module, [=](Container& module, const auto&) {
    module.Get<IAssetsManagerAsync>()->LoadAsync<Template>(templateName, {}, {});
  });
}

// A game with panels beside the HUD names a template that makes room for them.
std::string HudCanvasOf(Container& module) {
  const auto chosen = module.Find<std::string>("hud_canvas");
  return chosen ? *chosen : "HudCanvas";
}

void CheckHudElements(Container& project) {
  const auto hud = project.Get<World>()->Use<Assets>().Load<Template>(HudCanvasOf(project));
  for (const auto& element : project.All<IHudElement>()) {
    const auto pattern = element->GetTemplate();
    const Object *place = &hud->Top(), *next = place;
    for (const std::string& step : Split(element->HierarchyPath(), '/'))
      if (next && (next = place->FindChild(step))) place = next;
    if (next || !pattern) continue;
    std::vector<std::string> names;
    for (size_t i = 0; i < place->ChildCount(); ++i) names.push_back(place->Child(i).name);
    log::Error("the HUD has no \"" + element->HierarchyPath() + "\" to hold \"" + pattern->name + "\"; \"" +
               place->name + "\" has " + Join(names, ", "));
  }
}

}  // namespace lumora
