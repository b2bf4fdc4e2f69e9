/*
 * These tests run the key-value store, the device and downloads against real files in a folder of
 * their own. Persistence is checked by opening the same path again with a second object, and a
 * later frame is made by stepping a World by hand.
 */
#include "engine/device/device.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "base/files.h"
#include "base/log.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

struct DeviceTest : ::testing::Test {
  DeviceTest() { log::SetPrinting(false); }
  ~DeviceTest() override {
    log::SetPrinting(true);
    std::filesystem::remove_all(folder);
  }
  // The process id keeps test runs that share a temporary folder from deleting each other's files.
  const std::filesystem::path folder =
      std::filesystem::path(::testing::TempDir()) / ("lumora_device_test" + std::to_string(getpid()));
};

TEST_F(DeviceTest, TheStoreOutlivesTheProgram) {
  const auto file = folder / "store.json";
  {
    // The inner scope ends this store before the next one opens the file, as between two runs of a
    // program.
    KeyValueStore store(file);
    store.SetText("preloaderConfig", R"({"BackgroundText": null})");
    store.SetInt("ENABLE_LOGGING_ON_START", 1);
    store.SetInt("gone", 1);
    store.Delete("gone");
  }
  const KeyValueStore store(file);
  EXPECT_EQ(store.GetText("preloaderConfig"), R"({"BackgroundText": null})");
  EXPECT_EQ(store.GetInt("ENABLE_LOGGING_ON_START"), 1);
  // The fallback is answered for a value of another type; nothing is converted.
  EXPECT_EQ(store.GetInt("preloaderConfig", 5), 5) << "it is a text";
  EXPECT_FALSE(store.Has("gone"));
}

TEST_F(DeviceTest, EachDataFolderIsADeviceWhoseIdIsOnDiskAtOnce) {
  Device first, again, other;
  first.KeepDataIn(folder / "a");
  const std::string id = first.UniqueId();
  again.KeepDataIn(folder / "a");
  other.KeepDataIn(folder / "b");
  // The first device is still alive here, so its id cannot have waited for a destructor to be
  // written.
  EXPECT_EQ(again.UniqueId(), id);
  EXPECT_NE(other.UniqueId(), id);
}

TEST_F(DeviceTest, TheMachineTellsItsFacts) {
  Device device;
  device.ReadMachine();
  // The pattern must match the whole text and allows no quotation mark, so the quotes around the
  // distribution's name have to be gone.
  EXPECT_THAT(device.operatingSystem, ::testing::MatchesRegex("Linux [0-9][^\"]*"));
  EXPECT_GT(device.memoryMegabytes, 256);
  EXPECT_LT(device.memoryMegabytes, 1 << 24);
  EXPECT_LT(device.processorMegahertz, 10'000);
}

TEST_F(DeviceTest, ABrokenStoreIsKeptAside) {
  const auto file = folder / "store.json";
  // One text is cut off, the other is valid JSON but no object. The second round also shows that a
  // newer broken file replaces the one kept aside before.
  for (const std::string broken : {"{\"coins\": 5", "[1]"}) {
    WriteFile(file, broken);
    {
      KeyValueStore store(file);
      EXPECT_FALSE(store.Has("coins"));
      store.SetInt("coins", 1);
    }
    EXPECT_EQ(ReadFile(folder / "store.json.broken"), broken);
    EXPECT_EQ(KeyValueStore(file).GetInt("coins"), 1);
  }
  // A fraction is not cut down to 1: it counts as no integer, and the fallback 7 comes back.
  WriteFile(file, R"({"coins": 1.5})");
  EXPECT_EQ(KeyValueStore(file).GetInt("coins", 7), 7);
}

TEST_F(DeviceTest, DownloadsAnswerInALaterFrame) {
  World world;
  WriteFile(folder / "avatar", "picture");
  std::vector<std::string> answers;
  const auto note = [&](const WebAnswer& answer) {
    answers.push_back(answer.error.empty() ? answer.body : "error: " + answer.error);
  };
  Download(world, "file://" + (folder / "avatar").string(), note);
  Download(world, folder / "nothing", note);
  Download(world, "https://example.org/avatar", note);
  // Even a request that fails without any waiting must not call back from inside Download.
  EXPECT_TRUE(answers.empty());
  world.Step(0.02);
  EXPECT_THAT(answers, ::testing::ElementsAre("picture", "error: cannot read " + (folder / "nothing").string(),
                                              "error: there is no connection"));
}

}  // namespace
}  // namespace lumora
