#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cerrno>
#include <mutex>
#include <vector>

#include "base/test_disk.h"
#include "game/killed/test_power.h"
#include "sdk/core/persistence/saved_files.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

// One and two are saved together, now and then with a rare one, and three behind them: again and again, while others
// are on their way home, so that the log begins anew all the time, but for when there is no room. The power fails
// before each wait for the disk.
TEST(PowerCuts, LeaveWhatWasSyncedAndWhatBelongsTogether) {
  const TestFolder folder, copies;
  const std::filesystem::path files = folder.path / "files";
  std::filesystem::create_directories(files);
  std::recursive_mutex changing;  // and what follows
  PowerCuts power(files);
  int saved = 0, synced = 0, cuts = 0;
  const auto open = [&](const std::filesystem::path& place) {
    return std::make_unique<SavedFiles>(place, place / "log.qv", [&](auto&, auto& write) {
      const std::lock_guard lock(changing);
      return write();
    });
  };
  const BeforeSync cutting([&](int file) {
    if (!power.IsOurs(file)) return 0;
    const std::lock_guard lock(changing);
    const std::filesystem::path copy = copies.path / std::to_string(++cuts);
    power.Leave(copy, cuts % 3 ? cuts : 0);
    const auto left = open(copy);
    const auto numberIn = [&](const char* name) { return std::stoi(left->Read(copy / name).value_or("0")); };
    const int one = numberIn("one.qv");
    EXPECT_TRUE(synced <= one && one <= saved) << "cut " << cuts << ": " << one << " of " << synced << " to " << saved;
    EXPECT_EQ(numberIn("two.qv"), one) << "cut " << cuts;
    EXPECT_EQ(numberIn("rare.qv"), one - one % 20) << "cut " << cuts;
    EXPECT_THAT(numberIn("three.qv"), testing::AnyOf(one, one - 1)) << "cut " << cuts;
    const bool isFreshLog =
        std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file)).extension() == ".new";
    if (isFreshLog && cuts % 2) return ENOSPC;
    power.Note(file);
    return 0;
  });
  const auto device = open(files);
  for (int number = 1; number <= 300; ++number) {
    const std::string text = std::to_string(number) + std::string(5000, ' ');
    std::unique_lock lock(changing);
    saved = number;
    std::vector<SavedFiles::Change> together{{files / "one.qv", text}, {files / "two.qv", text}};
    if (number % 20 == 0) together.push_back({files / "rare.qv", text});
    ASSERT_TRUE(device->Write(together));
    ASSERT_TRUE(device->Write({{files / "three.qv", text}}));
    lock.unlock();
    if (number % 5) continue;
    ASSERT_TRUE(device->Sync());
    lock.lock();
    synced = number;
  }
}

}  // namespace
}  // namespace lumora
