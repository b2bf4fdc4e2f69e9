/*
 * Checks ParticlesFor against a table of variants, amounts and expected particle counts.
 */
#include "modules/mission_rewards/fountain_config.h"

#include <gmock/gmock.h>

namespace lumora {
namespace {

TEST(FountainParticles, ShowAnAmountInLargeAndSmallThings) {
  using Sizes = std::vector<FountainVariant>;
  // A variant is written as its Count, then its MinInstances. The second case reorders the sizes
  // of the first to show that results follow the order of the variants.
  const struct {
    Sizes variants;
    int amount;
    std::vector<int> particles;
  } cases[] = {
      {{{10, 0}, {5, 1}, {1, 2}}, 23, {1, 2, 3}},
      {{{1, 2}, {10, 0}, {5, 1}}, 23, {3, 1, 2}},
      {{{5}, {2}}, 8, {1, 2}},
      {{{5}}, 3, {0}},
      {{{5}}, 12, {3}},
      {{{10}, {1, 5}}, 4, {0, 4}},
      {{{10}, {5, 1}, {1, 3}}, 6, {0, 0, 6}},
      {{{0, 1}}, 4, {0}},
      {{}, 4, {}},
  };
  for (const auto& [variants, amount, particles] : cases)
    EXPECT_EQ(ParticlesFor(variants, amount), particles) << amount << " in " << variants.size();
}

}  // namespace
}  // namespace lumora
