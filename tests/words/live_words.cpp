#include "game/game.h"
#include "tests/runs/game_run.h"
#include "tests/words/words.h"

namespace lumora {

std::span<const Word> LiveWords() {
  using Run = GameRun&;
  using With = const Blanks&;
  static constexpr Word All[] = {
      {"in FILE write TEXT", "the source says this from now on",
       [](Run run, With with) { run.Desk().Write(with.Text(0), with.Text(1)); }},
      {"in FILE put the player into NAME", "this variant of an experiment",
       [](Run run, With with) { run.Desk().PutInto(with.Text(0), with.Text(1), run.PlayerId()); }},
      {"season WORD from DAY to DAY pays COUNT crystals for COUNT coins",
       "its source: days count from the one on which it is published; its other prize is out of reach",
       [](Run run, With with) {
         run.Desk().WriteSeason(with.Text(0), with.Number(1), with.Number(2), with.Number(3), with.Number(4));
       }},
      {"withdraw FILE", "the source is gone", [](Run run, With with) { run.Desk().Withdraw(with.Text()); }},
      {"restore FILE", "it is back as it was at first", [](Run run, With with) { run.Desk().Restore(with.Text()); }},
      {"publish", "the server offers what the sources say now; the game asks at its start and once a minute",
       [](Run run, With) { run.Desk().Publish(run.Now()); }},
      {"misprint WORD as TEXT", "in the events that the server offers, as if nobody had checked them",
       [](Run run, With with) { run.Desk().Misprint(with.Text(0), with.Text(1)); }},
      {"lose the files of NAME",
       "this event, as the server offers it now; in this run, each attempt to get them may log an error",
       [](Run run, With with) {
         run.Desk().LoseFiles(with.Text());
         run.errors.Allow("Can't download \"gameevents/");
       }},
      {"cut what was downloaded", "each stored file of live content, to half its length; stands behind quit or kill",
       [](Run run, With) { run.CutDownloads(); }},
      {"one bit of FILE is wrong",
       "on the disk, though its length is right; of a folder, in each of its files; stands behind quit or kill",
       [](Run run, With with) { run.SpoilOneBit(with.Text()); }},
      {"falsify WORD into TEXT", "in the configuration that the server offers, against its manifest",
       [](Run run, With with) { run.Desk().FalsifyConfig(with.Text(0), with.Text(1)); }},
  };
  return All;
}

}  // namespace lumora
