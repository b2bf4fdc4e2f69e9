#include <gmock/gmock.h>

#include "base/text.h"
#include "engine/widgets/layout.h"
#include "framework/testing.h"
#include "modules/map_icons/map_icons_view_manager.h"

namespace lumora {
namespace {

class MapIcons : public testing::Test {
 protected:
  MapIcons() {
    auto& view = game.world.Create("MapIconsView").Add<MapIconsView>();
    view.LeftSide = Rail(view.Owner());
    view.RightSide = Rail(view.Owner());
    game.project.Inject(icons);
    icons.SetView(view);
    left = view.LeftSide;
    right = view.RightSide;
  }
  Object& Rail(Object& view) {
    Object& rail = game.world.Create("Rail", &view);
    rail.SetPlace({.size = {150, 0}});
    rail.Add<ColumnLayout>();
    rail.Add<SizeFitter>();
    return rail;
  }
  void Add(const std::string& id, IconSide side, int priority = 0) {
    if (Object* const icon = icons.CreateIcon(id, game.world.Use<Assets>().Load<Template>("Icon"), side, priority))
      icon->name = id;
  }
  static std::string On(const Ref<Object>& rail) {
    std::vector<std::string> names;
    rail->ForEachChild([&](Object& icon) { names.push_back(icon.name); });
    return Join(names, " ");
  }

  TestProject game{{}, {{"Icon.json", R"({"rect": {"size": [150, 160]}})"}}};
  MapIconsViewManager icons;
  Ref<Object> left, right;
};

TEST_F(MapIcons, StandByTheirPriorityAndANewOneGoesBeforeItsEquals) {
  Add("a", IconSide::Right, 5);
  Add("x", IconSide::Left, 7);
  Add("b", IconSide::Right, 10);
  Add("c", IconSide::Right, 5);
  Add("d", IconSide::Right, 1);
  EXPECT_EQ(On(right), "b c a d");
  EXPECT_EQ(On(left), "x");
}

TEST_F(MapIcons, FillTheShorterSide) {
  for (const char* id : {"a", "b", "c"}) Add(id, IconSide::Any);
  EXPECT_EQ(On(right), "c a");
  EXPECT_EQ(On(left), "b");
  icons.RemoveIcon("a");
  icons.RemoveIcon("c");
  Add("d", IconSide::Any);
  EXPECT_EQ(On(right), "d");
}

TEST_F(MapIcons, HaveOneForEachIdentifier) {
  Add("gift", IconSide::Left);
  Add("gift", IconSide::Right);
  EXPECT_EQ(On(right), "");
  EXPECT_THAT(game.errors, testing::ElementsAre(testing::HasSubstr("already exists")));
  EXPECT_TRUE(icons.RemoveIcon("gift"));
  EXPECT_FALSE(icons.RemoveIcon("gift"));
  EXPECT_FALSE(icons.IsIconExists("gift"));
  EXPECT_EQ(On(left), "");
}

}  // namespace
}  // namespace lumora
