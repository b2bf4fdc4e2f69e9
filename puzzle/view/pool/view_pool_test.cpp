#include "puzzle/view/pool/view_pool.h"

#include <gmock/gmock.h>

#include "base/log.h"
#include "puzzle/pieces/testing.h"

namespace lumora {
namespace {

using ::testing::HasSubstr;

struct Ball : IPoolable {
  std::string color = "Red";
  std::string PoolKey() const override { return color; }
  void Describe(Fields& fields) override { fields("color", color); }
};
struct Dice final : Ball {};

struct PoolTest : ::testing::Test {
  PoolTest() : pool(AddInjected<BehaviourPool>(*container, world.Create("Pool"))) {
    log::SetPrinting(false);
    world.Use<Assets>().classes.Add<Ball>();
  }
  ~PoolTest() override { log::SetPrinting(true); }
  void Register(const std::string& color, int count) {
    const Json document =
        Json::Parse(R"({"name": "Ball", "components": [{"class": "Ball", "color": ")" + color + "\"}]}");
    pool.RegisterInPool(ReadTemplate(world, document, world.Use<Assets>().Sources()), count);
  }

  World world;
  std::shared_ptr<Container> container = Container::New();
  BehaviourPool& pool;
  std::string error;
  Subscription listening = log::OnMainThread([this](const log::Line& line) {
    if (error.empty()) error = line.text;
  });
};

TEST_F(PoolTest, UsesAgainWhatWaitedLongest) {
  Register("Red", 2);
  Ball* first = pool.GetFromPool<Ball>("Red");
  Ball* second = pool.GetFromPool<Ball>("Red");
  EXPECT_TRUE(first->Owner().IsActive());
  pool.PushToPool(second);
  pool.PushToPool(first);
  EXPECT_FALSE(first->Owner().IsActive());
  EXPECT_EQ(pool.GetFromPool<Ball>("Red"), second);
  EXPECT_EQ(pool.GetFromPool<Ball>("Red"), first);
}

TEST_F(PoolTest, GrowsWithNeed) {
  Register("Red", 1);
  Ball* taken[] = {pool.GetFromPool<Ball>("Red"), pool.GetFromPool<Ball>("Red"), pool.GetFromPool<Ball>("Red")};
  EXPECT_NE(taken[1], taken[2]);
  for (Ball* ball : taken) pool.PushToPool(ball);
  EXPECT_EQ(pool.CountFree(), 3u);
}

// Such as effects, which whoever takes them switches on in time.
struct Spark : Ball {
  void OnRemoveFromPool() override {}
};

TEST_F(PoolTest, ANewCopyLeavesThePoolLikeAnOldOne) {
  world.Use<Assets>().classes.Add<Spark>();
  const Json document = Json::Parse(R"({"name": "Spark", "components": [{"class": "Spark", "color": "Red"}]})");
  pool.RegisterInPool(ReadTemplate(world, document, world.Use<Assets>().Sources()), 1);
  for (int i = 0; i < 2; ++i) EXPECT_FALSE(pool.GetFromPool<Spark>("Red")->Owner().IsActive());
}

TEST_F(PoolTest, TakesInALivingObject) {
  Object& object = world.Create("Ball");
  Ball& ball = object.Add<Ball>();
  pool.RegisterInPool(object, 2);
  EXPECT_EQ(pool.GetFromPool<Ball>("Red"), &ball);
  EXPECT_TRUE(pool.GetFromPool<Ball>("Red"));
}

TEST_F(PoolTest, TellsWhatIsWrong) {
  Register("Red", 1);
  EXPECT_FALSE(pool.GetFromPool<Ball>("Blue"));
  EXPECT_THAT(error, HasSubstr("key is not present in pool"));
  error.clear();
  EXPECT_FALSE(pool.GetFromPool<Dice>("Red"));
  EXPECT_THAT(error, HasSubstr("type is not present in pool"));
  error.clear();
  Ball* ball = pool.GetFromPool<Ball>("Red");
  pool.PushToPool(ball);
  pool.PushToPool(ball);
  EXPECT_THAT(error, HasSubstr("same instance more than once"));
  EXPECT_EQ(pool.CountFree(), 1u);
}

TEST_F(PoolTest, CacheHoldsOneViewOfEachClass) {
  ViewCache cache;
  Ball& old = world.Create("A").Add<Ball>();
  Ball& ball = world.Create("B").Add<Ball>();
  Dice& dice = world.Create("C").Add<Dice>();
  cache.AddView(dice);
  EXPECT_FALSE(cache.GetView<Ball>()) << "only exact classes";
  EXPECT_EQ(cache.GetViewWithDerivedTypes<Ball>(), &dice);
  cache.AddView(old);
  cache.AddView(ball);
  EXPECT_EQ(cache.GetView<Ball>(), &ball);
  EXPECT_THAT(cache.GetViewsOfType<Ball>(), ::testing::ElementsAre(&dice, &ball));
  EXPECT_THAT(cache.ToString(), ::testing::MatchesRegex(" inner view components: ; .*Dice; .*Ball"));
  cache.RemoveView<Ball>();
  EXPECT_TRUE(cache.ContainsViewOfTypeWithDerived<Ball>());
  EXPECT_FALSE(cache.ContainsViewOfType<Ball>());
}

}  // namespace
}  // namespace lumora
