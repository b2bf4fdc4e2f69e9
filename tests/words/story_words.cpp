/*
 * Gives journeys their phrases for the story's map: what is seen, touched, played and given there.
 * Each entry pairs a form with a lambda that hands the blanks of the line to the run, to its map
 * or shell game, or to a Newcomer or ThriftyPlayer built around the run. Such a player lives for
 * one phrase only, so whatever has to last until the next one must be kept by the run. The lambdas
 * judge nothing themselves; a phrase fails when a call inside it throws.
 */
#include "game/game.h"
#include "tests/players/newcomer.h"
#include "tests/players/thrifty_player.h"
#include "tests/runs/game_run.h"
#include "tests/words/words.h"

namespace lumora {

// Blanks are counted in the order in which they stand in the form, whatever their kind. "own COUNT
// of WORD" therefore takes its number from blank 0 and its name from blank 1, and rewording a form
// so that they change places means changing the indices too. Number() goes through std::stoi,
// which throws when the text does not start with a number or the number does not fit an int.
std::span<const Word> StoryWords() {
  using Run = GameRun&;
  using With = const Blanks&;
  // Some neighbours differ in a single value. A tap and a hold are both PressObject, with 0.05
  // against 2.5, and both zooms are Pinch, with 2 to come nearer and 0.4 to go back. In "listen
  // until TEXT" the comma makes See run after Listen has returned, so the text is looked for once
  // the dialog has been tapped through to it.
  static constexpr Word All[] = {
      {"stars COUNT", "their counter shows so many", [](Run run, With with) { run.OnMap().SeeStars(with.Number()); }},
      {"bubble of WORD", "this mission is offered; like all on the map, it is dragged into sight",
       [](Run run, With with) { run.OnMap().SeeBubble(with.Text()); }},
      {"no bubble of WORD", "once the HUD shows", [](Run run, With with) { run.OnMap().SeeNoBubble(with.Text()); }},
      {"the object WORD looks NAME", "", [](Run run, With with) { run.OnMap().SeeLook(with.Text(0), with.Text(1)); }},
      {"the figure wears WORD", "this item of the wardrobe shows on the player's own figure on the map",
       [](Run run, With with) { run.OnMap().SeeWorn(with.Text()); }},
      {"the people TEXT", "are on the map, and nobody else; their names in alphabetical order",
       [](Run run, With with) { run.OnMap().SeePeople(with.Text()); }},
      {"tap the bubble of WORD", "", [](Run run, With with) { run.OnMap().TapBubble(with.Text()); }},
      {"tap the object WORD", "", [](Run run, With with) { run.OnMap().PressObject(with.Text(), 0.05); }},
      {"hold the object WORD", "for a long press",
       [](Run run, With with) { run.OnMap().PressObject(with.Text(), 2.5); }},
      {"drag left", "the map, by most of the screen",
       [](Run run, With) {
         // The drag is a share of the screen, not a number of pixels: -0.6 goes six tenths of it
         // to the left, and 0 leaves the height alone.
         run.OnMap().Drag({-0.6f, 0});
       }},
      {"drag right", "likewise",
       [](Run run, With) {
         // Only the sign differs from the drag to the left, so the two phrases cover equal ways.
         run.OnMap().Drag({0.6f, 0});
       }},
      {"zoom in", "with two fingers", [](Run run, With) { run.OnMap().Pinch(2); }},
      {"zoom out", "likewise", [](Run run, With) { run.OnMap().Pinch(0.4f); }},
      {"listen", "taps through dialogs, until a choice is offered or the HUD is back",
       [](Run run, With) { run.OnMap().Listen(); }},
      {"listen until TEXT", "can be read",
       [](Run run, With with) { run.OnMap().Listen(with.Text()), run.GetPlayer().See(with.Text()); }},
      {"next line", "taps the present one of a dialog away", [](Run run, With) { run.OnMap().TapLine(); }},
      {"pick NUMBER", "of a choice, from 1, and confirms it",
       [](Run run, With with) { run.OnMap().Pick(with.Number()); }},
      {"play the mission WORD", "from its bubble to its end; takes second looks, and tries answers from the left",
       [](Run run, With with) { run.OnMap().PlayMission(with.Text()); }},
      {"play the missions before WORD", "as they are offered, but for those that repeat",
       [](Run run, With with) { run.OnMap().PlayMissionsBefore(with.Text()); }},
      {"win a level", "from the map and back, in as many tries as it takes",
       [](Run run, With) { run.OnMap().WinLevel(); }},
      {"win this level", "that has been entered, likewise", [](Run run, With) { run.OnMap().WinEnteredLevel(); }},
      {"as a newcomer", "the tutorials of the map show; else the player knows them all",
       [](Run run, With) { run.Accustom([](Player& player) { player.ShowTutorials(true); }); }, Word::Setting},
      {"follow the hand", "of such a tutorial: taps where it points, or anywhere when somebody only speaks",
       [](Run run, With) { run.OnMap().FollowHand(); }},
      {"follow the hand until the scene NAME", "does what is shown, and in between only what that has taught",
       [](Run run, With with) { Newcomer(run).PlayUntil(with.Text()); }},
      {"play thriftily COUNT levels",
       "wins so many, or all that are left; mends what their stars pay for, and takes what is offered; never pays",
       [](Run run, With with) { ThriftyPlayer(run).WinLevels(with.Number()); }},
      {"claim what the season offers", "from its icon, if there is one, and back to the map",
       [](Run run, With) { ThriftyPlayer(run).ClaimSeason(); }},
      {"own COUNT of WORD", "or more",
       [](Run run, With with) { ThriftyPlayer(run).SeeAtLeast(with.Text(1), with.Number()); }},
      {"film the story", "its lines, choices and every second between them, in this run",
       [](Run run, With) { run.FilmTheStory(); }},
      {"win a chest WORD", "of this kind; when there is no slot for it, it is offered",
       [](Run run, With with) { run.WinChest(with.Text()); }},
      {"give COUNT stars", "without their being won; stands before \"tap Let's go!\"",
       [](Run run, With with) { run.GiveStars(with.Number()); }},
      {"give COUNT tickets", "for the shell game, likewise",
       [](Run run, With with) { run.GiveTickets(with.Number()); }},
      {"win the shell game", "by watching the chests", [](Run run, With) { run.AtShellGame().Win(); }},
      {"lose the shell game", "likewise", [](Run run, With) { run.AtShellGame().Lose(); }},
  };
  // The table is static, so the span stays valid after the return, and it takes its length from
  // the array: a new entry needs no count changed.
  return All;
}

}  // namespace lumora
