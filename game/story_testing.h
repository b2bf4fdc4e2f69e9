#pragma once
#include <algorithm>

#include "base/files.h"
#include "engine/objects/world.h"
#include "game/testing.h"
#include "story/missions/nodes/mission_nodes.h"
#include "story/test_map.h"
#include "story/testing.h"

namespace lumora {

// For tests: the whole game with a story of the test's own.
class OwnStoryTest : public GameTest {
 protected:
  // Its graphs, "MainStory" among them. The first two chapters' scenes are the tests' map.
  void Ship(std::vector<ZipFile> files) {
    TestMapScene map;
    map.AddEntryPoint();
    for (const char* scene : {"scenes/Region01Scene.json", "scenes/Region02Scene.json"})
      files.push_back({scene, map.scene.Write()});
    for (const ZipFile& file : map.files)
      if (!file.name.starts_with("Configs/") && file.name != "QVSettings.json") files.push_back(file);
    ShipAlso(std::move(files));
  }

  // As testers do: what runs is broken off.
  void Replay(const std::string& mission) {
    auto& story = *game->world.First<VarovUvazedeScriptController>();
    const auto missions = CanvasUtils::GetAllNodesOfType<MissionBaseNode>(&story.GetGraph());
    story.ReloadProgressForMission(**std::ranges::find(missions, mission, &MissionBaseNode::UniqueId));
  }

 private:
  // As built-in resources, in place of those of their names.
  void ShipAlso(std::vector<ZipFile> files) {
    Device& device = Device::Current();
    std::string error;
    const auto built = ZipReader::Open(device.shippedFiles / "resources", error);
    for (const std::string& name : built->Names())
      if (!std::ranges::count(files, name, &ZipFile::name)) files.push_back({name, *built->Read(name), false});
    const std::filesystem::path folder = device.persistentData / "content";
    WriteFile(folder / "resources", WriteZip(files));
    for (const auto& entry : std::filesystem::directory_iterator(std::exchange(device.shippedFiles, folder)))
      if (entry.path().filename() != "resources") create_symlink(entry, folder / entry.path().filename());
  }
};

}  // namespace lumora
