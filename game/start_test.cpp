#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/device.h"
#include "engine/scenes.h"
#include "framework/contracts/services.h"
#include "framework/preloader_view/preloader_view.h"
#include "game/game.h"

namespace lumora {
namespace {

using testing::IsEmpty;

class Start : public testing::Test {
 protected:
  Start() {
    Device::Current() = Device();
    Device::Current().shippedFiles = Device::FindShippedFiles();
    Device::Current().persistentData = testing::TempDir() + "lumora_start_test";
  }
  ~Start() override {
    std::filesystem::remove_all(Device::Current().persistentData);
    Device::Current() = Device();
  }
  std::vector<std::string> errors;
  Subscription listening = log::OnMainThread([this](const log::Line& line) {
    if (line.level >= log::Level::Error) errors.push_back(line.text);
  });
};

TEST_F(Start, LeadsThroughThePreloaderToTheMap) {
  Game game;
  Scenes& scenes = game.world.Use<Scenes>();
  std::vector<std::string> texts;
  float progress = 0;
  int frames = 0;
  for (; scenes.ActiveName() != "Region01Scene" && frames < 300; ++frames) {
    game.world.Step(0.02);
    const PreloaderView* view = game.world.First<PreloaderView>();
    if (!view) continue;
    progress = std::max(progress, view->progressBar->value);
    const std::string& text = view->progressBarText->text;
    if (texts.empty() || texts.back() != text) texts.push_back(text);
  }
  EXPECT_LT(frames, 300);
  EXPECT_EQ(progress, 100);
  EXPECT_THAT(texts, testing::IsSupersetOf({"Init", "Login", "Applying rebindings"}));
  for (int i = 0; i < 10; ++i) game.world.Step(0.02);
  EXPECT_EQ(game.world.First<PreloaderView>(Include::Inactive), nullptr);
  // EXPECT_THAT(errors, IsEmpty());
}

}  // namespace
}  // namespace lumora
