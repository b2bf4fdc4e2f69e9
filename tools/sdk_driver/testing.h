#pragma once
#include <gmock/gmock.h>

#include <optional>
#include <string>
#include <vector>

#include "backend/local/local_backend.h"
#include "base/test_program.h"
#include "base/text.h"
#include "sdk/testing.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {

// For tests: a data folder, on which the real program runs from its first verb on.
//
//   DrivenPhone ann(server, {"init", "login"});
//   EXPECT_EQ(ann("inventory"), "nothing");
class DrivenPhone {
 public:
  using Lines = std::vector<std::string>;
  static constexpr char Dead[] = "the program has ended";  // in place of an answer

  explicit DrivenPhone(const LocalBackend& server, const Lines& first = {"init", "login"}) : backend(server.Address()) {
    Do(first);
  }
  ~DrivenPhone() { Quit(); }

  const TestFolder folder;
  std::string backend;  // for the next start

  std::string operator()(const std::string& line) {
    Program().WriteLine(line);
    const std::string answer = program->ReadLine().value_or(Dead);
    hasFailed |= answer.starts_with(Failure);
    return answer;
  }
  // Verbs that must not fail.
  void Do(const Lines& lines) {
    for (const std::string& line : lines) {
      const std::string answer = (*this)(line);
      EXPECT_FALSE(answer.starts_with(Failure) || answer == Dead) << line << ": " << answer;
    }
  }
  Guid Player() { return Guid::Parse((*this)("player")).value_or(Guid()); }

  // The run must have logged no error, and the sanitizers must have found nothing.
  void Quit() {
    if (!program) return;
    EXPECT_EQ((*this)("errors"), "none");
    EXPECT_EQ(End(), int{hasFailed});
  }
  void Restart(const Lines& first = {"init", "login"}) {
    Quit();
    Do(first);
  }
  void Reinstall() {
    Quit();
    std::filesystem::remove_all(folder.path / "files");
  }

  TestProgram& Program() {
    if (program) return *program;
    hasFailed = false;
    return program.emplace("sdk_driver", Lines{"--data", folder.path, "--backend", backend},
                           TestProgram::Start::Copied);
  }
  int End() {
    const int status = program->Wait();
    program.reset();
    return status;
  }

  int Transactions(bool areConfirmed) const {
    Device device;
    device.persistentData = folder.path / "files";
    return std::ranges::count(LocalStore(device).Transactions(), areConfirmed, &LocalStore::Transaction::isConfirmed);
  }

 private:
  std::optional<TestProgram> program;
  bool hasFailed = false;
};

struct DriverTest : testing::Test {
  // For the server and these phones alike.
  void PassHours(int hours, std::initializer_list<DrivenPhone*> phones) {
    server.MoveClock(std::chrono::hours(hours));
    for (DrivenPhone* phone : phones) phone->Do({"shift-clock " + std::to_string(hours)});
  }
  std::string InHours(int hours) const { return (server.Now() + std::chrono::hours(hours)).IsoText(); }

  // What the server keeps of a phone's player.
  Json Kept(DrivenPhone& phone, const char* what) const { return server.Player(phone.Player()).At(what); }
  int Counted(DrivenPhone& phone, const char* item, const char* bucket = "@") const {
    return server.Amount(phone.Player(), item, bucket);
  }

  LocalBackend server{{}};
};

}  // namespace lumora::driver
