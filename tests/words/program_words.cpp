#include <map>
#include <random>

#include "game/game.h"
#include "puzzle/level/sources/level_source.h"
#include "tests/runs/game_run.h"
#include "tests/words/words.h"

namespace lumora {

static void SetPace(GameRun& run, const std::string& name) {
  static const std::map<std::string, std::function<double()>> Paces{
      {"slow", [] { return 1 / 12.0; }},
      {"uneven", [dice = std::mt19937()]() mutable { return Player::FrameTime * 100 / (1 + dice() % 100); }}};
  run.Accustom([pace = Paces.at(name)](Player& player) {
    player.pace = pace;
    player.closesSales = true;  // they come up at other moments
  });
}

std::span<const Word> ProgramWords() {
  using Run = GameRun&;
  using With = const Blanks&;
  static constexpr Word All[] = {
      {"profile NAME", "starts with these modules from now on; stands at the top, or behind quit or kill",
       [](Run run, With with) { run.Choose("--profile " + with.Text()); }, Word::Setting},
      {"screen WIDTH by HEIGHT", "pixels; stands where profile may",
       [](Run run, With with) { run.SetScreen(with.Number(0), with.Number(1)); }, Word::Setting},
      {"language NAME", "English or German: the system's from now on. A running game changes at once",
       [](Run run, With with) { run.SetLanguage(with.Text()); }, Word::Setting},
      {"pictures come late", "as for players: other threads unpack them; stands where profile may",
       [](Run run, With) { run.UseThreads(); }, Word::Setting},
      {"start with TEXT", "these options of the command line, for this run; stands where profile may",
       [](Run run, With with) { run.Choose(with.Text()); }},
      {"levels up to COUNT are won",
       "without being played; stands before \"tap Let's go!\", and the map knows from the next start on",
       [](Run run, With with) { run.WinLevelsUpTo(with.Number()); }},
      {"all levels are won", "in the same way",
       [](Run run, With) { run.WinLevelsUpTo(static_cast<int>(puzzle::LevelsOfGame().size())); }},
      {"the first season is over", "likewise: that of all newcomers, so another can begin",
       [](Run run, With) { run.EndFirstSeason(); }},
      {"film SECONDS seconds", "ten pictures for each, into the folder \"film\"",
       [](Run run, With with) { run.Film(with.Number()); }},
      {"one thing at a time", "no dialog, choice and popup or tutorial are open together, in this run",
       [](Run run, With) { run.WatchSeams(); }},
      {"see the end", "the program has asked to end", [](Run run, With) { run.GetPlayer().SeeTheEnd(); }},
      {"let HOURS hours pass", "while the player is away; may stand where profile may, too",
       [](Run run, With with) { run.PassHours(with.Number()); }},
      {"the machine sleeps HOURS hours",
       "with the game in front; not before quit or kill, for the next run would begin earlier",
       [](Run run, With with) { run.Sleep(with.Number()); }},
      {"the clock is HOURS hours ahead", "of the server's, in this run; stands where profile may",
       [](Run run, With with) { run.SetClockAhead(with.Number()); }},
      {"turn back HOURS hours", "of those that have passed, as a clock that was ahead is put right",
       [](Run run, With with) { run.PassHours(-with.Number()); }},
      {"take the gifts", "of the day, whenever the game offers one at its start; else they are left beside the map",
       [](Run run, With) { run.Accustom([](Player& player) { player.takesGifts = true; }); }, Word::Setting},
      {"switch away", "to another program: the game loses the focus",
       [](Run run, With) { run.GetGame().world.SetFocus(false); }},
      {"switch back", "it has the focus again", [](Run run, With) { run.GetGame().world.SetFocus(true); }},
      {"return by notification TEXT", "taps it, which the system shows by now: the game starts, or has the focus again",
       [](Run run, With with) { run.ReturnBy(with.Text()); }},
      {"quit", "ends it in order, as the end of the script does; the next line starts it again, an hour later",
       [](Run run, With) { run.Quit(); }, Word::End},
      {"kill", "likewise, but at once", [](Run run, With) { run.Kill(); }, Word::End},
      {"reinstall", "empties the game's folder of files; stands behind quit or kill",
       [](Run run, With) { run.Reinstall(); }},
      {"remember the goods", "how many of each item the player owns; also for later runs",
       [](Run run, With) { run.RememberGoods(); }},
      {"see the same goods", "as were remembered", [](Run run, With) { run.SeeRememberedGoods(); }},
      {"device and server agree", "on the player's profile, part by part, and on the goods, item by item",
       [](Run run, With) { run.SeeAgreement(); }},
      {"keep an account", "of all goods that are won, bought, given and spent, from now on; stands where profile may",
       [](Run run, With) { run.KeepAccount(); }, Word::Setting},
      {"the account is right", "the player owns at the server what it says", [](Run run, With) { run.SeeAccount(); }},
      {"remember the progress", "levels, missions and goods; also for later runs",
       [](Run run, With) { run.RememberProgress(); }},
      {"see the progress", "that was remembered: nothing of it is lost; stands before \"tap Let's go!\"",
       [](Run run, With) { run.SeeRememberedProgress(); }},
      {"go on from NAME", "with the data that this journey has left, a day later; stands at the top",
       [](Run run, With with) { run.GoOnFrom(with.Text()); }},
      {"another player", "with a new device; stands behind quit or kill", [](Run run, With) { run.ChangeDevice(); }},
      {"the other device", "of the same player: one of two from now on; stands behind quit or kill",
       [](Run run, With) { run.TakeOtherDevice(); }},
      {"the server goes", "and refuses all connections, also of later runs",
       [](Run run, With) { run.SetServerThere(false); }},
      {"the server comes", "back, with all that it knew", [](Run run, With) { run.SetServerThere(true); }},
      {"the economy goes", "also for later runs: the server goes on, but answers no call about goods",
       [](Run run, With) { run.SetEconomyThere(false); }},
      {"the economy comes", "back, with all that it knew", [](Run run, With) { run.SetEconomyThere(true); }},
      {"the disk is full", "in this run: it takes no file, and each attempt may log an error",
       [](Run run, With) { run.SetDiskFull(true); }},
      {"the disk has room", "again", [](Run run, With) { run.SetDiskFull(false); }},
      {"lose the answer to NAME", "of its next call: the server acts, but the device does not hear of it",
       [](Run run, With with) { run.LoseAnswer(with.Text()); }},
      {"cut off NAME", "its next call: the server never gets it whole, and does not act",
       [](Run run, With with) { run.CutOff(with.Text()); }},
      {"answers come late by SEED",
       "in this run: calls and downloads take some seconds, or a call's answer never comes, as this number draws",
       [](Run run, With with) { run.DelayAnswers(with.Number()); }},
      {"frames are WORD", "in this run: slow, 12 a second; or uneven, most of them short, some of them over a second",
       [](Run run, With with) { SetPace(run, with.Text()); }},
      {"the server hears of WORD", "this one of the analytics events, by its name in the code; also in an earlier run",
       [](Run run, With with) { run.AwaitEvent(with.Text()); }},
      {"error TEXT", "one error with this text will be logged before the program ends; any other fails the journey",
       [](Run run, With with) { run.errors.Announce(with.Text()); }},
  };
  return All;
}

}  // namespace lumora
