#include "tests/runs/error_watch.h"

#include <gtest/gtest.h>

#include <thread>

#include "base/log_recorder.h"
#include "tests/players/player.h"

namespace lumora {
namespace {

class WatchedLog : public testing::Test {
 protected:
  log::Recorder quiet;
  ErrorWatch watch;
};

TEST_F(WatchedLog, AnErrorOfAnyThreadDisappoints) {
  log::Warning("Careful");
  EXPECT_NO_THROW(watch.CheckAtLast());
  std::thread([] { log::Exception(std::runtime_error("Boom")); }).join();
  EXPECT_THROW(watch.Check(), Disappointment);
}

TEST_F(WatchedLog, AnAnnouncementStandsForExactlyOneLaterError) {
  watch.Announce("disk is full");
  EXPECT_NO_THROW(watch.Check());
  EXPECT_THROW(watch.CheckAtLast(), Disappointment);
  log::Error("The {0} is full", "The disk is full");
  EXPECT_NO_THROW(watch.CheckAtLast());
  log::Error("The disk is full");
  watch.Announce("disk is full");
  EXPECT_THROW(watch.Check(), Disappointment);
}

}  // namespace
}  // namespace lumora
