#include "game/tester_start.h"

#include <gmock/gmock.h>

#include "base/files.h"
#include "engine/device/device.h"
#include "engine/device/notification_service.h"
#include "game/command_line.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

TEST(TesterStart, ASnapshotHoldsAllThatBelongsToTheGamesState) {
  const TestFolder data;
  Device& device = Device::Current();
  const auto state = [&] {
    std::string text;
    for (const char* file : {"files/userInventory.qv", "files/purchaseHistory.qv", "backend/journal"})
      text += ReadFile(data.path / file).value_or("nothing") + ", ";
    return text + std::to_string(device.notifications->Shown().size()) + " reminders";
  };
  const auto play = [&](const char* crystals) {
    device.KeepDataIn(data.path);
    device.notifications->Post({.text = "Come back!"}, "");
    device.notifications->Save();
    for (const char* file : {"files/userInventory.qv", "backend/journal"}) WriteFile(data.path / file, crystals);
  };
  play("20");
  const std::string before = state();
  PrepareForTesters({.saveSnapshot = "at first"});
  play("70");
  WriteFile(data.path / "files/purchaseHistory.qv", "50");
  PrepareForTesters({.loadSnapshot = "at first"});
  EXPECT_EQ(before, "20, nothing, 20, 1 reminders");
  EXPECT_EQ(state(), before);
  Device::Current() = Device();
}

}  // namespace
}  // namespace lumora
