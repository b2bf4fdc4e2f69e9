#include "modules/gameplay_tutorials/tutorial_manager.h"

#include <algorithm>

#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/video/video.h"
#include "modules/gameplay_tutorials/tutorial_popup.h"
#include "puzzle/level/document.h"
#include "sdk/core/settings/content_settings.h"

namespace lumora {

void LevelTutorialData::Describe(Fields& fields) {
  fields("Title", Title);
  fields("Description", Description);
  fields("ClipName", ClipName);
  fields("levelJson", levelJson);
  fields("actions", actions);
}

void LevelTutorialMatch::Describe(Fields& fields) {
  fields("LevelNumber", LevelNumber);
  fields("TutorialData", TutorialData);
}

void GamePlayTutorialsConfigInstaller::InstallBindings(Container& project) {
  project.Rebind<LevelTutorialMatches>().Value(Tutorials);
}

void OndrelleGameplayTutorialManager::Inject(Injector& needs) {
  needs(world);
  needs.Optional(matches);
  popups.Inject(needs);
}

void OndrelleGameplayTutorialManager::TryToShowTutorial(int levelNumber) {
  if (!matches) return;
  const auto match = std::ranges::find(matches->Tutorials, levelNumber, &LevelTutorialMatch::LevelNumber);
  if (match != matches->Tutorials.end()) log::Guarded([&] { Show(match->TutorialData); });
}

void OndrelleGameplayTutorialManager::Show(const LevelTutorialData& tutorial) const {
  Assets& assets = world->Use<Assets>();
  const auto clip = assets.Load<VideoClip>(tutorial.ClipName);
  const auto level = assets.Load<TextScriptableObject>(tutorial.levelJson);
  const auto actions = assets.Load<TextScriptableObject>(tutorial.actions);
  if (!clip || !level || !actions) return;
  popups.Open<OndrelleGameplayTutorialPopupView>({.Title = tutorial.Title,
                                                  .Description = tutorial.Description,
                                                  .Clip = clip,
                                                  .Field = puzzle::ReadLevel(Json::Parse(level->Text)),
                                                  .Actions = puzzle::ReadActions(Json::Parse(actions->Text))});
}

}  // namespace lumora
