/*
 * Builds a small game for each mix of bound picture and level picture, and checks which one the
 * background ends up with.
 */
#include "modules/puzzle/player_controller.h"

#include <gtest/gtest.h>

#include "engine/draw/texture.h"
#include "framework/popups/testing.h"
#include "framework/testing.h"

namespace lumora {
namespace {

TEST(PlayerController, ShowsTheLevelsOwnPictureBeforeThatOfThePlace) {
  const auto plain = std::make_shared<Sprite>(), meadow = std::make_shared<Sprite>(),
             river = std::make_shared<Sprite>();
  // With neither picture the plain one must stay, with both the level's must win: {meadow, river}
  // shows river.
  const struct {
    std::shared_ptr<Sprite> place, level, shown;
  } cases[] = {{nullptr, nullptr, plain}, {meadow, nullptr, meadow}, {meadow, river, river}, {nullptr, river, river}};
  for (const auto& [place, own, shown] : cases) {
    TestProject game;
    game.project.Rebind<IPopupViewManager>().To<NotedPopups>();
    game.project.Rebind<IAssetsManagerAsync>().From<IAssetBundlesAssetsManagerAsync>(game.project);
    const auto level = std::make_shared<ZudaDerLevelConfigEntity>();
    level->Background = own;
    game.project.Bind<ZudaDerLevelConfigEntity>().Instance(level);
    if (place) game.project.Bind<Sprite>("zudader_background").Instance(place);
    auto& picture = game.world.Create("Backdrop").Add<Image>();
    // Set beforehand, so that an untouched image can be told from a replaced one.
    picture.sprite = plain;
    // Created reads the level, the bound picture and the image, so the callback given to Add
    // injects the component and sets its background.
    game.world.Create("Player").Add(ClassInfo::Of<PlayerController>(), [&](Component& component) {
      game.project.Inject(component);
      static_cast<PlayerController&>(component).background = picture;
    });
    EXPECT_EQ(picture.sprite, shown);
  }
}

}  // namespace
}  // namespace lumora
