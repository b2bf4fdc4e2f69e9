#include "backend/local/journal.h"

#include <gtest/gtest.h>

#include <thread>

#include "backend/local/test_player.h"
#include "base/files.h"
#include "base/log_recorder.h"
#include "base/test_program.h"

namespace lumora::backend {
namespace {

TEST(Journal, ACommitThatIsCutShortAnywhereIsThereWholeOrNotAtAll) {
  const TestFolder folder;
  for (const int value : {1, 2}) {
    Journal journal(folder.path);
    journal.Put("a", value);
    journal.Put("b", value);
    journal.Commit();
  }
  const std::string whole = *ReadFile(folder.path / "journal");
  for (size_t size = whole.size() / 2; size < whole.size(); ++size) {
    WriteFile(folder.path / "journal", whole.substr(0, size));
    for (const int next : {3, 4}) {
      Journal journal(folder.path);
      EXPECT_GE(journal.Get<int>("a"), 1);
      EXPECT_EQ(journal.Get<int>("b"), journal.Get<int>("a"));
      EXPECT_EQ(journal.Get<int>("c"), next == 3 ? 0 : 3);
      journal.Put("c", next);
      journal.Commit();
    }
  }
}

TEST(Journal, OneWrongBitCostsNothing) {
  const TestFolder folder;
  const std::filesystem::path file = folder.path / "journal";
  const log::Recorder quiet;
  const auto commit = [&](const std::map<std::string, int>& values) {
    Journal journal(folder.path);
    for (const auto& [key, value] : values) journal.Put(key, value);
    journal.Commit();
  };
  WriteFile(file, "a\t17\n");  // of an older version
  commit({{"b", 3}, {"c", 5}});
  const std::string whole = *ReadFile(file);
  for (size_t i = 0; i < whole.size(); ++i) {
    std::string wrong = whole;
    wrong[i] ^= static_cast<char>(1 << i % 8);
    WriteFile(file, wrong);
    EXPECT_EQ(Journal(folder.path).All<int>(""), (std::vector{17, 3, 5})) << wrong;
  }
}

TEST(Journal, WhatIsDamagedIsSetAsideAndTheRestIsKept) {
  const TestFolder folder;
  const std::filesystem::path file = folder.path / "journal", aside = file.string() + ".damaged";
  const log::Recorder quiet;
  for (const std::string bad : {"", "b", "b\t2\tc", "b\t[2", "b\t\"two\"", "\1\2\t\3"}) {
    SCOPED_TRACE(bad);
    std::filesystem::remove(aside);
    WriteFile(file, "a\t1\n" + bad + "\nc\t3\n");
    for (const int next : {4, 5}) {
      const log::Errors errors;
      Journal journal(folder.path);
      EXPECT_EQ(journal.Find<int>("b"), std::nullopt);
      EXPECT_EQ(journal.All<int>(""), (next == 4 ? std::vector{1, 3} : std::vector{1, 3, 4}));
      journal.Put("d", next);
      journal.Commit();
      EXPECT_EQ(errors.size(), next == 4 ? 1u : 0u) << "it is told once";
    }
    EXPECT_EQ(ReadFile(aside), bad + '\n');
    EXPECT_EQ(std::filesystem::status(aside).permissions(), std::filesystem::perms(0600));
  }
}

TEST(Journal, ItsFileDoesNotGrowForEverAndServesOneAtATime) {
  const TestFolder folder;
  {
    Journal journal(folder.path);
    for (char letter = 'a'; letter <= 'z'; ++letter) {
      journal.Put("profile", std::string(20'000, letter));
      journal.Commit();
      EXPECT_LT(std::filesystem::file_size(folder.path / "journal"), 200'000u);
    }
    EXPECT_THROW(Journal(folder.path).Text("profile"), std::runtime_error);
  }
  EXPECT_EQ(std::filesystem::status(folder.path / "journal").permissions(), std::filesystem::perms(0600));
  EXPECT_EQ(Journal(folder.path).Get<std::string>("profile").back(), 'z');
}

TEST(Journal, SaysOnceWhyItsFolderCannotBeUsed) {
  const TestFolder folder;
  WriteFile(folder.path / "file", "");
  const log::Recorder told;
  Journal journal(folder.path / "file" / "backend");
  for (int call = 0; call < 3; ++call) EXPECT_THROW(journal.Text("profile"), std::runtime_error);
  EXPECT_EQ(told.Text(), "The server cannot answer. Cannot open " + (folder.path / "file/backend").string() + '\n');
}

TEST(Journal, ACallThatTheDiskRefusesFailsAndChangesNothing) {
  const TestFolder folder;
  const LocalBackend server({.folder = folder.path});
  TestPlayer ann(server.Address(), "ann");
  std::filesystem::rename(folder.path / "journal", folder.path / "aside");
  std::filesystem::create_symlink("/dev/full", folder.path / "journal");
  EXPECT_THROW(ann.Grant(Some(5)), TransportException);
  std::filesystem::rename(folder.path / "aside", folder.path / "journal");
  ann.Grant(Some(1));
  EXPECT_EQ(server.Amount(ann.id, "Crystal"), 1);
}

struct ServerProgram : TestProgram {
  explicit ServerProgram(const std::string& data)
      : TestProgram("local_backend", {"--port", "0", "--data", data, "--content", "content/backend"}) {}
  Json Control(const std::string& name, const Json& arguments) const {
    return Json::Parse(BlockingHttpClient().Perform({address + "control/" + name, "POST", arguments.Write()}).body);
  }

  const std::string address = ReadLine().value();
};

TEST(LocalBackendProgram, WhatItHasAnsweredSurvivesAKill) {
  const TestFolder folder;
  std::optional<ServerProgram> program(folder.path);
  TestPlayer ann(program->address, "ann");  // whose first token must stay good
  int answered = 0;
  for (int round = 0; round < 5; ++round, program.emplace(folder.path), ann.address = program->address) {
    ann.Grant(Some(1));
    const Json kept = program->Control("player", Json::Object({{"id", ann.id.Text()}}));
    const int crystals = kept.At("inventory").At("primary").At("goods").Items().at(0).At("amount").Int();
    EXPECT_GE(crystals, answered + 1);
    EXPECT_LE(crystals, answered + 2);  // with one whose answer did not get out
    answered = crystals;

    const std::jthread killer([&] {
      std::this_thread::sleep_for(std::chrono::milliseconds(10 + 3 * round));
      program->Kill();
    });
    EXPECT_THROW(for (; answered < 100'000; ++answered) ann.Grant(Some(1)), TransportException);
  }
}

TEST(LocalBackendProgram, ItIsControlledOverHttp) {
  const TestFolder folder;
  const ServerProgram program(folder.path);
  TestPlayer ann(program.address, "ann");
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
