#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>

#include "framework/utilities/lists.h"
#include "framework/utilities/variables.h"

namespace lumora {

enum class Fruit { Apple, Pear };
template <>
inline constexpr std::string_view EnumNames<Fruit>[] = {"Apple", "Pear"};

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Lists, StaySorted) {
  std::vector<int> list, reverse;
  for (const int item : {5, 1, 3, 5, 9, 0}) {
    AddSorted(list, item);
    AddReverseSorted(reverse, item);
  }
  EXPECT_THAT(list, ElementsAre(0, 1, 3, 5, 5, 9));
  EXPECT_THAT(reverse, ElementsAre(9, 5, 5, 3, 1, 0));
}

TEST(Lists, ASeedRepeatsAShuffle) {
  std::vector<int> list(50);
  for (int i = 0; i < 50; ++i) list[i] = i;
  std::vector<int> once = list, again = list;
  Shuffle(once, 7);
  Shuffle(again, 7);
  EXPECT_EQ(once, again);
  EXPECT_NE(once, list);
  EXPECT_THAT(once, testing::UnorderedElementsAreArray(list));
  RandomizeInPlace(again);
  EXPECT_THAT(RandomizeOrder(again), testing::UnorderedElementsAreArray(list));
}

TEST(Lists, PagesEndWithTheList) {
  const std::vector<int> list{1, 2, 3, 4, 5};
  EXPECT_THAT(GetPage(list, 0, 2), ElementsAre(1, 2));
  EXPECT_THAT(GetPage(list, 2, 2), ElementsAre(5));
  EXPECT_THAT(GetPage(list, 3, 2), IsEmpty());
}

TEST(Lists, ARangeMustLieWithinThem) {
  std::vector<int> list{1, 2};
  Add(list, std::array{3, 4});
  EXPECT_THAT(RangeSubset(list, 1, 3), ElementsAre(2, 3, 4));
  EXPECT_THAT(RangeSubset(list, 4, 0), IsEmpty());
  EXPECT_THROW(RangeSubset(list, 2, 3), std::out_of_range);
  EXPECT_THROW(RangeSubset(list, 5, 0), std::out_of_range);
}

TEST(Lists, CleanUpEachElementBeforeItIsDisposed) {
  struct Thing {
    std::string name, &journal;
    void Dispose() { journal += "dispose " + name + "; "; }
  };
  std::string journal;
  Thing a{"a", journal}, b{"b", journal};
  std::vector<Thing*> list{&a, &b};
  DisposeAndCleanup(list, [&](Thing* thing) { journal += "clean " + thing->name + "; "; });
  EXPECT_THAT(list, IsEmpty());
  list = {&b};
  Dispose(list);
  EXPECT_EQ(journal, "clean a; dispose a; clean b; dispose b; dispose b; ");
}

TEST(Enums, AreFoundByTheirExactName) {
  EXPECT_EQ(ToEnum("Pear", Fruit::Apple), Fruit::Pear);
  EXPECT_EQ(ToEnum("pear", Fruit::Apple), Fruit::Apple);
  EXPECT_EQ(ToEnum("1", Fruit::Apple), Fruit::Apple);
}

TEST(SharedBooleanCondition, CanAskForTheOpposite) {
  const auto isOn = std::make_shared<SharedBool>();
  EXPECT_FALSE((SharedBooleanCondition{isOn, false}.Holds()));
  EXPECT_TRUE((SharedBooleanCondition{isOn, true}.Holds()));
}

}  // namespace
}  // namespace lumora
