#pragma once
#include <memory>
#include <string>

#include "engine/objects/template.h"
#include "framework/contracts/assets.h"
#include "framework/contracts/inventory.h"
#include "framework/module_frame/bindings.h"

namespace lumora {

// A template of a module's bundle below one of the HUD's objects, such as a group, with which it then comes and goes.
// Its own "rect" says where it stands there. Its components can ask for what the project's container has.
//
//   AddToHud(module, "PlayGroup", "HudLives");
class HudElement : public IHudElement {
 public:
  HudElement(std::string path, std::string templateName)
      : path(std::move(path)), templateName(std::move(templateName)) {}
  void Inject(Injector& needs) { needs(assets); }

  void Init() override {}
  std::string HierarchyPath() override { return path; }
  Object* GetInstance() override { return instance.Get(); }
  std::shared_ptr<Template> GetTemplate() override;
  void SetInstantiatedObject(Object& object) override { instance = object; }

 private:
  const std::string path, templateName;
  std::shared_ptr<IAssetsManagerSync> assets;
  Ref<Object> instance;
};

void AddToHud(Container& module, const std::string& path, const std::string& templateName);

std::string HudCanvasOf(Container& module);  // the template of the HUD itself
void CheckHudElements(Container& project);   // tells the log of each that would not show

}  // namespace lumora
