/*
 * Checks a tutorial by playing it: the constructor reads its fields, writes the demonstration as a
 * level document, then does the scripted actions one by one in a game, and fails at the JSON value
 * that is to blame.
 */
#include "tools/levels/tutorial_source.h"

#include "puzzle/level/action_script.h"
#include "puzzle/level/document.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/play/board_text.h"
#include "puzzle/play/game.h"

namespace lumora::puzzle {

TutorialSource::TutorialSource(const Json& source, const std::function<bool(const std::string&)>& hasClip)
    : level(source.At("level").Int()),
      title(source.At("title").Text()),
      description(source.At("description").Text()),
      clip(source.At("clip").Text()),
      actions(source.At("actions")) {
  if (!hasClip(clip)) source.At("clip").Fail("there is no clip \"" + clip + '"');
  const auto demo = ReadAnyLevel(source.At("demo"));
  if (!demo->UseCustomSeed) source.At("demo").Fail("a demonstration needs a \"seed\", or its taps would miss");
  // Written before the game plays on the same demo, so that nothing of the play can get into it.
  levelDocument = WriteLevel(*demo);

  const Actions script = ReadActions(actions);
  if (script.empty()) actions.Fail("a demonstration needs an action");
  Game game(demo, demo->CustomSeed);
  for (size_t i = 0; i < script.size(); ++i) {
    const std::string before = BoardText(game.Board(), false);
    game.Do(*script[i]);
    const bool isTap = dynamic_cast<ChipClickAction*>(script[i].get());
    // Only a tap has to change the board's text; actions of other kinds may leave it as it was.
    if (isTap && BoardText(game.Board(), false) == before)
      actions.Items()[i].Fail("this tap does nothing on\n" + before);
    if (game.IsOver()) actions.Items()[i].Fail("this action ends the demonstration's level");
  }
}

}  // namespace lumora::puzzle
