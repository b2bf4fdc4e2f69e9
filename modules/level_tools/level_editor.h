#pragma once
#include <memory>

#include "engine/objects/object.h"

namespace lumora {

class DebuggerPanel;
class LevelTools;
class Match3Controller;
class Match3Player;

// Plays the level of a file for its author, and prints the actions whenever an attempt ends.
class LevelEditor final : public Component {
 public:
  void EditLevel();     // ends the program
  void RestartLevel();  // as the file is by now

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;
  void Quit() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void OnBoardLoaded(Match3Controller& board);

  Ref<Object> buttons;  // a strip that takes its room from the game's screen, as the panel does
  Ref<DebuggerPanel> panel;
  std::shared_ptr<LevelTools> tools;
  std::shared_ptr<Match3Player> player;
};

}  // namespace lumora
