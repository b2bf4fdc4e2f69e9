#pragma once
#include <memory>
#include <string>

#include "engine/objects/template.h"
#include "framework/contracts/assets.h"
#include "framework/contracts/inventory.h"
#include "framework/module_frame/bindings.h"

namespace lumora {

// A template of a module's bundle at one of the places that the HUD keeps free. Its components can ask for what the
// project's container has.
//
//   AddToHud(module, "PlayGroup/Lives", "HudLives");
class HudElement : public IHudElement {
 public:
  HudElement(std::string path, std::string templateName)
      : path(std::move(path)), templateName(std::move(templateName)) {}
  void Inject(Injector& needs) { needs(assets); }

  void Init() override {}
  std::string HierarchyPath() override { return path; }
  Object* GetInstance() override { return instance.Get(); }
  std::shared_ptr<Template> GetTemplate() override { return assets->Load<Template>(templateName); }
  void SetInstantiatedObject(Object& object) override { instance = object; }

 private:
  const std::string path, templateName;
  std::shared_ptr<IAssetsManagerSync> assets;
  Ref<Object> instance;
};

void AddToHud(Container& module, const std::string& path, const std::string& templateName);

}  // namespace lumora
