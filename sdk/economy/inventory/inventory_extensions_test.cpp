#include "sdk/economy/inventory/inventory_extensions.h"

#include <gmock/gmock.h>

#include "base/log_recorder.h"

namespace lumora::InventoryExtensions {
namespace {

constexpr int Most = INT32_MAX;

backend::tallyhold::ItemUnit A(int amount) { return {amount, {.Id = {{'A'}}}}; }
backend::tallyhold::ItemUnit B(int amount) { return {amount, {.Id = {{'B'}}}}; }
BucketID In(const char* name) { return {.Bucket = name}; }

std::string Stacks(const Bucket& bucket) {
  std::string text;
  for (const auto& stack : bucket.Goods) text += std::to_string(stack.Amount) + char(stack.Item.Id.bytes[0]);
  return text;
}

TEST(Buckets, AGrantAddsUpItsEntriesAndStopsAtTheLimit) {
  const struct {
    const char* bucket;
    Goods goods;
    const char* after;
  } cases[] = {{"", {A(1), B(0)}, "6A0B"}, {"@", {B(1), B(2)}, "5A3B"},     {"new", {A(1), B(4), A(2)}, "3A4B"},
               {"post", {B(1)}, "2B"},     {"@", {A(Most)}, "2147483647A"}, {"new", {A(Most), A(Most)}, "2147483647A"}};
  for (const auto& one : cases) {
    UserInventory inventory{.Detached = {{.Goods = {B(1)}, .Id = In("post")}}, .Primary = {.Goods = {A(5)}}};
    ApplyGrant(inventory, one.goods, In(one.bucket));
    EXPECT_EQ(Stacks(*FindBucket(inventory, one.bucket)), one.after);
    EXPECT_EQ(inventory.Additional.size(), one.bucket == std::string("new"));
  }
}

TEST(Buckets, ADisposalHappensWholeOrNotAtAll) {
  const struct {
    Goods goods;
    const char *after, *logged;  // after is null when it is refused
  } cases[] = {{{A(2)}, "3A2B", ""},
               {{A(2), A(3)}, "2B", ""},
               {{A(0), B(2)}, "5A", "zero amount"},
               {{A(-1)}, "6A2B", ""},
               {{A(INT32_MIN)}, "2147483647A2B", ""},
               {{}, nullptr, ""},
               {{A(0)}, nullptr, "zero amount"},
               {{B(1), A(6)}, nullptr, "less amount"},
               {{A(3), A(3)}, nullptr, "less amount"},
               {{A(Most), A(Most), A(3)}, nullptr, "less amount"},
               {{A(1), {}}, nullptr, "does not exists in specified bucket"}};
  for (const auto& one : cases) {
    const log::Recorder log;
    UserInventory inventory{.Primary = {.Goods = {A(5), B(2)}}};
    EXPECT_EQ(ApplyDispose(inventory, one.goods, In(""), false), one.after != nullptr);
    EXPECT_EQ(Stacks(inventory.Primary), one.after ? one.after : "5A2B");
    EXPECT_THAT(log.Text(), testing::HasSubstr(one.logged));
  }
}

TEST(Buckets, ATradeGrantsOnlyWhenItIsPaidOrFree) {
  const log::Recorder silence;
  UserInventory inventory{.Primary = {.Goods = {A(5)}}};
  EXPECT_FALSE(ApplyTrade(inventory, {B(1)}, {A(6)}, In(""), In("")));
  EXPECT_FALSE(ApplyTrade(inventory, {B(1)}, {}, In(""), In("nowhere")));
  EXPECT_TRUE(ApplyTrade(inventory, {B(2)}, {}, In(""), In("")));
  EXPECT_EQ(Stacks(inventory.Primary), "5A2B");
}

TEST(Buckets, ADropLooksInOneListOnly) {
  const log::Recorder silence;
  UserInventory inventory{.Detached = {{.Id = In("post")}}};
  EXPECT_FALSE(ApplyDropBucket(inventory, In("post"), false));
  EXPECT_FALSE(ApplyDropBucket(inventory, In("@"), false));
  EXPECT_TRUE(ApplyDropBucket(inventory, In("post"), true));
  EXPECT_TRUE(inventory.Detached.empty());
}

TEST(Buckets, InventoriesDifferByVersionsAndStacksButNotByAmountsOrOrder) {
  const UserInventory before{.Additional = {{.Id = In("x")}, {.Id = In("y")}}, .Primary = {{A(5)}, {}, In("@")}};
  const auto isSameAfter = [&](void (*change)(UserInventory&)) {
    UserInventory after = before;
    change(after);
    return IsInventoryEquals(after, before);
  };
  EXPECT_TRUE(isSameAfter([](UserInventory& it) { it.Primary.Goods[0].Amount = 9; }));
  EXPECT_TRUE(isSameAfter([](UserInventory& it) { std::swap(it.Additional[0], it.Additional[1]); }));
  EXPECT_FALSE(isSameAfter([](UserInventory& it) { it.Primary.Version = Guid::New(); }));
  EXPECT_FALSE(isSameAfter([](UserInventory& it) { it.Additional[1].Goods = {B(1)}; }));
  EXPECT_FALSE(isSameAfter([](UserInventory& it) { it.Additional.pop_back(); }));
}

}  // namespace
}  // namespace lumora::InventoryExtensions
