#include "game/tool_run.h"

#include <cstdlib>
#include <stdexcept>

#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"
#include "modules/level_tools/level_tools.h"
#include "modules/puzzle/level_configuration.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/view/replays/replay_storage.h"

namespace lumora {
namespace {

LevelTool FileTool(const std::string& file, bool debugs) {
  LevelTool tool{.kind = LevelTool::Kind::File, .debugs = debugs};
  tool.levelNumber = std::max(0, LevelIndexOf(std::filesystem::path(file).stem()));
  tool.readLevel = [file, number = tool.levelNumber, source = puzzle::LevelSource(file)]() mutable {
    try {
      source = puzzle::LevelSource(file);
    } catch (const std::runtime_error& error) {
      log::Error(error.what());  // its author is at work: the level stays as it was
    }
    auto level = source.Make(0);
    level->LevelNumber = number;
    return level;
  };
  return tool;
}

LevelTool ReplayTool(const ReplayStorage& storage, int index) {
  if (const auto replay = storage.GetReplay(index))
    return {.kind = LevelTool::Kind::Replay, .levelNumber = replay->Level->LevelNumber, .replayIndex = index};
  const std::vector<std::string>& names = storage.Replays();
  if (index < std::ssize(names)) throw std::runtime_error("The replay " + names[size_t(index)] + " cannot be read");
  std::string text = "There is no replay " + std::to_string(index) + ". ";
  text += names.empty() ? "One is stored whenever the game is quit within a level." : "These are stored:";
  for (size_t i = 0; i < names.size(); ++i) text += "\n  " + std::to_string(i) + "  " + names[i];
  throw std::runtime_error(text);
}

}  // namespace

ToolRun::ToolRun(CommandLine asked) : options(std::move(asked)) {
  if (options.profile != CommandLine::ToolsProfile) return;
  std::string folder = std::filesystem::temp_directory_path() / "lumora_guest_XXXXXX";
  if (!mkdtemp(folder.data())) throw std::runtime_error("Cannot make the folder " + folder);
  guestFolder = folder;
  replays = ReplayFolder::OfDevice().path;
  Device::Current().KeepDataIn(guestFolder);
}

ToolRun::~ToolRun() {
  if (guestFolder.empty()) return;
  Device::Current().store = std::make_shared<KeyValueStore>();  // the guest's would write its file once more
  std::error_code ignored;
  std::filesystem::remove_all(guestFolder, ignored);
}

void ToolRun::Begin(World& world) const {
  if (guestFolder.empty()) return;
  Container& project = *world.PersistentScene().container;
  project.Bind<ReplayFolder>().Value({replays});
  if (!options.level.empty()) project.Bind<LevelTool>().Value(FileTool(options.level, options.debug));
  if (options.replay >= 0)
    project.Bind<LevelTool>().Value(ReplayTool(ReplayStorage({replays}, world.Use<Assets>()), options.replay));
}

}  // namespace lumora
