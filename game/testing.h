#pragma once
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <string>
#include <utility>

#include "base/log_recorder.h"
#include "engine/device/device.h"
#include "engine/services/container.h"
#include "game/game.h"
#include "sdk/testing.h"
#include "sdk/whole/api_controller.h"

namespace lumora {

// For tests: the whole game with its real content, stepped by hand. The device's clock shows the game's own time. An
// error in the log fails the test.
class GameTest : public testing::Test {
 protected:
  GameTest() {
    Device::Current() = Device();
    Device::Current().shippedFiles = Device::FindShippedFiles();
    Device::Current().persistentData = data.path / "files";
  }
  ~GameTest() override {
    EXPECT_THAT(errors, testing::IsEmpty());
    game.reset();
    Device::Current() = Device();
  }

  void Launch(ModuleLibraries modules = GameModules(), std::string profile = "") {
    game = std::make_unique<Game>(
        GameSetup{.profile = std::move(profile), .modules = std::move(modules), .backend = serverAddress});
    // Whole seconds: levels are dealt by the fraction, so they are the same however many frames the start takes.
    Device::Current().utcNow = [this] {
      const auto seconds = game ? static_cast<int64_t>(game->world.clock.real) : 0;  // the next launch asks, too
      return DateTime(2026, 1, 1).As(DateTime::Kind::Utc) + std::chrono::seconds(seconds);
    };
  }
  // Without a word to the game, but not before what it has handed to its workers is on the disk.
  void Kill() {
    if (game) game->Sdk().Settle();
    game.reset();
  }
  // Without warning to the game that runs. The new one has its whole start-up behind it.
  void Restart() {
    game.reset();
    Launch();
    for (int i = 0; i < 400; ++i) game->world.Step(0.02);
  }
  // One that holds this text has been logged, and is forgiven.
  void ExpectError(const std::string& text) {
    EXPECT_EQ(std::erase_if(errors, [&](const std::string& error) { return error.find(text) != error.npos; }), 1u)
        << text;
  }
  template <class T>
  std::shared_ptr<T> Get(std::string_view id = "") {
    return game->world.PersistentScene().container->Get<T>(id);
  }
  // For a test that expects some.
  std::vector<std::string> TakeErrors() { return std::exchange<std::vector<std::string>>(errors, {}); }

  std::string serverAddress;  // for the next launch; empty for none
  std::unique_ptr<Game> game;

 private:
  const TestFolder data;
  log::Errors errors;
};

}  // namespace lumora
