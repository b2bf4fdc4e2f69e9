// The words of journeys. A new one is one more entry here, and mostly a function of the Player; `journey` alone prints
// the list. Each waits for up to 20 seconds of the game's time until what it says can be seen or done.
#include "tests/words.h"

#include "game/game.h"
#include "tests/game_run.h"

namespace lumora {

std::span<const Word> Words() {
  using enum Player::Skill;
  using Run = GameRun&;
  using With = const Blanks&;
  static constexpr Word All[] = {
      // --- what is seen
      {"see TEXT", "it can be read, alone or within a longer text; numbers count only as a whole",
       [](Run run, With with) { run.GetPlayer().See(with.Text()); }},
      {"see no TEXT", "it can be read nowhere",  //
       [](Run run, With with) { run.GetPlayer().SeeNoMore(with.Text()); }},
      {"scene NAME", "this scene shows, with no popup, fader or loading screen over it",
       [](Run run, With with) { run.GetPlayer().SeeScene(with.Text()); }},
      {"popup ID", "this popup is in front and shows",
       [](Run run, With with) { run.GetPlayer().SeePopup(with.Text()); }},
      {"no popup", "no popup, fader or loading screen shows", [](Run run, With) { run.GetPlayer().SeeNoPopup(); }},
      {"loading screen NAME", "this one shows",
       [](Run run, With with) { run.GetPlayer().SeeLoadingScreen(with.Text()); }},
      {"see a picture of WIDTH by HEIGHT", "pixels, such as a downloaded one",
       [](Run run, With with) { run.GetPlayer().SeePicture(with.Number(0), with.Number(1)); }},
      {"moves COUNT", "the counter of the board shows so many",
       [](Run run, With with) { run.GetPlayer().SeeMovesLeft(with.Number()); }},
      {"watch COUNT passes", "of the tutorial's little board",
       [](Run run, With with) { run.GetPlayer().WatchTutorial(with.Number()); }},
      {"remember the board", "once it is at rest; also for later runs", [](Run run, With) { run.RememberBoard(); }},
      {"see the same board", "as was remembered", [](Run run, With) { run.SeeRememberedBoard(); }},

      // --- what the player does
      {"tap TEXT", "the button with this text or name, once it shows, holds still and nothing lies in the way",
       [](Run run, With with) { run.GetPlayer().Tap(with.Text()); }},
      {"tap cell COLUMN ROW", "of the board at rest, from 0 0 in its lower left corner",
       [](Run run, With with) { run.GetPlayer().TapCell(with.Number(0), with.Number(1)); }},
      {"press NAME", "a booster's button, once the board is at rest",
       [](Run run, With with) { run.GetPlayer().PressBooster(with.Text()); }},
      {"cannot press NAME", "with the board at rest, it is missing or used up",
       [](Run run, With with) { run.GetPlayer().MissBooster(with.Text()); }},
      {"play", "closes a tutorial, and makes good moves until another popup opens",
       [](Run run, With) { run.GetPlayer().Play(Greedy); }},
      {"play COUNT", "or at most so many", [](Run run, With with) { run.GetPlayer().Play(Greedy, with.Number()); }},
      {"play badly", "makes poor moves until a popup opens", [](Run run, With) { run.GetPlayer().Play(Hopeless); }},
      {"play badly COUNT", "or at most so many",
       [](Run run, With with) { run.GetPlayer().Play(Hopeless, with.Number()); }},
      {"take the highest number", "of the simple game's field",
       [](Run run, With) { run.GetPlayer().TapHighestNumber(); }},
      {"step through", "taps Step until the move under the debugger is over",
       [](Run run, With) { run.GetPlayer().StepThroughMove(); }},
      {"wait SECONDS", "does nothing", [](Run run, With with) { run.GetPlayer().Wait(with.Number()); }},

      // --- the story's map
      {"stars COUNT", "their counter shows so many", [](Run run, With with) { run.OnMap().SeeStars(with.Number()); }},
      {"bubble of WORD", "this mission is offered; like all on the map, it is dragged into sight",
       [](Run run, With with) { run.OnMap().SeeBubble(with.Text()); }},
      {"no bubble of WORD", "once the HUD shows", [](Run run, With with) { run.OnMap().SeeNoBubble(with.Text()); }},
      {"the object WORD looks NAME", "", [](Run run, With with) { run.OnMap().SeeLook(with.Text(0), with.Text(1)); }},
      {"tap the bubble of WORD", "", [](Run run, With with) { run.OnMap().TapBubble(with.Text()); }},
      {"tap the object WORD", "", [](Run run, With with) { run.OnMap().PressObject(with.Text(), 0.05); }},
      {"hold the object WORD", "for a long press",
       [](Run run, With with) { run.OnMap().PressObject(with.Text(), 2.5); }},
      {"drag left", "the map, by most of the screen",
       [](Run run, With) {
         run.OnMap().Drag({-0.6f, 0});
       }},
      {"drag right", "likewise",
       [](Run run, With) {
         run.OnMap().Drag({0.6f, 0});
       }},
      {"zoom in", "with two fingers", [](Run run, With) { run.OnMap().Pinch(2); }},
      {"zoom out", "likewise", [](Run run, With) { run.OnMap().Pinch(0.4f); }},
      {"listen", "taps through dialogs, until a choice is offered or the HUD is back",
       [](Run run, With) { run.OnMap().Listen(); }},
      {"listen until TEXT", "can be read",
       [](Run run, With with) { run.OnMap().Listen(with.Text()), run.GetPlayer().See(with.Text()); }},
      {"pick NUMBER", "of a choice, from 1, and confirms it",
       [](Run run, With with) { run.OnMap().Pick(with.Number()); }},
      {"play the mission WORD", "from its bubble to its end; takes second looks, and tries answers from the left",
       [](Run run, With with) { run.OnMap().PlayMission(with.Text()); }},
      {"win a level", "from the map and back, in as many tries as it takes",
       [](Run run, With) { run.OnMap().WinLevel(); }},
      {"film the story", "its lines, choices and every second between them, in this run",
       [](Run run, With) { run.FilmTheStory(); }},
      {"give COUNT stars", "without their being won", [](Run run, With with) { run.GiveStars(with.Number()); }},

      // --- live content: a copy of content/live
      {"in FILE write TEXT", "the source says this from now on",
       [](Run run, With with) { run.Desk().Write(with.Text(0), with.Text(1)); }},
      {"in FILE put the player into NAME", "this variant of an experiment",
       [](Run run, With with) { run.Desk().PutInto(with.Text(0), with.Text(1), run.PlayerId()); }},
      {"withdraw FILE", "the source is gone", [](Run run, With with) { run.Desk().Withdraw(with.Text()); }},
      {"restore FILE", "it is back as it was at first", [](Run run, With with) { run.Desk().Restore(with.Text()); }},
      {"publish", "the server offers what the sources say now; the game asks at its start and once a minute",
       [](Run run, With) { run.Desk().Publish(run.Now()); }},
      {"falsify WORD into TEXT", "in the configuration that the server offers, against its manifest",
       [](Run run, With with) { run.Desk().FalsifyConfig(with.Text(0), with.Text(1)); }},

      // --- the program
      {"profile NAME", "starts with these modules from now on; stands at the top, or behind quit or kill",
       [](Run run, With with) { run.Choose("--profile " + with.Text()); }, Word::Setting},
      {"screen WIDTH by HEIGHT", "pixels; stands where profile may",
       [](Run run, With with) { run.SetScreen(with.Number(0), with.Number(1)); }, Word::Setting},
      {"start with TEXT", "these options of the command line, for this run; stands where profile may",
       [](Run run, With with) { run.Choose(with.Text()); }},
      {"levels up to COUNT are won", "without being played; the map knows from the next start on",
       [](Run run, With with) { run.WinLevelsUpTo(with.Number()); }},
      {"see the end", "the program has asked to end", [](Run run, With) { run.GetPlayer().SeeTheEnd(); }},
      {"switch away", "to another program: the game loses the focus",
       [](Run run, With) { run.GetGame().world.SetFocus(false); }},
      {"switch back", "it has the focus again", [](Run run, With) { run.GetGame().world.SetFocus(true); }},
      {"quit", "ends it in order, as the end of the script does; the next line starts it again, an hour later",
       [](Run run, With) { run.Quit(); }, Word::End},
      {"kill", "likewise, but at once", [](Run run, With) { run.Kill(); }, Word::End},
      {"reinstall", "empties the game's folder of files; stands behind quit or kill",
       [](Run run, With) { run.Reinstall(); }},
      {"another player", "with a new device; stands behind quit or kill", [](Run run, With) { run.ChangeDevice(); }},
      {"the server goes", "and refuses all connections, also of later runs",
       [](Run run, With) { run.SetServerThere(false); }},
      {"the server comes", "back, with all that it knew", [](Run run, With) { run.SetServerThere(true); }},
      {"error TEXT", "one error with this text will be logged before the program ends; any other fails the journey",
       [](Run run, With with) { run.errors.Announce(with.Text()); }},
  };
  return All;
}

}  // namespace lumora
