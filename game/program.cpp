#include "game/program.h"

#include <sys/stat.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>

#include "base/files.h"
#include "engine/assets/assets.h"
#include "engine/device/claimed_folder.h"
#include "engine/device/device.h"
#include "engine/native/openal_sound.h"
#include "engine/sound/media.h"
#include "engine/time/frame_pace.h"
#include "game/back_ends/chosen_backend.h"
#include "game/command_line.h"
#include "game/game.h"
#include "game/tester_start.h"
#include "game/tool_run.h"

namespace lumora {
namespace {

// Counts the frames.
void Play(Game& game, const CommandLine& options, int64_t& frame) {
  World& world = game.world;
  FramePace& pace = world.Use<FramePace>();
  for (; frame != options.frames && !world.IsQuitting(); ++frame) {
    game.window->ReadEvents();
    if (options.headless) {
      game.Sdk().Settle(std::chrono::milliseconds(16));  // don't outrun the network
      world.Step(FramePace::FrameTime);
    } else {
      pace.Step();
    }
  }
}

// The device saves what is left while all that this takes is still there.
struct EndOfDevice {
  ~EndOfDevice() { Device::Current() = Device(); }
};

// Who only looks at the folder, or plays as a guest (game/tool_run.h), may do so beside a running game.
bool ChangesProgress(const CommandLine& options) {
  return !options.listsNotifications && (options.profile != CommandLine::ToolsProfile || !options.loadSnapshot.empty());
}

int Run(const CommandLine& options, const ModuleLibraries& modules) {
  if (options.headless) setenv("SDL_VIDEODRIVER", "offscreen", 1);
  const std::filesystem::path data =
      options.data.empty() ? Device::DefaultDataFolder() : std::filesystem::path(options.data);
  const auto claim = ChangesProgress(options) ? std::make_unique<ClaimedFolder>(data) : nullptr;
  const EndOfDevice end;
  Device& device = Device::Current();
  device.KeepDataIn(data);
  device.shippedFiles = Device::FindShippedFiles();
  device.ReadMachine();

  if (options.listsNotifications) return ListNotifications(), 0;
  PrepareForTesters(options);
  const ToolRun tool(options);
  const ChosenBackend backend(options.backend);
  std::shared_ptr<Screen> screen;
  bool startsAnew = true;
  for (int64_t frame = 0; startsAnew;) {
    Game game({.profile = options.profile,
               .modules = modules,
               .window = Window::Options{.size = options.size, .screen = screen},
               .backend = backend.Address(),
               .monitoringPasswordHash = options.console});
    World& world = game.world;
    screen = game.window->GetScreen();
    tool.Begin(world);
    world.Use<Assets>().usesThreads = !options.headless;
    if (!options.headless) world.Use<Sound>().output = OpenAlSound::Speakers();
    Play(game, options, frame);
    startsAnew = world.IsStartingAnew();
    const bool shotFailed =
        !startsAnew && !options.shot.empty() && !WriteFile(options.shot, game.window->Shoot()->EncodePng());
    if (!game.Quit()) throw std::runtime_error("The player's progress is not saved");
    if (shotFailed) throw std::runtime_error("Cannot write " + options.shot);
  }
  return 0;
}

}  // namespace

int RunProgram(int count, char** arguments, Audience audience, ModuleLibraries modules) {
  umask(0077);  // no other user of the machine reads what the game writes
  const auto options = CommandLine::Read({arguments + 1, arguments + count}, audience);
  if (!options) {
    std::fprintf(stderr, "%s\n", CommandLine::Usage);
    if (audience == Audience::Testers) std::fprintf(stderr, "%s\n", CommandLine::TesterUsage);
    return 2;
  }
  try {
    return Run(*options, modules);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}

}  // namespace lumora
