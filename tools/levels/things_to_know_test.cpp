/*
 * Walks through the levels of the game in order and expects that what a level holds was shown by a
 * tutorial of that level or of an earlier one. ThingsShown plays a tutorial's demonstration and
 * collects what lies on its board before the first action and after each one, and the goals that
 * counted something. The test keeps these sets by level number and lets them pile up as the levels
 * go by.
 */
#include "puzzle/level/things_to_know.h"

#include <gtest/gtest.h>

#include "base/json_file.h"
#include "base/json_source.h"
#include "base/type_name.h"
#include "puzzle/features/features.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/level/action_script.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/play/game.h"

namespace lumora::puzzle {
namespace {

// All that lies on a demonstration's board at some time, and the goals for which something counts there.
std::set<std::string> ThingsShown(const Json& tutorial) {
  const auto demo = ReadAnyLevel(tutorial.At("demo"));
  auto& goals = demo->QuestTargets;
  for (const QuestTargetClass& kind : PieceDefinitions::All().Goals) goals.push_back(kind.make(99));
  Game game(demo, demo->CustomSeed);
  std::set<std::string> shown;
  const auto look = [&] {
    // Goals of every kind were added for counting, so they are taken out while the board is looked
    // at; else each demonstration would seem to show them all.
    const auto counting = std::exchange(goals, {});
    shown.merge(ThingsToKnow(*demo));
    goals = counting;
  };
  look();
  for (const auto& action : ReadActions(tutorial.At("actions"))) {
    game.Do(*action);
    look();
  }
  for (const auto& goal : goals)
    if (dynamic_cast<const GameBoardCollectableTarget&>(*goal).CurrentAmount() > 0)
      shown.emplace(ShortName(goal->FullName()));
  return shown;
}

// The game shows a demonstration by the number of its level.
TEST(Levels, NeedNothingThatNoDemonstrationHasShown) {
  std::map<int, std::set<std::string>> shown;
  for (const auto& file : EntriesOf("content/tutorials"))
    ReadJsonFile(file, [&](const Json& tutorial) {
      const bool isOnlyOne = shown.emplace(tutorial.At("level").Int(), ThingsShown(tutorial)).second;
      EXPECT_TRUE(isOnlyOne) << file << " would not be shown";
    });
  std::set<std::string> known;
  int number = 0;
  for (const auto& file : LevelsOfGame()) {
    // Levels count from 1. For a level without a tutorial the index makes an empty set, which adds
    // nothing.
    known.merge(shown[++number]);
    const auto level = ReadJsonFile(file, [](const Json& source) { return ReadLevelOfGame(source); });
    for (const std::string& thing : ThingsToKnow(*level))
      EXPECT_TRUE(known.contains(thing)) << file << " has " << thing
                                         << ", which no tutorial there or before shows: a goal must be collected in it";
  }
}

}  // namespace
}  // namespace lumora::puzzle
