#include <gmock/gmock.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <regex>
#include <string>

#include "base/files.h"

namespace lumora::puzzle {
namespace {

namespace fs = std::filesystem;

// Runs the program itself, which lies beside this one.
struct Driver : testing::Test {
  ~Driver() override { fs::remove(file); }

  // What it prints for the level.
  std::string Run(const std::string& command, const std::string& options = "") const {
    const fs::path program = fs::relative("/proc/self/exe").replace_filename("puzzle");
    FILE* output =
        popen(("'" + program.string() + "' " + command + " '" + file.string() + "' " + options).c_str(), "r");
    std::string text;
    for (int letter; (letter = std::fgetc(output)) != EOF;) text += char(letter);
    EXPECT_EQ(pclose(output), 0) << command << ' ' << options;
    return std::regex_replace(text, std::regex(R"( +\d+\n)"), "\n");  // without the speed
  }

  const fs::path file = fs::temp_directory_path() / ("puzzle_driver_" + std::to_string(getpid()) + ".json");
};

TEST_F(Driver, TakesTheSeedOfTheLevelUnlessItIsGivenOne) {
  ASSERT_TRUE(WriteFile(file, R"({"name": "Fixed", "moves": 3, "goals": {"Red": 50}, "seed": 41,
      "colours": ["Red", "Blue", "Green"], "board": ["ooooo", "ooooo", "ooooo", "ooooo"]})"));
  for (const auto& [command, options] : {std::pair("show", ""), {"play", "--taps 0,0"}, {"simulate", "--plays 1"}}) {
    const std::string own = Run(command, options);
    EXPECT_EQ(own, Run(command, options + std::string(" --seed 41"))) << command;
    EXPECT_NE(own, Run(command, options + std::string(" --seed 0"))) << command;
  }
}

TEST_F(Driver, TellsWhatLostGamesLacked) {
  ASSERT_TRUE(WriteFile(file, R"({"name": "Half", "moves": 1, "goals": {"Red": 1, "Rocket": 2}, "colours": ["Red"],
      "board": ["ooo", "ooo"]})"));
  EXPECT_THAT(Run("simulate", "--plays 5"), testing::EndsWith("\n    left open: Rocket 5 times, 2.0 missing\n"));
}

TEST_F(Driver, ChecksTheShortFormAndLeavesItAsItWasWritten) {
  const std::string level = R"({"name": "Short", "moves": 3, "goals": {"Red": 5}, "colours": ["Red"], "board": )";
  ASSERT_TRUE(WriteFile(file, level + R"(["oo"]})"));
  EXPECT_EQ(Run("check", "--write"), "");
  EXPECT_EQ(ReadFile(file), level + R"(["oo"]})");

  ASSERT_TRUE(WriteFile(file, level + R"(["ox"]})"));
  EXPECT_THAT(Run("check", "2>&1; test $? = 1"), testing::HasSubstr(R"("x" is not in the legend)"));
}

}  // namespace
}  // namespace lumora::puzzle
