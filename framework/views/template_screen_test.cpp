#include "framework/views/template_screen.h"

#include <gtest/gtest.h>

#include "framework/testing.h"
#include "framework/views/simple_grid.h"

namespace lumora {
namespace {

struct ResourcesInTheNextFrame : IAssetsManagerAsync {
  void Inject(Injector& needs) { needs(world); }
  void LoadAnyAsync(const std::string& id, bool (*)(const Asset&), OnSuccess<std::shared_ptr<Asset>> success,
                    OnFailure) override {
    world->Post([success, asset = world->Use<Assets>().Load(id)] { success(asset); });
  }
  std::shared_ptr<World> world;
};

TEST(TemplateScreen, IsThereOnceAndStaysOnlyWhenItIsCached) {
  for (const bool useCache : {true, false}) {
    TestProject game({ViewsModule()}, {{"Bag.json", R"({"rect": {}, "components": [{"class": "SimpleGrid"}]})"}});
    game.project.Bind<IAssetsManagerAsync>().To<ResourcesInTheNextFrame>();
    TemplateScreen<SimpleGrid> screen("Bag", useCache);
    game.project.Inject(screen);
    screen.Open();
    screen.Close();
    game.Steps(2);
    EXPECT_TRUE(game.world.All<SimpleGrid>(Include::Inactive).empty()) << "it was closed before it was loaded";
    for (int round = 0; round < 2; ++round) {
      screen.Open();
      screen.Open();
      game.Steps(2);
      EXPECT_EQ(game.world.All<SimpleGrid>().size(), 1u);
      screen.Close();
      EXPECT_EQ(game.world.First<SimpleGrid>(), nullptr);
      game.Steps(1);
      EXPECT_EQ(game.world.All<SimpleGrid>(Include::Inactive).size(), useCache ? 1u : 0u);
    }
  }
}

}  // namespace
}  // namespace lumora
