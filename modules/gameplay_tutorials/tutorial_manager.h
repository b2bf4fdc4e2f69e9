#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/levels.h"
#include "framework/module_frame/modules_settings.h"
#include "framework/popups/popup.h"

namespace lumora {

class World;

struct LevelTutorialData {
  std::string Title, Description;
  std::string ClipName, levelJson, actions;  // built-in resources, which are read only when the tutorial opens
  void Describe(Fields& fields);
};

struct LevelTutorialMatch {
  int LevelNumber = 0;
  LevelTutorialData TutorialData;
  void Describe(Fields& fields);
};

struct LevelTutorialMatches {
  std::vector<LevelTutorialMatch> Tutorials;
  void Describe(Fields& fields) { fields("Tutorials", Tutorials); }
};

class GamePlayTutorialsConfigInstaller final : public BaseScriptableObjectInstaller {
 public:
  LevelTutorialMatches Tutorials;
  void Describe(Fields& fields) override { fields("Tutorials", Tutorials); }
  void InstallBindings(Container& project) override;
};

// Opens a level's tutorial, each time that the level is loaded. Whatever is wrong with one, the level can be played.
class OndrelleGameplayTutorialManager final : public IGameplayTutorialsManager {
 public:
  void Inject(Injector& needs);
  void TryToShowTutorial(int levelNumber) override;

 private:
  void Show(const LevelTutorialData& tutorial) const;

  std::shared_ptr<World> world;
  std::shared_ptr<LevelTutorialMatches> matches;
  PopupOpener popups;
};

}  // namespace lumora
