/*
 * Feeds typed command lines to CommandLine::Read and checks the fields of a good line, or the
 * empty answer for a bad one. Typed turns one string into the parts that Read expects, and asks as
 * a player unless a test names another audience.
 */
#include "game/command_line.h"

#include <gtest/gtest.h>

#include "base/text.h"

namespace lumora {
namespace {

std::optional<CommandLine> Typed(std::string_view line, Audience audience = Audience::Players) {
  const std::vector<std::string> parts = Split(line, ' ');
  return CommandLine::Read({parts.begin(), parts.end()}, audience);
}

TEST(CommandLine, ReadsEveryOption) {
  const CommandLine line =
      Typed("--size 540x1170 --headless --frames 0 --shot a.png --data here --profile dice").value();
  EXPECT_TRUE(line.headless);
  EXPECT_EQ(line.size, (Vec2{540, 1170}));
  EXPECT_EQ(line.frames, 0);
  EXPECT_EQ(line.shot, "a.png");
  EXPECT_EQ(line.profile, "dice");
  EXPECT_EQ(line.data, "here");
}

TEST(CommandLine, ALevelToolChoosesItsProfileAndStandsAlone) {
  // None of these lines names a profile. "--debug" takes a level beside it, as the same word alone
  // is refused below.
  for (const char* line : {"--pick", "--debug --level a.json", "--replay 0"})
    EXPECT_EQ(Typed(line).value().profile, CommandLine::ToolsProfile) << line;
  for (const char* line : {"--debug", "--pick --debug", "--pick --replay 1", "--replay -1", "--replay x", "--level",
                           "--pick --profile story"})
    EXPECT_FALSE(Typed(line)) << line;
}

TEST(CommandLine, SomeOptionsAreOnlyForTesters) {
  const std::string digest(64, 'a');
  const std::vector<std::string> sound{"--console " + digest, "--save-snapshot a", "--load-snapshot a",
                                       "--notifications", "--tap 3"},
      nonsense{"--console abc", "--console " + std::string(64, 'x'), "--tap -1", "--save-snapshot", "--fast"};
  // The same line is read twice, since Typed without an audience asks as a player, who must be
  // refused.
  for (const std::string& line : sound) {
    EXPECT_TRUE(Typed(line, Audience::Testers)) << line;
    EXPECT_FALSE(Typed(line)) << line;
  }
  // Capital digits are accepted and come back small, while 64 times 'x' has the right length but
  // is no hexadecimal number.
  EXPECT_EQ(Typed("--console " + std::string(64, 'A'), Audience::Testers)->console, digest);
  for (const std::string& line : nonsense) EXPECT_FALSE(Typed(line, Audience::Testers)) << line;
}

TEST(CommandLine, RefusesNonsense) {
  // An option is not taken as the value of the one before it, so "--shot --headless" fails.
  for (const char* line :
       {"--frames abc",      "--frames 3x",  "--frames -1",  "--frames 1.5",   "--frames 99999999999",
        "--frames",          "--size -5x9",  "--size 5x-9",  "--size 0x0",     "--size 5",
        "--size 5x",         "--size 5x9x2", "--size 0.5x9", "--size nanxinf", "--size 99999x9",
        "--shot --headless", "--data ",      "--profile",    "--fast yes",     "level"})
    EXPECT_FALSE(Typed(line)) << line;
}

}  // namespace
}  // namespace lumora
