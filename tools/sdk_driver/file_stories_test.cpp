/*
 * Follows one delayed config file from its first, broken download to its removal. Publish puts a
 * configuration and its 3000-byte picture into the server's store and promotes it; the test then
 * drives a phone by verbs and compares the answers. The same phone serves throughout, so each step
 * rests on what the one before left on the device.
 */
#include "sdk/content/config/testing.h"
#include "tools/sdk_driver/testing.h"

namespace lumora::driver {
namespace {

struct FileStory : DriverTest {
  void Publish(uint32_t version, const std::string& location) {
    const std::string picture(3000, 'p');
    const Json values = Json::Object({{"sky", ConfigBinary("sky.png", location, ContentStore::Sha256(picture), true)}});
    server.Store().PutConfig(version, {ConfigDocument(values, version).Write(), {{location, picture, true}}});
    server.Store().PromoteConfig(version);
  }
};

TEST_F(FileStory, ADelayedFileGoesOnAfterARestartAndLeavesWithItsConfiguration) {
  Publish(4'000'000'001, "sky/1");
  DrivenPhone ann(server, {"init", "apply-config"});
  EXPECT_EQ(ann("file-status sky"), "NotDownloaded, 0 of 0 bytes");
  server.FailNext("sky/1", LocalBackend::Fault::HalfBody().AfterActing());
  EXPECT_THAT(ann("fetch-file sky"), testing::HasSubstr("(downloaded: 1500, total: 3000)"));
  EXPECT_EQ(ann("file-status sky"), "DownloadInProgress, 1500 of 3000 bytes");

  ann.Restart({"watch-files", "init-threaded", "wait 1"});
  EXPECT_EQ(ann("file sky"), "3000 bytes");
  // The half that had arrived outlived the restart, so only the bytes from 1500 on are asked for.
  EXPECT_EQ(server.Calls("sky/1").back().body, "bytes=1500-");
  EXPECT_EQ(ann("delete-file sky"), "yes");
  EXPECT_EQ(ann("stored-files"), "none");
  EXPECT_EQ(ann("fetch-file sky"), "3000 bytes");

  Publish(4'000'000'002, "sky/2");
  ann.Do({"shift-clock 25", "wait 1"});  // it looks for news once a day
  ann.Restart({"watch-files", "init-threaded"});
  EXPECT_EQ(ann("news"), "file sky/1 removed");
  EXPECT_EQ(ann("stored-files"), "none");
}

}  // namespace
}  // namespace lumora::driver
