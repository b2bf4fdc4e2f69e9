#include "game/game.h"
#include "tests/players/sight.h"
#include "tests/runs/game_run.h"
#include "tests/words/words.h"

namespace lumora {

std::span<const Word> LevelWords() {
  using enum Player::Skill;
  using Run = GameRun&;
  using With = const Blanks&;
  static constexpr Word All[] = {
      // --- what is seen
      {"see TEXT", "it can be read, alone or within a longer text; numbers count only as a whole",
       [](Run run, With with) { run.GetPlayer().See(with.Text()); }},
      {"see no TEXT", "it can be read nowhere",  //
       [](Run run, With with) { run.GetPlayer().SeeNoMore(with.Text()); }},
      {"no button NAME", "a finger finds none of this text or name",
       [](Run run, With with) {
         Player& player = run.GetPlayer();
         player.Until([&] { return player.CanTap(with.Text()) ? with.Text() + " can be tapped" : ""; });
       }},
      {"scene NAME",
       "this scene shows, with no popup, fader or loading screen over it; its music, counters and language are right",
       [](Run run, With with) {
         run.GetPlayer().SeeScene(with.Text());
         run.GetPlayer().SeeNothingStale();
       }},
      {"the picture fills the screen", "whatever its shape: at no edge a camera's bare background shows",
       [](Run run, With) {
         run.GetPlayer().Until([&] {
           return Sight::Now(run.GetGame().world).ReachesEdges() ? "" : "the picture ends before the screen does";
         });
       }},
      {"hear NAME", "this track of the music, or of the background's sounds, and no other of its kind",
       [](Run run, With with) { run.GetPlayer().Hear(with.Text()); }},
      {"popup ID", "this popup is in front and shows, with no text half hidden",
       [](Run run, With with) { run.GetPlayer().SeePopup(with.Text()); }},
      {"no popup", "no popup, fader or loading screen shows", [](Run run, With) { run.GetPlayer().SeeNoPopup(); }},
      {"loading screen NAME", "this one shows",
       [](Run run, With with) { run.GetPlayer().SeeLoadingScreen(with.Text()); }},
      {"switched on NAME", "this switch shows so",
       [](Run run, With with) { run.GetPlayer().SeeSwitch(with.Text(), true); }},
      {"switched off NAME", "likewise", [](Run run, With with) { run.GetPlayer().SeeSwitch(with.Text(), false); }},
      {"see a picture of WIDTH by HEIGHT", "pixels, such as a downloaded one",
       [](Run run, With with) { run.GetPlayer().SeePicture(with.Number(0), with.Number(1)); }},
      {"moves COUNT", "the counter of the board shows so many",
       [](Run run, With with) { run.GetPlayer().SeeMovesLeft(with.Number()); }},
      {"watch COUNT passes", "of the tutorial's little board",
       [](Run run, With with) { run.GetPlayer().WatchTutorial(with.Number()); }},
      {"see the whole board", "each of its cells, undimmed and with nothing in front",
       [](Run run, With) { run.GetPlayer().SeeWholeBoard(); }},
      {"a board of plain colours", "nothing lies on it that needs a demonstration",
       [](Run run, With) { run.GetPlayer().SeeOnBoard("\n  ' generator\n"); }},
      {"a board with TEXT", "a special piece or cell, by the name that ./puzzle.sh shows",
       [](Run run, With with) { run.GetPlayer().SeeOnBoard(' ' + with.Text()); }},
      {"remember the board", "once it is at rest; also for later runs", [](Run run, With) { run.RememberBoard(); }},
      {"see the same board", "as was remembered", [](Run run, With) { run.SeeRememberedBoard(); }},

      // --- what the player does
      {"tap TEXT", "the button with this text or name, once it shows, holds still and nothing lies in the way",
       [](Run run, With with) { run.GetPlayer().Tap(with.Text()); }},
      {"type TEXT", "into the field that waits for it, in the place of what is selected there",
       [](Run run, With with) { run.GetPlayer().Type(with.Text()); }},
      {"cannot tap TEXT", "no such button shows, or something lies in the way",
       [](Run run, With with) { run.GetPlayer().CannotTap(with.Text()); }},
      {"tap anywhere", "on a screen that waits for it", [](Run run, With) { run.GetPlayer().TapBeside(); }},
      {"tap cell COLUMN ROW", "of the board at rest, from 0 0 in its lower left corner",
       [](Run run, With with) { run.GetPlayer().TapCell(with.Number(0), with.Number(1)); }},
      {"press NAME", "a booster's button, once the board is at rest",
       [](Run run, With with) { run.GetPlayer().PressBooster(with.Text()); }},
      {"cannot press NAME", "with the board at rest, it is missing or used up",
       [](Run run, With with) { run.GetPlayer().MissBooster(with.Text()); }},
      {"play", "closes a tutorial and the offer of boosters, and makes good moves until another popup opens",
       [](Run run, With) { run.GetPlayer().Play(Attentive); }},
      {"play COUNT", "or at most so many", [](Run run, With with) { run.GetPlayer().Play(Attentive, with.Number()); }},
      {"play badly", "makes poor moves, and has none left just before the level would be won",
       [](Run run, With) { run.GetPlayer().Play(Hopeless); }},
      {"play badly COUNT", "makes at most so many poor moves",
       [](Run run, With with) { run.GetPlayer().Play(Hopeless, with.Number()); }},
      {"take the highest number", "of the simple game's field",
       [](Run run, With) { run.GetPlayer().TapHighestNumber(); }},
      {"step through", "taps Step until the move under the debugger is over",
       [](Run run, With) { run.GetPlayer().StepThroughMove(); }},
      {"wait SECONDS", "does nothing", [](Run run, With with) { run.GetPlayer().Wait(with.Number()); }},
      {"wait COUNT tenths", "of a second", [](Run run, With with) { run.GetPlayer().Wait(with.Number() / 10.0); }},
  };
  return All;
}

}  // namespace lumora
