/*
 * Tests the special pieces as a whole, in three ways. The first test compares the registered
 * components and their keys with a table of names. The second compares the log lines of view
 * results with fixed texts. The third plays random games with many features at once and checks
 * that the core settles after every step and that equal seeds give equal games. For this
 * PlayAtRandom folds all it sees into one hash.
 */
#include "puzzle/features/features.h"

#include <gmock/gmock.h>

#include "puzzle/core/board/feature.h"
#include "puzzle/core/turn/end_game.h"
#include "puzzle/features/boosters/booster.h"
#include "puzzle/features/boosters/pre_game_boosters.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/bubble.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/harvest/bean_plot.h"
#include "puzzle/features/magic/enchant_lines.h"
#include "puzzle/features/multiplier.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

// Writes down the keys of a component, or reads other values into them.
class Keys : public DocumentFields {
 public:
  // The keys in the order in which they were exchanged, with one space between them; it stays
  // empty for a component without keys, which the table writes as "".
  std::string names;
  void Field(std::string_view key, bool&) override { Add(key); }
  void Field(std::string_view key, int32_t&) override { Add(key); }
  void Field(std::string_view key, float&) override { Add(key); }
  void Field(std::string_view key, std::string&) override { Add(key); }
  void Field(std::string_view key, ChipMatching&) override { Add(key); }
  void Field(std::string_view key, std::vector<ChipMatching>&) override { Add(key); }
  void Field(std::string_view key, std::unique_ptr<Component>&) override { Add(key); }
  void Field(std::string_view key, std::shared_ptr<QuestTargetBase>&) override { Add(key); }
  // The function that would exchange the fields inside the object is not called, so only the
  // object's own key is noted and never those nested in it.
  void Object(std::string_view key, std::string_view, const std::function<void()>&) override { Add(key); }
  void References(std::string_view key, const ComponentClass&, size_t) override { Add(key); }

 private:
  // The space goes before every key but the first, so the text has none at either end and can be
  // compared as a whole.
  void Add(std::string_view key) { names.append(names.empty() ? "" : " ").append(key); }
};

// Level documents that others write depend on these names; a key in brackets is read, but never written.
TEST(Features, HaveTheNamesAndKeysOfLevelDocuments) {
  // Both registrations must come before the lookups below, because Find knows a class only once it
  // has been registered.
  RegisterCoreComponents();
  RegisterFeatureComponents();
  // The generators share these three keys. SimpleBonusGenerator adds a fourth that is only read,
  // hence the brackets around it in its row.
  const char* generator = "ActivateAfterCreation ComponentThatStartedGeneration Time";
  for (auto [name, keys] : std::vector<std::pair<std::string, std::string>>{
           {"Components.Boosters.CanBeAffectedBySuperGlintBombFlagComponent", ""},
           {"Components.Boosters.ChipWasDestroyedByBombFlagComponent", ""},
           {"Components.Boosters.ChipWasDestroyedBySuperGlintBombFlagComponent", ""},
           {"Components.Boosters.SuperGlintArrowComponent", ""},
           {"Components.Boosters.SuperGlintArrowFlagComponent", ""},
           {"Components.Boosters.SuperGlintBombComponent", ""},
           {"Components.Boosters.SuperGlintBoosterComponent", "[selectable]"},
           {"Components.Boosters.SuperGlintVolleyFlagComponent", ""},
           {"GameplayFeatures.Bonuses.BombBonusComponent", "Extent BonusPriority"},
           {"GameplayFeatures.Bonuses.BombGeneratorComponent", generator},
           {"GameplayFeatures.Bonuses.BombPlusBombBonusComponent", "Extent BonusPriority"},
           {"GameplayFeatures.Bonuses.BombPlusRocketBonusComponent", "Orientations BonusPriority [extent]"},
           {"GameplayFeatures.Bonuses.BonusActivatorComponent", ""},
           {"GameplayFeatures.Bonuses.BulbBonusComponent", "MatchingType BonusPriority"},
           {"GameplayFeatures.Bonuses.BulbPlusBombComponent", "MatchingType BonusPriority"},
           {"GameplayFeatures.Bonuses.BulbPlusBulbComponent", "MatchingType1 MatchingType2 BonusPriority"},
           {"GameplayFeatures.Bonuses.BulbPlusRocketComponent", "MatchingType BonusPriority"},
           {"GameplayFeatures.Bonuses.ChipReplacedByBonusFlagComponent", "ReasonComponent"},
           {"GameplayFeatures.Bonuses.ColorBombGeneratorComponent", generator},
           {"GameplayFeatures.Bonuses.DestroyedByBulbFlagComponent", ""},
           {"GameplayFeatures.Bonuses.RandomRocketBonusGeneratorComponent", generator},
           {"GameplayFeatures.Bonuses.ReplaceByBulbFlagComponent", ""},
           {"GameplayFeatures.Bonuses.RocketBonusComponent", "RocketOrientation BonusPriority"},
           {"GameplayFeatures.Bonuses.RocketBonusGeneratorComponent", generator},
           {"GameplayFeatures.Bonuses.RocketPlusRocketBonusComponent", "BonusPriority [extent]"},
           {"GameplayFeatures.Bonuses.SimpleBonusGenerator", generator + std::string(" [bonus]")},
           {"GameplayFeatures.BubblePool.BubbleComponent", ""},
           {"GameplayFeatures.Enchanted.EnchantedComponent", "DoubleEnchanted"},
           {"GameplayFeatures.Multiplier.MultiplierComponent",
            "LeftWallActive TopWallActive RightWallActive BottomWallActive triggers triggersColorChip AnyWallActive"},
           {"GameplayFeatures.Multiplier.MultiplierCounterComponent", ""},
           {"GameplayFeatures.Multiplier.MultiplierFlagComponent", "Counter"},
           {"GameplayFeatures.Trigger.ColorChipDestroyedTrigger", ""},
           {"GameplayFeatures.Trigger.DestroyAttemptTriggerComponent", ""},
           {"GameplayFeatures.Trigger.GroupDestroyedTriggerComponent", ""},
           {"GameplayFeatures.Trigger.MatchAndDestroyedTriggerComponent", ""},
           {"GameplayFeatures.Trigger.MatchDoubleEnchantedTriggerComponent", ""},
       }) {
    // The table leaves out the prefix "M3C." that the full names have.
    const ComponentClass* type = ComponentClass::Find("M3C." + name);
    // An unknown name, or a class that cannot be made, ends the test here, since the lines below
    // use type and make. A mere difference in keys lets the other rows go on.
    ASSERT_TRUE(type && type->make) << name;
    // The keys are exchanged with a clone rather than with the new component itself, so cloning is
    // exercised for each row too.
    auto component = type->make()->Clone();
    Keys found;
    for (const auto& key : type->keys) {
      // The brackets are put on here, for this comparison only. RocketPlusRocketBonusComponent has
      // one written key and one that is only read, which gives "BonusPriority [extent]".
      key.exchange(*component, key.isWritten ? std::string(key.name) : "[" + std::string(key.name) + "]", found);
    }
    // Order counts as well: the same keys registered in another sequence fail.
    EXPECT_EQ(found.names, keys) << name;
  }
}

TEST(ViewResults, HaveTheirLinesForLogs) {
  GameBoardResults results;
  // Adds a result at time 5 with duration 20 and reads back the line of the one just added. Lines
  // that tell their times therefore end in "(startTime: 5 Duration: 20)".
  const auto text = [&](auto result) {
    results.AddViewResult(result, 5, 20);
    return results.GetViewResults().back()->ToString();
  };
  // The coordinates all differ, so a line that mixes up x and y, or the two slots, cannot match by
  // chance.
  const Vec2Int a{1, 2}, b{3, 4}, both[] = {a, b};
  const std::pair<std::string, const char*> cases[] = {
      {text(SproutCollectedResult{a, nullptr}), "SproutCollectedResult (startTime: 5 Duration: 20)"},
      {text(MovesAmountResult{false, 7}), "TurnsAmount turnsAmount 7: "},
      {text(SwapResult{a, b}), "Swap x 1: y 2 - x 3: y 4"},
      {text(ShufflePopup{}), "Shuffle popup"},
      {text(VictoryAnimationResult{}), "Victory animation"},
      {text(LoseGameResult{}), "Lose game popup"},
      {text(EndGamePopupViewResult{}), "End game popup"},
      {text(ShuffleMoveResult{a, b}), "Shuffle Move x 1: y 2 -  x 3: y 4"},
      {text(HintResult{both}), "Hint slots: (x:1, y:2)(x:3, y:4)"},
      {text(HintResult{}), "No hint slots"},
      {text(DestroyChipResult{a, {}}), "Destroy X 1: Y 2   DestroyChipResult (startTime: 5 Duration: 20)"},
      {text(MoveResult{a, b}), "Move x 1: y 2 -  x 3: y 4  MoveResult (startTime: 5 Duration: 20)"},
      {text(FallResult{0, a}), "Fall complete x 1: y 2  FallResult (startTime: 5 Duration: 20)"},
      {text(BonusGenerationResult{nullptr, a, b}),
       "Generate x 1: y 2 BonusGenerationResult (startTime: 5 Duration: 20)"},
      {text(ChipCollectedResult{.slot = a}), "Chip collected ((x:1, y:2))"},
      {text(SlotsOverlayResult{.Slots = both}), " overlayed slots: ; (x:1, y:2); (x:3, y:4)"},
      {text(EnchantedLine{a, EnchantedLine::Direction::Left}), "EnchancedLine: X 1 Y 2 direction Left"},
      {text(EnchantedSlots{a, b}), "x 3 : y 4"},
      {text(ChestStrenghtDecreaseResult{a, 2}), "ChestStrenghtDecreaseResult x 1: y 2  new strenght 2"},
  };
  for (const auto& [line, expected] : cases) EXPECT_EQ(line, expected);
}

// Plays at random with all bonuses, boosters, bubbles and multipliers; returns what tells the whole game from others.
uint64_t PlayAtRandom(int seed) {
  // The board is 8 cells wide and 6 high. The 1000 moves are far more than the 200 steps below, so
  // that the game does not end early for want of moves.
  BonusGame game({"RRBG#GBR", "GRBGYRYG", "#YBRYYRB", "GYYRRRBB", "RGGGYRRR", "BBRRGGYY"},
                 {.moves = 1000, .seed = seed, .refill = true});
  // The player draws from a generator of its own, apart from the game's, but both start from the
  // same seed. The seed thus fixes the whole run.
  Match3Random player(seed);
  for (Vec2Int place : {Vec2Int(1, 1), Vec2Int(5, 2)}) {
    // The new chip replaces the one from the rows, so it must be set before the components are
    // added. The ids become 501 and 505, which keeps the two apart.
    game.Slot(place.X, place.Y).SetChip(std::make_unique<Match3Chip>(500 + place.X));
    game.Chip(place.X, place.Y).AddComponent<MultiplierComponent>();
    game.Chip(place.X, place.Y).AddComponent<ImmovableChipComponent>();
    game.Chip(place.X, place.Y).AddComponent<TransparentBodyComponent>();
  }
  // Dresses the whole bottom row, where y is 0. Its text, the last of the rows, has a coloured
  // piece in each cell, so there is a chip everywhere to add to.
  for (int x = 0; x < 8; ++x) {
    game.Slot(x, 0).AddComponent<BubbleComponent>();
    game.Chip(x, 0).AddComponent<EnchantedComponent>();
    game.Chip(x, 0).AddComponent<CanBeAffectedBySuperGlintBombFlagComponent>();
  }
  // The actions are made once and used again whenever they are drawn. Their place in the list is
  // what the player draws, so a change of order changes the game that a seed gives.
  std::vector<std::unique_ptr<IAction>> boosters;
  boosters.push_back(std::make_unique<SuperGlintArrowActivateAction>());
  boosters.push_back(std::make_unique<SuperGlintBombActivateAction>());
  boosters.push_back(std::make_unique<SuperGlintStarActivateAction>());
  boosters.push_back(std::make_unique<SuperGlintVolleyActivateAction>());
  boosters.push_back(std::make_unique<PreGameReplacePieceWithBomb>(2));
  boosters.push_back(std::make_unique<PreGameReplacePieceWithRocket>(2));
  boosters.push_back(std::make_unique<PreGameReplacePieceWithLightBulb>(1));
  boosters.push_back(std::make_unique<PreGameWandActivateAction>());
  boosters.push_back(std::make_unique<PreGameArrowVolleyActivateAction>());

  uint64_t hash = 0;
  for (int i = 0; i < 200; ++i) {
    // About one step in eight uses a booster, some 25 of the 200; the others tap.
    if (player.NextInt(8) == 0) {
      game.Do(*boosters[player.NextInt(int(boosters.size()))]);
    } else {
      // The limits are the width and height of the board above and must change with it. A tap may
      // fall on any cell, also where nothing can be done.
      game.Tap(player.NextInt(8), player.NextInt(6));
    }
    // Checked after every step: a core still busy here would be stuck, as nothing else would drive
    // it on before the next input.
    EXPECT_EQ(game.core.State(), CoreState::WaitForInput);
    // The message is evaluated only when the check fails, so errors[0] is never read from an empty
    // list.
    EXPECT_TRUE(game.errors.empty()) << game.errors[0];
    // Multiplying by 31 before each addition makes the order of the results count, not just their
    // set; overflow simply wraps, as the type is unsigned. Values of std::hash hold for one run of
    // the program, so compare these hashes within a run and do not store them.
    for (const auto& result : game.results) hash = hash * 31 + std::hash<std::string>()(result.text);
    // The fingerprint also brings in the state of the core, so games that show the same but stand
    // differently can be told apart.
    hash = hash * 31 + game.core.Fingerprint();
  }
  return hash;
}

TEST(Features, PlayTogetherWithoutGettingStuckAndAlwaysTheSame) {
  // Each seed is played twice from a new game, so anything that depends on addresses or on
  // leftovers of an earlier game is likely to show as a difference.
  for (int seed = 0; seed < 20; ++seed) EXPECT_EQ(PlayAtRandom(seed), PlayAtRandom(seed));
  // Guards the check above, which a hash that never changed would pass too.
  EXPECT_NE(PlayAtRandom(1), PlayAtRandom(2));
}

}  // namespace
}  // namespace lumora::puzzle
