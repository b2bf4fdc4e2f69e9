// The real programs, as processes.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <set>

#include "base/files.h"
#include "base/text.h"
#include "engine/device/claimed_folder.h"
#include "engine/device/notification_service.h"
#include "puzzle/level/action_script.h"

namespace lumora {
namespace {

using testing::HasSubstr;

// Gives each test a folder to run the programs in and a link there to where they were built. What
// a program prints lands in the file "printed", and its complaints in "said", which is also read
// back into the member of that name after each run.
class Programs : public testing::Test {
 protected:
  Programs() {
    std::filesystem::create_directories(folder);
    // The programs are looked for beside the running test itself, so both have to be built into
    // the same folder.
    create_directory_symlink(std::filesystem::read_symlink("/proc/self/exe").parent_path(), folder / "programs");
  }
  // Removing a link does not follow it, so the built programs stay.
  ~Programs() override { std::filesystem::remove_all(folder); }

  // Runs it in the folder; gives its status.
  int Start(const std::string& command, const std::string& environment = "") {
    // The environment stands right before the program's path, so it can hold assignments or open a
    // group, as "(exec" does; the command then has to close the bracket. The redirections come
    // after the bracket and so cover everything in the group.
    const int status = std::system(
        ("cd '" + folder.string() + "' && " + environment + " programs/" + command + " >printed 2>said").c_str());
    said = ReadFile(folder / "said").value_or("");
    // A program that a signal ends is reported by the shell as 128 plus the signal's number; -1
    // means that the shell itself did not exit normally.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }
  int Journey(const std::string& script) {
    WriteFile(folder / "trial.journey", script);
    return Start("journey trial.journey");
  }

  // The process number keeps test processes that run side by side out of each other's folders.
  const std::filesystem::path folder = testing::TempDir() + "lumora_programs_test" + std::to_string(getpid());
  std::string said;
};

TEST_F(Programs, NonsenseIsAnsweredWithTheUsage) {
  for (const std::string nonsense :
       {"lumora --headless --data data --frames abc", "lumora --headless --data data --frames 1 --size -5x9",
        "show Lumora out.png 0 0x0", "film Chips out.png --size axb", "film Chips out.png --moves some",
        "local_backend --data data --port 80.5", "live publish --data a --store b"}) {
    EXPECT_EQ(Start(nonsense), 2) << nonsense;
    // The usage has to name the program that was called, which is the text up to the first space,
    // such as "film".
    EXPECT_THAT(said, HasSubstr("usage: " + nonsense.substr(0, nonsense.find(' '))));
  }
}

TEST_F(Programs, AFilmShowsTheTapsThatTheBoardHasCellsFor) {
  EXPECT_EQ(Start("film Radio out.png --pictures 1 --taps 0,0"), 0) << said;
  EXPECT_EQ(Start("film Radio out.png --pictures 1 --taps 99,99"), 1);
  EXPECT_THAT(said, HasSubstr("\"99,99\" is no cell of this board"));
}

TEST_F(Programs, TheGameEndsInOrderWhenItsTerminalCloses) {
  const std::string isPlaying = "[ -e '" + (folder / "data/files/context.qv").string() + "' ]";
  // Because of exec, $! is the game itself and not a shell around it, so the signal reaches the
  // game. The loop waits until the game has written its first file, and gives up if the game has
  // died. Status 0 means that the game handled the signal; killed by it, wait would give 129.
  EXPECT_EQ(Start("lumora --headless --size 54x117 --data data & while kill -0 $! && ! " + isPlaying +
                      "; do sleep 0.1; done; kill -HUP $!; wait $!)",
                  "(exec"),
            0);
}

TEST_F(Programs, TheServerEndsWithItsTerminalUnlessItWasStartedToOutliveThat) {
  // The server counts as started once it has printed something.
  const std::string hangUp =
      "local_backend --data data & while kill -0 $! && ! [ -s printed ]; do sleep 0.1; done; kill -HUP $!; ";
  EXPECT_EQ(Start(hangUp + "wait $!)", "(exec"), 0) << said;
  // Under nohup the server has to survive the hangup. The pause gives that signal time to work:
  // had it ended the server, wait would give 129 and not the 137 of the later KILL.
  EXPECT_EQ(Start(hangUp + "sleep 0.3; kill -KILL $!; wait $!)", "(exec nohup"), 128 + SIGKILL) << said;
}

// The functions that a library or a program defines; what templates make is left out. A linker may have made them
// local.
std::set<std::string> FunctionsIn(const std::filesystem::path& file, const std::string& kinds) {
  const auto list = std::filesystem::temp_directory_path() / ("lumora_functions_" + std::to_string(getpid()));
  // A file that nm cannot read gives an empty set, so callers have to check that they found
  // something.
  if (std::system(("nm --defined-only '" + file.string() + "' >'" + list.string() + "' 2>/dev/null").c_str()) != 0)
    return {};
  std::set<std::string> names;
  // A line such as "0000000000001139 T main" has three parts: address, kind and name. Headings of
  // an archive's members have fewer and drop out, and so do weak symbols, whose kind is not asked
  // for.
  for (const std::string& line : Split(*ReadFile(list), '\n'))
    if (const std::vector<std::string> parts = Split(line, ' ');
        parts.size() == 3 && kinds.find(parts[1]) != kinds.npos)
      names.insert(parts[2]);
  std::filesystem::remove(list);
  return names;
}

TEST_F(Programs, OnlyTheTestersHaveOptionsThatChangeTheGame) {
  const std::filesystem::path programs = folder / "programs";
  const std::set<std::string> options = FunctionsIn(programs / "../modules/debug_options/libdebug_options.a", "T");
  const auto countIn = [&](const char* program) {
    const std::set<std::string> own = FunctionsIn(programs / program, "Tt");
    // Without its symbols a program would seem to have no options at all; finding main shows that
    // the count means something.
    EXPECT_TRUE(own.contains("main")) << program;
    return std::ranges::count_if(options, [&](const std::string& name) { return own.contains(name); });
  };
  EXPECT_EQ(countIn("lumora"), 0);
  // This also guards the zero above: if the library's list were empty, both counts would be 0.
  EXPECT_GT(countIn("lumora_tester"), 10);
}

TEST_F(Programs, TestersSeeAndTapNotifications) {
  std::filesystem::create_directories(folder / "data");
  int id = -1;
  {
    KeptNotifications service(folder / "data/notifications.json");
    // The service ends with this block, before a game opens the same file.
    id = service.Post({.title = "Lumora", .text = "Ready!", .fireTime = DateTime(2026, 1, 1)}, "chests");
  }
  const std::string start = "lumora_tester --headless --size 54x117 --frames 1 --data data ";
  ASSERT_EQ(Start(start + "--notifications"), 0) << said;
  EXPECT_THAT(ReadFile(folder / "printed").value_or(""),
              testing::AllOf(testing::StartsWith(std::to_string(id) + " "), HasSubstr("Lumora: Ready!")));
  EXPECT_EQ(Start(start + "--tap " + std::to_string(id)), 0) << said;
  // Only one notification was posted, so the next number belongs to none.
  EXPECT_EQ(Start(start + "--tap " + std::to_string(id + 1)), 1);
  EXPECT_THAT(said, HasSubstr("No notification " + std::to_string(id + 1)));
}

TEST_F(Programs, AnUnknownProfileIsToldAndFails) {
  EXPECT_EQ(Start("lumora --headless --frames 1 --data data --profile nonesuch"), 1);
  EXPECT_THAT(said, HasSubstr("\"nonesuch\""));
  // A journey chooses its profile by another way than the command line, and has to fail alike.
  EXPECT_EQ(Journey("profile nonesuch\nsee Init"), 1);
  EXPECT_THAT(said, HasSubstr("\"nonesuch\""));
}

TEST_F(Programs, NothingIsPublishedToWhereNobodyLooks) {
  for (const std::string slip : {"--data", "--store"}) {
    EXPECT_EQ(Start("live publish " + slip + " daat"), 1);
    EXPECT_THAT(said, testing::StartsWith("daat: error: no "));
    // A mistyped folder must not be created by the attempt.
    EXPECT_FALSE(std::filesystem::exists(folder / "daat"));
  }
  // A folder that exists but holds only an empty "backend" is refused as well.
  std::filesystem::create_directories(folder / "sources/backend");
  EXPECT_EQ(Start("live publish --data sources"), 1);
}

TEST_F(Programs, TheGameWritesItsPictureOrSaysThatItCannot) {
  const std::string game = "lumora --headless --size 54x117 --frames 1 --profile story --data data --shot ";
  ASSERT_EQ(Start(game + "picture.png"), 0) << said;
  EXPECT_THAT(ReadFile(folder / "picture.png").value_or(""), testing::StartsWith("\x89PNG"));
  // The first run left picture.png as a file, so nothing can be written beneath it.
  EXPECT_EQ(Start(game + "picture.png/impossible.png"), 1);
  EXPECT_THAT(said, HasSubstr("Cannot write"));
}

TEST_F(Programs, TheGameDoesNotPlayWhereNobodySeesIt) {
  // With no display, x11 cannot start and SDL falls back to its offscreen driver. The game has to
  // refuse that unless --headless asks for it.
  EXPECT_EQ(Start("lumora --frames 1 --data data", "DISPLAY= SDL_VIDEODRIVER=x11,offscreen"), 1);
  EXPECT_THAT(said, HasSubstr("There is no screen; --headless"));
}

// The picture wipes out whatever was saved up to the last frame; the length of the session is always new.
TEST_F(Programs, TheGameSavesWhenItEnds) {
  const std::string file = "data/files/telemetry.qv";
  ASSERT_EQ(Start("lumora --headless --size 54x117 --frames 90 --data data --shot " + file), 0) << said;
  // The whole file has to match. A picture begins with the byte 0x89, which is not among these
  // characters, so a match shows that saving came after the picture.
  EXPECT_THAT(ReadFile(folder / file).value_or(""), testing::MatchesRegex("[A-Za-z0-9+/=]+"));
}

// A folder in the place of a new file keeps even the system's administrator from writing it.
TEST_F(Programs, TheGameFailsWhenItCannotSave) {
  const std::string game = "lumora --headless --size 54x117 --frames 90 --data ";
  // A plain file stands where the data folder should be.
  WriteFile(folder / "file", "");
  EXPECT_EQ(Start(game + "file"), 1);
  EXPECT_THAT(said, HasSubstr("Nothing can be kept in file"));
  std::filesystem::create_directories(folder / "data/files/unfinishedSave.qv");
  EXPECT_EQ(Start(game + "data"), 1);
  EXPECT_THAT(said, HasSubstr("progress is not saved"));
}

TEST_F(Programs, TheGameEndsWellWhenRemindersCannotBeWritten) {
  KeptNotifications(folder / "data/notifications.json").Post({.fireTime = DateTime(2026, 1, 1)}, "chests");
  // A folder blocks the name of the new file. Unlike lost progress, lost reminders are only
  // complained about, and the status stays 0.
  std::filesystem::create_directories(folder / "data/notifications.json.new");
  EXPECT_EQ(Start("lumora --headless --size 54x117 --frames 300 --data data"), 0) << said;
  EXPECT_THAT(said, HasSubstr("Cannot write data/notifications.json"));
}

TEST_F(Programs, OneGameAtATimePlaysOnAFolder) {
  const std::string game = "lumora_tester --headless --size 54x117 --frames 1 --data data ";
  WriteFile(folder / "a.json",
            R"({"name": "A", "moves": 3, "goals": {"Red": 50}, "colours": ["Red"], "board": ["oo"]})");
  // The test itself plays the part of the other game; the claim is optional so that it can be
  // given up halfway.
  auto other = std::make_optional<ClaimedFolder>(folder / "data");
  for (const char* const change : {"", "--profile map", "--load-snapshot yesterday --pick"}) {
    EXPECT_EQ(Start(game + change), 1);
    EXPECT_THAT(said, HasSubstr("data is in use by another game"));
  }
  // These options only look at something and do not need the folder to themselves.
  for (const char* const look : {"--notifications", "--level a.json"}) EXPECT_EQ(Start(game + look), 0) << said;
  other.reset();
  EXPECT_EQ(Start(game), 0) << said;
}

TEST_F(Programs, NobodyElseReadsWhatTheGameKeeps) {
  std::filesystem::create_directory(folder / "data");
  // Starts with a folder open to everybody, so the game has to close it and not just create its
  // own files with care.
  std::filesystem::permissions(folder / "data", std::filesystem::perms::all);
  ASSERT_EQ(Start("lumora --headless --size 54x117 --frames 90 --data data"), 0) << said;
  int files = 0;
  // Walks from the parent so that the data folder itself is checked too. The link to the programs
  // is not followed.
  for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
    if (!entry.path().string().starts_with((folder / "data").string())) continue;
    ++files;
    // 077 covers all rights of the group and of others.
    EXPECT_EQ(entry.status().permissions() & std::filesystem::perms(077), std::filesystem::perms::none) << entry;
  }
  EXPECT_GT(files, 10);
}

TEST_F(Programs, ALevelToolPrintsItsActionsAndLeavesThePlayersFilesAlone) {
  WriteFile(folder / "a.json",
            R"({"name": "A", "moves": 3, "goals": {"Red": 50}, "colours": ["Red"], "board": ["oo"]})");
  ASSERT_EQ(Journey("start with --level a.json\ntap cell 1 0\nmoves 2\ntap Restart Level\nmoves 3"), 0) << said;
  const std::string printed = ReadFile(folder / "printed").value_or("");
  ASSERT_THAT(printed, testing::EndsWith("]\n[]\n"));
  // Restarting empties the list of actions, so the output ends with an empty one. Cutting the
  // three characters of "[]\n" leaves the list from before the restart, with its single tap.
  const puzzle::Actions first = puzzle::ReadActions(Json::Parse(printed.substr(0, printed.size() - 3)));
  ASSERT_EQ(first.size(), 1u);
  EXPECT_EQ(dynamic_cast<puzzle::ChipClickAction&>(*first[0]).Coord, (puzzle::Vec2Int{1, 0}));
  EXPECT_TRUE(std::filesystem::is_empty(folder / "artifacts/trial/data/files"));
}

TEST_F(Programs, ALevelOrReplayThatCannotBePlayedIsToldAndFails) {
  WriteFile(folder / "broken.json", "{\n,");
  // Two replays are listed: number 0 exists but has unusable content, number 1 has no file, and
  // number 2 is past the end of the list.
  WriteFile(folder / "data/files/Replays/replays.txt", R"(["damaged.txt", "gone.txt"])");
  WriteFile(folder / "data/files/Replays/damaged.txt", R"({"Level": 7})");
  for (const auto& [options, told] : {std::pair{"--level nowhere.json", "no file nowhere.json"},
                                      {"--level broken.json", "broken.json: line 2"},
                                      {"--replay 0", "damaged.txt is damaged: line 1"},
                                      {"--replay 1", "gone.txt cannot be read"},
                                      {"--replay 2", "There is no replay 2. These are stored:\n  0  damaged.txt"}}) {
    EXPECT_EQ(Start(std::string("lumora --headless --size 54x117 --frames 1 --data data ") + options), 1) << options;
    EXPECT_THAT(said, HasSubstr(told));
  }
}

TEST_F(Programs, AJourneyFailsAtTheLineThatDisappoints) {
  const std::pair<const char*, const char*> cases[] = {
      {"see Init\nkill\n\nfly\n", "trial.journey: line 4: fly: there is no such word"},
      {"wait 0\nprofile story", "trial.journey:2: profile story: the game runs already"},
      {"error Boom\nsee Init\nkill\nsee Init", "trial.journey:3: kill: an announced error never came: Boom"},
      {"see Init\nquit\nerror Boom\nsee Init", "trial.journey:4: quit: an announced error never came: Boom"},
  };
  for (const auto& [script, complaint] : cases) {
    EXPECT_EQ(Journey(script), 1) << script;
    EXPECT_THAT(said, HasSubstr(complaint));
  }
}

TEST_F(Programs, AJourneyFailsForTheErrorsThatItDidNotAnnounce) {
  std::filesystem::create_symlink("nowhere", folder / "artifacts");  // no folder can be made for the player's data
  EXPECT_EQ(Journey("wait 0\nkill"), 1);
  EXPECT_THAT(said, HasSubstr("trial.journey:1: wait 0: an error was logged: Cannot make the folder"));
  // The same failure passes once it is announced.
  EXPECT_EQ(Journey("error Cannot make the folder\nwait 0\nkill"), 0) << said;
}

}  // namespace
}  // namespace lumora
