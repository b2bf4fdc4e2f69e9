#pragma once
#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "base/zip.h"
#include "framework/config/list_repository.h"
#include "framework/placeholders/game_module_placeholders.h"

// For tests of the map: levels without a board, and a player who has won some of them.
namespace lumora {

struct FewLevels : ListRepository<BaseLevelConfigEntity> {
  explicit FewLevels(int count) {
    for (int index = 1; index <= count; ++index) {
      levels.push_back(std::make_shared<BaseLevelConfigEntity>());
      levels.back()->levelId.Index = index;
    }
  }
  using ListRepository::GetAll;
  std::vector<Level> GetAll() override { return levels; }
  std::vector<Level> levels;
};

struct FewLevelsManager : PlaceholderGameLevelManager {
  explicit FewLevelsManager(FewLevels& all) : all(all) {}
  void CompleteLevel(const Level& level) override { won.push_back(level->levelId.Index); }
  bool WasCompletedBefore(const Level& level) override { return std::ranges::count(won, level->levelId.Index) > 0; }
  Level GetCurrentLevel() override {
    return all.Get([&](const auto& level) { return std::ranges::count(won, level.levelId.Index) == 0; });
  }
  Level GetNextLevel(const Level& level) override {
    return all.Get([&](const auto& other) { return other.levelId.Index == level->levelId.Index + 1; });
  }
  FewLevels& all;
  std::vector<int> won;
};

// The built-in documents of a map. Regions and levels are JSON objects with commas between them; the nodes
// "map.regions" and "map.levels" of the configuration may have others.
inline std::vector<ZipFile> MapDocuments(const std::string& regions, const std::string& levels = "") {
  return {{"RegionWithLevelsQVRepositoryConfig.json", R"({"class": "QVRepositoryConfigScriptableObject", "Configs": [
            {"RepositoryType": "Zembla.Modules.Map.Entities.Configs.MapRegionConfigEntity", "NodePath": "map.regions"},
            {"RepositoryType": "Zembla.Modules.Map.Entities.Configs.MapLevelConfigEntity", "NodePath": "map.levels"}]})"},
          {"RegionConfigScriptableObject.json",
           R"({"class": "RegionConfigScriptableObject", "Config": [)" + regions + "]}"},
          {"MapLevelConfigScriptableObject.json",
           R"({"class": "MapLevelConfigScriptableObject", "Config": [)" + levels + "]}"}};
}

}  // namespace lumora
