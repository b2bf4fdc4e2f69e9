/*
 * Tests the journal and the server that stands on it by damaging what lies beneath them: a file
 * cut short, a full disk, a killed process. The first tests open a Journal directly, and the next
 * runs a LocalBackend inside the test. The last ones start the real program through ServerProgram,
 * which reads the address from its output and then talks to it over HTTP. Each test works in its
 * own TestFolder, and what counts is mostly what a second opening of the same folder finds.
 */
#include "tools/local_backend/journal.h"

#include <gtest/gtest.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

#include "base/files.h"
#include "tools/local_backend/test_player.h"

namespace lumora::backend {
namespace {

TEST(Journal, ACommitThatIsCutShortAnywhereIsGoneWhole) {
  const TestFolder folder;
  for (const int value : {1, 2}) {
    Journal journal(folder.path);
    journal.Put("a", value);
    journal.Put("b", value);
    journal.Commit();
  }
  const std::string whole = *ReadFile(folder.path / "journal");
  // The cuts begin at half the file. The two commits write the same keys with values of one digit,
  // and the first half is expected to hold the first commit whole, so that each cut damages only
  // the second.
  for (size_t size = whole.size() / 2; size < whole.size(); ++size) {
    WriteFile(folder.path / "journal", whole.substr(0, size));
    // The first opening meets the torn end and commits 3 after it. The second one proves that this
    // commit can be read back, and that nothing of the torn one returned.
    for (const int next : {3, 4}) {
      Journal journal(folder.path);
      EXPECT_EQ(journal.All<int>(""), (next == 3 ? std::vector{1, 1} : std::vector{1, 1, 3}));
      journal.Put("c", next);
      journal.Commit();
    }
  }
}

TEST(Journal, ItsFileDoesNotGrowForEverAndServesOneAtATime) {
  const TestFolder folder;
  {
    Journal journal(folder.path);
    for (char letter = 'a'; letter <= 'z'; ++letter) {
      // 26 values of 200,000 letters make 5.2 million bytes, while only the last one counts. A
      // file below 2,000,000 shows that replaced values are dropped along the way.
      journal.Put("profile", std::string(200'000, letter));
      journal.Commit();
    }
    // The outer journal is still open here, so a second one on its folder must be refused. The
    // block ends before the folder is opened again below.
    EXPECT_THROW(Journal(folder.path).Text("profile"), std::runtime_error);
  }
  EXPECT_LT(std::filesystem::file_size(folder.path / "journal"), 2'000'000u);
  EXPECT_EQ(std::filesystem::status(folder.path / "journal").permissions(), std::filesystem::perms(0600));
  EXPECT_EQ(Journal(folder.path).Get<std::string>("profile").back(), 'z');
}

TEST(Journal, ACallThatTheDiskRefusesFailsAndChangesNothing) {
  const TestFolder folder;
  const LocalBackend server({.folder = folder.path});
  TestPlayer ann(server.Address(), "ann");
  std::filesystem::rename(folder.path / "journal", folder.path / "aside");
  // Each write to /dev/full fails as on a full disk. The link takes the journal's name, so it is
  // met by a server that opens its file by that name.
  std::filesystem::create_symlink("/dev/full", folder.path / "journal");
  EXPECT_THROW(ann.Grant(Some(5)), TransportException);
  std::filesystem::rename(folder.path / "aside", folder.path / "journal");
  ann.Grant(Some(1));
  // An amount of 1, not 6, shows that the refused grant of 5 left nothing behind, in memory
  // either.
  EXPECT_EQ(server.Amount(ann.id, "Crystal"), 1);
}

// The real program, until it is killed.
struct ServerProgram {
  explicit ServerProgram(const std::string& data) {
    // The program is looked for beside the test's own binary. Its content path is relative, so the
    // test has to run in the folder that holds content/backend.
    const std::string program = std::filesystem::canonical("/proc/self/exe").replace_filename("local_backend");
    const char* arguments[] = {program.c_str(), "--port",          "0",    "--data", data.c_str(),
                               "--content",     "content/backend", nullptr};
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("No pipe");
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, ends[1], STDOUT_FILENO);
    const int error = posix_spawn(&id, arguments[0], &files, nullptr, const_cast<char**>(arguments), environ);
    posix_spawn_file_actions_destroy(&files);
    // Without closing this end, the read below would wait for ever if the program ended without a
    // line, as the pipe would still have a writer.
    close(ends[1]);
    // The first line that the program prints is its address. Control() appends to it directly, so
    // it has to end with a slash.
    for (char letter; read(ends[0], &letter, 1) == 1 && letter != '\n';) address += letter;
    close(ends[0]);
    if (error != 0) throw std::runtime_error("Cannot start " + program);
  }
  ~ServerProgram() {
    kill(id, SIGKILL);
    // Waiting makes sure that the old process is gone, and its hold on the journal with it, before
    // another one starts on the same folder.
    waitpid(id, nullptr, 0);
  }
  Json Control(const std::string& name, const Json& arguments) const {
    return Json::Parse(BlockingHttpClient().Perform({address + "control/" + name, "POST", arguments.Write()}).body);
  }

  pid_t id = 0;
  std::string address;
};

TEST(LocalBackendProgram, WhatItHasAnsweredSurvivesAKill) {
  const TestFolder folder;
  std::optional<ServerProgram> program(folder.path);
  TestPlayer ann(program->address, "ann");  // whose first token must stay good
  int answered = 0;
  // emplace() destroys the old program before it starts the next one. The address is taken anew,
  // since port 0 lets the system choose another each time.
  for (int round = 0; round < 5; ++round, program.emplace(folder.path), ann.address = program->address) {
    ann.Grant(Some(1));
    const Json kept = program->Control("player", Json::Object({{"id", ann.id.Text()}}));
    const int crystals = kept.At("inventory").At("primary").At("goods").Items().at(0).At("amount").Int();
    // If 40 grants were answered, the one above makes 41. The kill may have struck after another
    // was written but before its answer left, which makes 42.
    EXPECT_GE(crystals, answered + 1);
    EXPECT_LE(crystals, answered + 2);  // with one whose answer did not get out
    answered = crystals;

    // The thread is joined at the end of the round, before emplace() replaces the program whose id
    // it uses.
    const std::jthread killer([&] {
      std::this_thread::sleep_for(std::chrono::milliseconds(10 + 3 * round));
      kill(program->id, SIGKILL);
    });
    // The count rises only after Grant() has returned, so a grant cut off by the kill is not
    // counted.
    EXPECT_THROW(for (; answered < 100'000; ++answered) ann.Grant(Some(1)), TransportException);
  }
}

TEST(LocalBackendProgram, ItIsControlledOverHttp) {
  const TestFolder folder;
  const ServerProgram program(folder.path);
  TestPlayer ann(program.address, "ann");
  // With "acts" the grant is carried out although its answer is a 401. The goods looked up below
  // therefore hold one item.
  program.Control("fail", Json::Object({{"method", "grant"}, {"how", "answer"}, {"status", 401}, {"acts", true}}));
  EXPECT_THROW(ann.Grant(Some(1)), UnauthorizedException);
  EXPECT_TRUE(program.Control("calls", Json::Object({{"method", "grant"}})).Items().at(0).At("acted").Bool());
  const Json inventory = program.Control(
      "perform", Json::Object({{"id", ann.id.Text()}, {"name", "tallyhold/InventoryService/retrieve"}}));
  EXPECT_EQ(inventory.At("UserInventory").At("primary").At("goods").Items().size(), 1u);
  program.Control("clock", Json::Object({{"seconds", 2 * 24 * 3600}}));
  EXPECT_THROW(ann.Grant(Some(1)), UnauthorizedException);
}

}  // namespace
}  // namespace lumora::backend
