#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/objects/world.h"
#include "framework/cache/scene_objects_cache.h"
#include "framework/contracts/popups.h"

namespace lumora {
namespace {

TEST(Cache, TheFirstValueOfAKeyStays) {
  CacheManager<std::string, int> cache;
  cache.Set("a", 1);
  cache.Set("a", 2);
  cache.Set("b", 3);
  cache.RemoveValue(7);
  EXPECT_EQ(cache.Get("a"), 1);
  EXPECT_FALSE(cache.IsValueInCache(2));
  cache.RemoveValue(1);
  EXPECT_EQ(cache.Get("a"), 0);
  EXPECT_THAT(cache.GetAllValues(), testing::ElementsAre(3));
  for (const char* key : {"b", "c"}) cache.RemoveKey(key);
  EXPECT_FALSE(cache.IsKeyInCache("b"));
}

TEST(Cache, SeveralValuesForOneKey) {
  DuplicatedKeysCache<int, std::string> cache;
  cache.Set(1, "x");
  cache.Set(1, "y");
  EXPECT_EQ(cache.Get(1), "x");
  cache.RemoveValue("x");
  EXPECT_EQ(cache.Get(1), "y");
  cache.RemoveValue("y");
  EXPECT_FALSE(cache.IsKeyInCache(1));
  EXPECT_EQ(cache.Count(), 1u);
  cache.Set(1, "z");
  cache.RemoveKey(1);
  EXPECT_EQ(cache.Get(1), "");
  EXPECT_EQ(cache.Count(), 0u);
}

TEST(Cache, PopupsOfOneIdAreTheSame) {
  struct Popup : BasePopup {
    void Reset() override {}
  };
  World world;
  const auto make = [&](const char* id) {
    Popup& popup = world.Create(id).Add<Popup>();
    popup.Init(std::make_shared<PopupDataEntity>(PopupDataEntity{.PopupId = id}));
    return Ref<BasePopup>(popup);
  };
  CacheManager<std::string, Ref<BasePopup>> cache;
  cache.Set("shop", make("shop"));
  EXPECT_TRUE(cache.IsValueInCache(make("shop")));
  EXPECT_FALSE(cache.IsValueInCache(make("lives")));
}

TEST(Cache, SceneObjectsSleepUnderAPersistentRoot) {
  World world;
  const auto container = Container::New();
  container->Bind<World>().Instance({std::shared_ptr<void>(), &world});
  const auto cache = container->Make<SceneObjectsCache>();
  Object& heart = world.Create("heart");
  cache->Set("Heart", heart);
  EXPECT_FALSE(heart.IsActive());
  EXPECT_TRUE(heart.IsPersistent());
  EXPECT_EQ(cache->Get("HEART"), &heart);
  world.DestroyNow(heart);
  EXPECT_FALSE(cache->Get("heart"));
}

}  // namespace
}  // namespace lumora
