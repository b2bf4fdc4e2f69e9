// lumora [--headless] [--size WIDTHxHEIGHT] [--frames COUNT] [--shot PICTURE.png] [--data FOLDER]
//
//   --headless   without a screen; every frame lasts a sixtieth of a second, however long it takes to draw
//   --frames     ends after so many frames
//   --shot       writes what the last frame shows
//   --data       keeps the player's data there instead of in the usual place
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <thread>

#include "base/files.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/native/openal_sound.h"
#include "engine/native/window.h"
#include "engine/sound/media.h"
#include "game/game.h"

namespace lumora {
namespace {

constexpr double FrameTime = 1.0 / 60;

struct Options {
  bool headless = false;
  Vec2 size;
  long frames = -1;  // no end
  std::string shot;
  std::string data;
};

std::optional<Options> Read(int count, char** arguments) {
  Options options;
  for (int i = 1; i < count; ++i) {
    const std::string_view option = arguments[i];
    const char* value = i + 1 < count ? arguments[i + 1] : nullptr;
    if (option == "--headless") {
      options.headless = true;
      continue;
    }
    if (!value) return std::nullopt;
    ++i;
    if (option == "--size") {
      if (std::sscanf(value, "%fx%f", &options.size.x, &options.size.y) != 2) return std::nullopt;
    } else if (option == "--frames") {
      options.frames = std::atol(value);
    } else if (option == "--shot") {
      options.shot = value;
    } else if (option == "--data") {
      options.data = value;
    } else {
      return std::nullopt;
    }
  }
  return options;
}

void Play(World& world, Window& window, const Options& options) {
  using Clock = std::chrono::steady_clock;
  const auto frameTime = std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(FrameTime));
  Clock::time_point last = Clock::now() - frameTime;
  for (long frame = 0; frame != options.frames && !world.IsQuitting(); ++frame) {
    window.ReadEvents();
    if (options.headless) {
      world.Step(FrameTime);
      continue;
    }
    const Clock::time_point now = Clock::now();
    world.Step(std::chrono::duration<double>(now - last).count());
    last = now;
    std::this_thread::sleep_until(now + frameTime);  // a frame that nothing changed in does not wait for the screen
  }
}

int Run(const Options& options) {
  if (options.headless) setenv("SDL_VIDEODRIVER", "offscreen", 1);
  Device& device = Device::Current();
  device.KeepDataIn(options.data.empty() ? Device::DefaultDataFolder() : std::filesystem::path(options.data));
  device.shippedFiles = Device::FindShippedFiles();

  Game game;
  World& world = game.world;
  Window window(world, {.size = options.size});
  if (!options.headless) {
    world.Use<Sound>().output = OpenAlSound::Speakers();
    world.Use<Assets>().usesThreads = true;
  }
  const auto save = [&device] {
    device.store->Save();
    ApiController* sdk = ApiController::Current();
    if (sdk && sdk->IsInit()) sdk->SaveProfile();  // an earlier attempt may have found the disk full
  };
  // A phone may end the game at any time from then on.
  const Subscription leaving = world.focusChanged.On([&save](bool focused) {
    if (!focused) save();
  });
  Play(world, window, options);
  if (!options.shot.empty() && !WriteFile(options.shot, window.Shoot()->EncodePng()))
    throw std::runtime_error("Cannot write " + options.shot);
  world.Quit();
  save();
  return 0;
}

}  // namespace
}  // namespace lumora

int main(int count, char** arguments) {
  const auto options = lumora::Read(count, arguments);
  if (!options) {
    std::fprintf(stderr,
                 "lumora [--headless] [--size WIDTHxHEIGHT] [--frames COUNT] [--shot PICTURE.png] [--data FOLDER]\n");
    return 2;
  }
  try {
    return lumora::Run(*options);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
