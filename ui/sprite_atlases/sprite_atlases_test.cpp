/*
 * Checks that a sprite written as tag and name, such as "icons:heart", brings in the bundle of its
 * atlas when an asset needs it, and that a tag without a usable bundle or atlas is reported. The
 * test starts the modules, loads badges that succeed and badges that fail, then unloads the atlas
 * by hand.
 */
#include "ui/sprite_atlases/sprite_atlases.h"
#include "ui/testing.h"

namespace lumora {

ModuleLibrary SpriteAtlasesModule();

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Badge : Asset {
  std::shared_ptr<Sprite> icon;
  void Describe(Fields& fields) override { fields("icon", icon); }
};
// BadgeWith("heart_badge", "icons:heart") gives heart_badge.json with {"class": "Badge", "icon":
// "icons:heart"}.
ZipFile BadgeWith(const std::string& name, const std::string& icon) {
  return {name + ".json", R"({"class": "Badge", "icon": ")" + icon + "\"}"};
}

TEST_F(ShellTest, AnAtlasComesFromItsBundleWhenASpriteOfItIsNeeded) {
  ModuleLibrary modules = SpriteAtlasesModule();
  modules.Add<Badge>();
  // Two tags are set up to fail in different ways: "empty" names a bundle that holds no atlas of
  // that name, "lost" a bundle that is not among those started.
  Start({BadgeWith("heart_badge", "icons:heart"),
         BadgeWith("star_badge", "icons:star"),
         BadgeWith("lost_badge", "lost:heart"),
         BadgeWith("empty_badge", "empty:heart"),
         {"AssetBundleSpriteAtlasesInformation.json",
          R"({"class": "AssetBundleSpriteAtlasesInformation", "SpriteAtlasAssetBundles": [
              {"AssetBundlePath": "pictures", "SpriteAtlasTag": "icons"},
              {"AssetBundlePath": "pictures", "SpriteAtlasTag": "empty"},
              {"AssetBundlePath": "unlisted", "SpriteAtlasTag": "lost"}]})"}},
        {{"pictures",
          {{"red.json", R"({"class": "Sprite"})"},
           {"icons.json", R"({"class": "SpriteAtlas", "sprites": {"heart": "red", "star": "red"}})"}}}},
        std::move(modules));
  Assets& assets = world.Use<Assets>();
  EXPECT_FALSE(assets.FindBundle("pictures"));
  errors.clear();  // there are no popups

  const auto heart = assets.Load<Badge>("heart_badge"), star = assets.Load<Badge>("star_badge");
  ASSERT_TRUE(heart && heart->icon && star);
  // Both names in the atlas lead to "red", hence one shared sprite.
  EXPECT_EQ(heart->icon, star->icon);
  EXPECT_THAT(errors, IsEmpty());

  const std::string resolver = "DetachedSpriteAtlasResolver:: Can't find asset bundle for tag ";
  // Clears first and drops the last entry, so that just the module's messages about this one load
  // remain.
  const auto complaintsAbout = [&](const char* name) {
    errors.clear();
    EXPECT_FALSE(assets.Load<Badge>(name));
    errors.pop_back();  // the engine's own
    return std::vector<std::string>(errors);
  };
  EXPECT_THAT(complaintsAbout("lost_badge"),
              ElementsAre("SpriteAtlasWithBundle:: Can't find asset bundle for tag \"lost\".", resolver + "\"lost\"."));
  EXPECT_THAT(complaintsAbout("empty_badge"),
              ElementsAre("SpriteAtlasWithBundle:: Can't load sprite atlas from asset bundle for tag \"empty\".",
                          resolver + "\"empty\"."));

  // An accessor got separately still works on the same bundle: unloading closes it, and the sprite
  // dies though heart still points to it.
  SpriteAtlasWithBundle atlas{"icons", project->Get<IAssetBundlesStorage>("Local")->GetAssetBundleAccessor("pictures")};
  ASSERT_TRUE(atlas.GetSpriteAtlas());
  atlas.UnloadSpriteAtlas();
  EXPECT_FALSE(assets.FindBundle("pictures"));
  EXPECT_FALSE(heart->icon->IsAlive());
}

}  // namespace
}  // namespace lumora
