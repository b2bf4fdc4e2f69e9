#include "sdk/monitoring/testing/qv_snapshot.h"

#include <gmock/gmock.h>

#include <map>

#include "base/log_recorder.h"
#include "base/zip.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;
using Files = std::map<std::string, std::string>;

class Snapshots : public testing::Test {
 protected:
  Snapshots() { Device::Current().KeepDataIn(folder.path); }
  ~Snapshots() override { Device::Current() = Device(); }

  fs::path PathOf(const std::string& name) const { return Device::Current().persistentData / name; }
  void Put(const Files& files) const {
    for (const auto& [name, content] : files) ASSERT_TRUE(WriteFile(PathOf(name), content));
  }
  Files All() const {
    Files all;
    for (const auto& entry : fs::recursive_directory_iterator(PathOf("")))
      if (entry.is_regular_file()) all[fs::relative(entry, PathOf(""))] = *ReadFile(entry);
    return all;
  }
  static void PutArchive(const std::string& name, const std::string& bytes) {
    QVSnapshot::CheckDirectoryValid();
    ASSERT_TRUE(WriteFile(QVSnapshot::GetFullPath(name), bytes));
  }

  log::Recorder quiet;
  TestFolder folder;
};

TEST_F(Snapshots, BringBackTheStatesAndLeaveAllElseAsItIs) {
  Put({{"context.qv", "old"}, {"analytics.version", "3"}, {"context.qv.backup", "old"}, {"deeper/flow.qv", "old"}});
  QVSnapshot::SaveSnapshot("before");
  Put({{"context.qv", "new"}, {"analytics.version", "4"}, {"context.qv.backup", "new"}, {"deeper/flow.qv", "new"}});
  Put({{"coupons.qv", "new"}, {"unfinishedSave.qv", R"({"context.qv":"newer"})"}});

  EXPECT_TRUE(QVSnapshot::LoadSnapshot("before"));
  EXPECT_EQ(All(), (Files{{"context.qv", "old"},
                          {"analytics.version", "3"},
                          {"context.qv.backup", "new"},
                          {"deeper/flow.qv", "new"},
                          {"coupons.qv", "new"}}));
  EXPECT_FALSE(QVSnapshot::LoadSnapshot("after"));
}

TEST_F(Snapshots, HoldAllEventsThatWait) {
  Put({{"analytics.qv", "1-100"}, {"analytics/1.qv", "101-200"}, {"analytics/last.qv", "201"}});
  const Files before = All();
  QVSnapshot::SaveSnapshot("offline for weeks");
  Put({{"analytics.qv", "101-200"}, {"analytics/2.qv", "201-300"}, {"analytics/last.qv", "301"}});
  EXPECT_TRUE(QVSnapshot::LoadSnapshot("offline for weeks"));
  EXPECT_EQ(All(), before);
}

TEST_F(Snapshots, AreKeptReplacedRenamedAndRemovedByName) {
  QVSnapshot::SaveSnapshot("fresh install");  // without any file
  Put({{"flow.qv", "1"}});
  QVSnapshot::SaveSnapshot("level 5");
  Put({{"flow.qv", "2"}});
  QVSnapshot::SaveSnapshot("level 5");
  QVSnapshot::SaveSnapshot("odd.snp.name");
  EXPECT_EQ(QVSnapshot::GetAllSnapshots(), (std::vector<std::string>{"fresh install", "level 5", "odd.name"}));

  EXPECT_FALSE(QVSnapshot::RenameSnapshot("level 5", "fresh install"));
  EXPECT_FALSE(QVSnapshot::RenameSnapshot("level 6", "level 7"));
  EXPECT_TRUE(QVSnapshot::RenameSnapshot("level 5", "level 6"));
  Put({{"flow.qv", "3"}});
  EXPECT_FALSE(QVSnapshot::LoadSnapshot("level 5"));
  EXPECT_TRUE(QVSnapshot::LoadSnapshot("fresh install"));
  EXPECT_EQ(All(), (Files{{"flow.qv", "3"}}));
  EXPECT_TRUE(QVSnapshot::LoadSnapshot("level 6"));
  EXPECT_EQ(All(), (Files{{"flow.qv", "2"}}));

  EXPECT_TRUE(QVSnapshot::RemoveSnapshot("level 6"));
  EXPECT_FALSE(QVSnapshot::RemoveSnapshot("level 6"));
  EXPECT_FALSE(QVSnapshot::IsSnapshotExists("level 6"));
}

TEST_F(Snapshots, ThatAreDamagedOrPointElsewhereChangeNothing) {
  const Files before{{"context.qv", "mine"}, {"flow.qv", "mine"}};
  Put(before);
  std::string damaged = WriteZip({{"context.qv", "theirs", false}, {"flow.qv", "theirs", false}});
  damaged[damaged.rfind("theirs")] = 'T';
  PutArchive("damaged", damaged);
  PutArchive("text", "this is no archive");
  for (const char* name : {"../store.json", "/tmp/flow.qv", "..\\flow.qv", "folder/", ".."})
    PutArchive("elsewhere " + std::to_string(QVSnapshot::GetAllSnapshots().size()),
               WriteZip({{"context.qv", "theirs"}, {name, "theirs"}}));

  ASSERT_EQ(QVSnapshot::GetAllSnapshots().size(), 7u);
  for (const std::string& name : QVSnapshot::GetAllSnapshots()) {
    EXPECT_FALSE(QVSnapshot::LoadSnapshot(name)) << name;
    EXPECT_EQ(All(), before) << name;
  }
}

// What no snapshot holds would stop the restoring after the first file.
TEST_F(Snapshots, ThatHoldOtherThingsThanStatesChangeNothing) {
  const Files before{{"context.qv", "mine"}, {"deeper/flow.qv", "mine"}};
  Put(before);
  std::string twice = WriteZip({{"context.qv", "theirs"}, {"contest.qv", "theirs"}});
  for (size_t at; (at = twice.find("contest")) != twice.npos;) twice.replace(at, 7, "context");
  PutArchive("twice", twice);
  for (const char* name : {"deeper", "restoring"}) PutArchive(name, WriteZip({{"context.qv", "theirs"}, {name, "-"}}));
  for (const std::string& name : QVSnapshot::GetAllSnapshots()) {
    EXPECT_FALSE(QVSnapshot::LoadSnapshot(name)) << name;
    EXPECT_EQ(All(), before) << name;
  }
}

TEST_F(Snapshots, TakeOnlyBareNames) {
  Put({{"flow.qv", "1"}});
  QVSnapshot::SaveSnapshot("good");
  for (const std::string name : {"", ".", "..", "../good", "a/good", "/tmp/good", "a\\good"}) {
    EXPECT_THROW(QVSnapshot::SaveSnapshot(name), std::invalid_argument) << name;
    EXPECT_FALSE(QVSnapshot::RenameSnapshot("good", name)) << name;
    EXPECT_FALSE(QVSnapshot::LoadSnapshot(name) || QVSnapshot::RemoveSnapshot(name)) << name;
  }
  EXPECT_EQ(QVSnapshot::GetAllSnapshots(), std::vector<std::string>{"good"});
}

TEST_F(Snapshots, KeepTheOlderOneWhenTheNewCannotBeWritten) {
  Put({{"flow.qv", "1"}});
  QVSnapshot::SaveSnapshot("good");
  Put({{"flow.qv", "2"}});
  fs::create_directory(QVSnapshot::GetFullPath("good").string() + ".new");  // in the way of the fresh file
  EXPECT_THROW(QVSnapshot::SaveSnapshot("good"), std::runtime_error);
  EXPECT_TRUE(QVSnapshot::LoadSnapshot("good"));
  EXPECT_EQ(All(), (Files{{"flow.qv", "1"}}));
}

TEST_F(Snapshots, LeadAPlayerBackToWhatHeHad) {
  TestDevice phone;
  Device::Current().persistentData = phone.device.persistentData;
  phone.Launch();
  const auto coin = QVInventoryItems::GetItemByName("Coin");
  const auto coins = [&] { return QVInventory::GetItemAmount(coin); };
  QVInventory::GrantItems({coin, 5});
  phone.Quit();
  QVSnapshot::SaveSnapshot("five coins");

  phone.Launch();
  QVInventory::GrantItems({coin, 7});
  EXPECT_EQ(coins(), 12);
  phone.Quit();
  EXPECT_TRUE(QVSnapshot::LoadSnapshot("five coins"));
  phone.Launch();
  EXPECT_EQ(coins(), 5);
}

}  // namespace
}  // namespace lumora
