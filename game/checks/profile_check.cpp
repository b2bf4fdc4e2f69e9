/*
 * Starts a profile as a checked game and compares the popups that its modules register with the
 * installed lists and templates. ProfileCheck returns nothing: it writes to the log, and
 * CheckProfile answers with the errors collected there. An exception, from the start or from the
 * checks, ends them and is added as the last line.
 */
#include "game/checks/profile_check.h"

#include <algorithm>

#include "base/log.h"
#include "base/log_recorder.h"
#include "engine/assets/assets.h"
#include "framework/contracts/popups.h"
#include "framework/module_frame/bindings.h"
#include "game/checks/checked_game.h"
#include "ui/hud/hud_element.h"
#include "ui/popups/popups_config.h"

namespace lumora {
namespace {

// Tells mistakes to the log, where those of the modules themselves stand too.
class ProfileCheck {
 public:
  explicit ProfileCheck(CheckedGame& game) : assets(game.game.world.Use<Assets>()), project(game.Project()) {}

  void Run() {
    // All popups are gathered before the first is checked, since CheckPopup looks through the
    // whole list for classes that share an id. Libraries that the settings ignore add none.
    for (const ModuleLibrary& library : *project.Get<ModuleLibraries>())
      if (!project.Get<ModulesSettings>()->Ignores(library.FullName()))
        popups.insert(popups.end(), library.popups.begin(), library.popups.end());
    for (const PopupClass& popup : popups) CheckPopup(popup);
    CheckHudElements(project);
  }

 private:
  void CheckPopup(const PopupClass& popup) const {
    const std::string what = "the popup \"" + popup.id + "\" of " + std::string(popup.view->shortName);
    const PopupConfigEntity* const config = FindConfig(popup.id);
    if (!config)
      return log::Error(what +
                        " stands in no list of popups that is installed: it needs an entry with this \"popupId\", "
                        "in a list that its module names in InstallConfig");
    const auto pattern = FindTemplate(*config);
    if (!pattern) return log::Error(what + " has no template \"" + config->TemplatePath + "\" in any module's bundle");
    const BasePopup* const view = pattern->Top().Get<BasePopup>();
    // A template serves an id when its component has a class that some module registers for that
    // id, not just this one: if two modules register "Shop" and the template carries the class of
    // the second, neither is reported.
    const auto serves = [&](const PopupClass& any) {
      return any.id == popup.id && any.view->type == view->Class().type;
    };
    if (!view || std::ranges::none_of(popups, serves))
      log::Error(what + " is listed with the template \"" + pattern->name + "\", whose top has no such component");
  }

  const PopupConfigEntity* FindConfig(const std::string& popupId) const {
    for (const auto& list : project.All<PopupsConfigEntity>())
      if (const PopupConfigEntity* config = list->GetConfig(popupId)) return config;
    return nullptr;
  }

  // A template that the entry holds itself wins; then come the bundles in use, in their order, and
  // at last a load without naming a bundle.
  std::shared_ptr<Template> FindTemplate(const PopupConfigEntity& config) const {
    if (config.TemplateToInstantiate) return config.TemplateToInstantiate;
    for (const auto& used : project.All<BundleInUse>())
      if (const auto bundle = assets.FindBundle(used->name))
        if (auto pattern = bundle->Load<Template>(config.TemplatePath)) return pattern;
    return assets.Load<Template>(config.TemplatePath);
  }

  Assets& assets;
  Container& project;
  std::vector<PopupClass> popups;  // of all its modules; where several share an id, the list chooses one
};

}  // namespace

std::vector<std::string> CheckProfile(const std::string& profile, ModuleLibraries modules) {
  const log::Recorder silence;
  // Has to exist before the game is made, so that errors logged while it starts are collected too.
  log::Errors mistakes;
  try {
    CheckedGame game({.profile = profile, .modules = std::move(modules)});
    ProfileCheck(game).Run();
  } catch (const std::exception& error) {
    mistakes.push_back(error.what());
  }
  return {mistakes.begin(), mistakes.end()};
}

}  // namespace lumora
