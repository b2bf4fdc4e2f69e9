#include <gtest/gtest.h>

#include "engine/objects/template.h"
#include "engine/widgets/widgets.h"
#include "framework/testing.h"
#include "modules/map/map_screen.h"

namespace lumora {

ModuleLibrary SimpleMapModule();

namespace {

struct NumberedLevels : ILevelManager {
  int count, completed;
  NumberedLevels(int count, int completed) : count(count), completed(completed) {}

  Level Get(int index) {
    if (index < 1 || index > count) return nullptr;
    auto level = std::make_shared<BaseLevelConfigEntity>();
    level->levelId.Index = index;
    return level;
  }
  void CompleteLevel(const Level&) override {}
  void FailLevel(const Level&) override {}
  bool WasFailedBefore(const Level&) override { return false; }
  bool WasCompletedBefore(const Level& level) override { return level->levelId.Index <= completed; }
  int GetCurrentLevelIndex() override { return std::min(completed + 1, count); }
  Level GetCurrentLevel() override { return Get(GetCurrentLevelIndex()); }
  Level GetNextLevel(const Level& level) override { return Get(level->levelId.Index + 1); }
};

constexpr const char* Stop = R"({
  "rect": {},
  "components": [{"class": "MapStop", "number": "", "passed": "+", "active": "!", "locked": "-"},
                 {"class": "Text"}],
  "children": [{"name": "+"}, {"name": "!"}, {"name": "-"}]
})";
constexpr const char* Map = R"({
  "rect": {},
  "components": [{"class": "MapScreen", "caption": "Play", "play": "Play", "everythingPlayed": "End",
                  "stops": ["A", "B", "C"], "player": "Player"}],
  "children": [
    {"template": "Stop", "name": "A"}, {"template": "Stop", "name": "B"}, {"template": "Stop", "name": "C"},
    {"name": "Play", "rect": {}, "components": [{"class": "Text"}, {"class": "LevelCaption", "levelCaption": "Play"}]},
    {"name": "End"}, {"name": "Player"}]
})";

// Such as "1+ 2! 3-": won, next, still to come.
std::string Road(int levels, int completed) {
  const ModuleLibrary texts = Library<Text, LevelCaption>("Texts");
  TestProject game({SimpleMapModule(), texts}, {{"Stop.json", Stop}, {"Map.json", Map}});
  game.project.Rebind<ILevelManager>().Instance(std::make_shared<NumberedLevels>(levels, completed));
  const Object& map = Instantiate(game.project, *game.world.Use<Assets>().Load<Template>("Map"));
  std::string road;
  for (const auto& stop : map.Get<MapScreen>()->stops) {
    const Object& place = stop->Owner();
    if (!place.IsActive()) continue;
    if (!road.empty()) road += ' ';
    road += place.Get<Text>()->text;
    for (size_t i = 0; i < place.ChildCount(); ++i)
      if (place.Child(i).IsActive()) road += place.Child(i).name;
  }
  return road;
}

TEST(Map, TheRoadShowsTheLevelsAroundThePlayer) {
  EXPECT_EQ(Road(5, 0), "1! 2- 3-");
  EXPECT_EQ(Road(5, 2), "1+ 2+ 3!");
  EXPECT_EQ(Road(5, 3), "4! 5-");
  EXPECT_EQ(Road(5, 5), "4+ 5+");
  EXPECT_EQ(Road(0, 0), "");
}

}  // namespace
}  // namespace lumora
