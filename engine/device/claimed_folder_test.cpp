/*
 * Checks on the real file system who gets a data folder and who is refused. Each test has a folder
 * with a new name. Claims that need fewer rights or a violent end run in the child process of
 * EXPECT_EXIT, so the test program keeps its own rights and lives on.
 */
#include "engine/device/claimed_folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <csignal>
#include <iostream>

#include "base/files.h"
#include "base/guid.h"
#include "engine/device/device.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

struct DataFolders : testing::Test {
  ~DataFolders() override {
    // A test may have taken all rights from the folder, and then its content could not be removed.
    fs::permissions(folder, fs::perms::owner_all);
    fs::remove_all(folder);
  }
  static fs::perms OthersMay(const fs::path& path) {
    return fs::status(path).permissions() & (fs::perms::group_all | fs::perms::others_all);
  }
  const fs::path folder = fs::path(testing::TempDir()) / ("claimed_" + Guid::New().Text());
};

// Root may read everything, until it gives that up.
TEST_F(DataFolders, AreRefusedWhenAFileInThemMayNotBeRead) {
  { const ClaimedFolder claim(folder); }
  const fs::path file = folder / Device::FilesFolder / "savedByRoot.qv";
  WriteFile(file, "");
  fs::permissions(file, fs::perms::none);
  const auto claimWithoutPrivileges = [&] {
    __user_cap_header_struct header{_LINUX_CAPABILITY_VERSION_3, 0};
    __user_cap_data_struct none[2]{};
    // Without capabilities root is bound by a file's mode like anybody else. The exit code 2 tells
    // a failure here from 1, a claim that succeeded or was refused for another reason.
    if (syscall(SYS_capset, &header, none) != 0) _exit(2);
    try {
      const ClaimedFolder claim(folder);
    } catch (const std::runtime_error& refusal) {
      _exit(std::string_view(refusal.what()).find("may not read") != std::string_view::npos ? 0 : 1);
    }
    _exit(1);
  };
  EXPECT_EXIT(claimWithoutPrivileges(), testing::ExitedWithCode(0), "");
}

TEST_F(DataFolders, BelongToOneProgramUntilItEndsOrIsKilled) {
  {
    const ClaimedFolder claim(folder);
    // flock belongs to the opened file and not to the process, so a second claim within the same
    // program meets the lock, too.
    EXPECT_THROW(ClaimedFolder{folder}, std::runtime_error);
  }
  const auto claimAndDie = [this] {
    const ClaimedFolder claim(folder);
    // No destructor runs after this signal. The system closes the file, and the lock goes with it.
    raise(SIGKILL);
  };
  EXPECT_EXIT(claimAndDie(), testing::KilledBySignal(SIGKILL), "");
  EXPECT_NO_THROW(ClaimedFolder{folder});
}

TEST_F(DataFolders, ThatAreLockedOrNoFoldersAreRefused) {
  fs::create_directory(folder);
  WriteFile(folder / "file", "");
  EXPECT_THROW(ClaimedFolder{folder / "file"}, std::runtime_error);

  fs::permissions(folder, fs::perms::none);
  const auto claimAsAnybody = [this] {
    if (geteuid() == 0 && setuid(65534) != 0) std::abort();  // whom no folder is locked to
    try {
      const ClaimedFolder claim(folder);
    } catch (const std::runtime_error& error) {
      // EXPECT_EXIT compares its pattern with what the child writes to the error stream.
      std::cerr << error.what();
      _exit(1);  // this copy lacks the threads for which the end of the program would wait
    }
  };
  EXPECT_EXIT(claimAsAnybody(), testing::ExitedWithCode(1), "Nothing can be kept in .*: Permission denied");
}

TEST_F(DataFolders, AreClosedToOthersUnlessTheyHoldSomethingElse) {
  ClaimedFolder{folder};
  EXPECT_EQ(OthersMay(folder), fs::perms::none);

  // The letter is there before the claim, so the outer folder is not empty and keeps its rights.
  // The folder "files" in it is closed all the same.
  for (const char* const name : {"shared/letter", "shared/files/credentials.qv"}) WriteFile(folder / name, "");
  fs::permissions(folder / "shared", fs::perms::all);
  ClaimedFolder{folder / "shared"};
  EXPECT_NE(OthersMay(folder / "shared"), fs::perms::none);
  EXPECT_EQ(OthersMay(folder / "shared/files"), fs::perms::none);
}

}  // namespace
}  // namespace lumora
