/*
 * Breaks a playable configuration in one place at a time and compares where and why it is refused.
 * Told turns a refusal into text, and an empty text means that nothing was wrong.
 */
#include "game/checks/shell_game_check.h"

#include <gmock/gmock.h>

#include "base/text.h"

namespace lumora {
namespace {

using testing::HasSubstr;

// The opening brace stands on the first line of the text, so chest_rows is on its second and
// swaps_amount on its sixth; an added or moved key changes the numbers that the slips expect.
constexpr const char* Playable = R"({
  "chest_rows": 2,
  "chest_columns": 2,
  "chest_with_rewards": 3,
  "misses_amount": 1,
  "swaps_amount": 0,
  "swap_delay": 0.1,
  "swap_duration": 0.5
})";

// The line and the reason of the first mistake.
std::string Told(const std::string& config, void (*check)(const Json&)) {
  try {
    check(Json::Parse(config));
    return "";
  } catch (const JsonError& error) {
    return std::to_string(error.line) + ": " + error.reason;
  }
}

TEST(ShellGameCheck, RefusesWhatCannotBePlayed) {
  EXPECT_EQ(Told(Playable, CheckShellGame), "");
  // Two rows of two make four chests: neither four nor none may hold a reward. Two billion rows
  // fit an int of 32 bits, but the four billion chests that they make do not, and the refusal must
  // still be the one for too many.
  const struct {
    const char *text, *with, *told;
  } slips[] = {{R"("chest_with_rewards": 3)", R"("chest_with_rewards": 4)", "4: one of its chests or more must hold"},
               {R"("chest_with_rewards": 3)", R"("chest_with_rewards": 0)", "4: one of its chests or more must hold"},
               {R"("misses_amount": 1)", R"("misses_amount": 0)", "5: one miss or more must end it"},
               {R"("chest_rows": 2)", R"("chest_rows": -2)", "2: it needs two chests or more"},
               {R"("chest_rows": 2)", R"("chest_rows": 2000000000)", "2: nobody can keep an eye on"},
               {R"("swaps_amount": 0)", R"("swaps_amount": 101)", "6: the player would wait"},
               {R"("swap_duration": 0.5)", R"("swap_duration": 500)", "6: the player would wait"},
               {R"("swap_duration")", R"("duration")", "swap_duration"}};
  for (const auto& slip : slips)
    EXPECT_THAT(Told(Replace(Playable, slip.text, slip.with), CheckShellGame), HasSubstr(slip.told));
}

TEST(ShellGameCheck, LetsItPayItemsOnly) {
  EXPECT_EQ(Told(R"({"coins": {"Item": {"$item": "Coin"}, "Quantity": 3}})", CheckShellGamePool), "");
  EXPECT_EQ(Told("{\n\"box\": {\"Lootbox\": \"Finds\", \"Quantity\": 1}}", CheckShellGamePool),
            "2: a mini-game pays nothing but items");
}

}  // namespace
}  // namespace lumora
