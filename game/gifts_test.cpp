#include "game/testing.h"
#include "modules/time_bonus/time_bonus_manager.h"

// The gift of the day with the game's own settings: whoever comes finds one.
namespace lumora {
namespace {

using namespace std::chrono_literals;
using std::chrono::days;

class DailyGift : public GameTest {
 protected:
  void Begin() {
    Launch();
    Device::Current().utcNow = [this] { return now; };
    for (int i = 0; i < 400; ++i) game->world.Step(0.02);
  }
  TimeBonusManager& Gifts() { return *Get<Container>("TimeBonusSubcontainer")->Get<TimeBonusManager>(); }
  // Takes all that there are now, and answers the places of their pools in the list.
  std::string Take() {
    std::string taken;
    for (auto gifts = Gifts().GetAvailableBonuses(); !gifts.empty(); gifts = Gifts().GetAvailableBonuses()) {
      const std::string& pool = gifts[0].ConfigEntity->RewardsIds.at(gifts[0].PlayerProfile.CurrentBonusIndex);
      taken += pool.substr(pool.find('_') + 1);
      if (!Gifts().CollectBonus("daily")) return taken + " but nothing came";
    }
    return taken;
  }
  // At so many visits, which lie so far apart.
  std::string Visit(int times, TimeSpan pause) {
    std::string taken;
    for (int i = 0; i < times; ++i, now = now + pause) taken += Take() + ' ';
    return taken;
  }

  DateTime now = DateTime(2026, 3, 1, 18).As(DateTime::Kind::Utc);
};

TEST_F(DailyGift, ComesEachDayForAMonth) {
  Begin();
  EXPECT_EQ(Visit(30, 24h), "1 2 3 4 5 6 7 1 2 3 4 5 6 7 1 2 3 4 5 6 7 1 2 3 4 5 6 7 1 2 ");
}

TEST_F(DailyGift, ComesAtEachReturnHoweverLate) {
  Begin();
  EXPECT_EQ(Visit(9, days(9)), "1 2 3 4 5 6 7 1 2 ");
  EXPECT_EQ(Visit(3, days(31)), "3 4 5 ");
  EXPECT_EQ(Visit(2, days(400)), "6 7 ");
}

// Its list was once shorter by one, and began anew a week after its first gift.
TEST_F(DailyGift, GoesOnForWhoeverHasBegunWithAnEarlierList) {
  Begin();
  const auto profile = Get<IPlayerProfileManager>()->GetOrEmpty<TimeBonusPlayerProfile>();
  const struct {
    int claims, next;
    const char* taken;
  } cases[] = {{0, 0, "1 2 3 4 5 6 7 1 2 "}, {3, 3, "4 5 6 7 1 2 3 4 5 "}, {7, 6, "7 1 2 3 4 5 6 7 1 "}};
  for (const auto& [claims, next, taken] : cases) {
    profile->TimeBonuses = {{.ConfigId = "daily",
                             .CurrentClaims = claims,
                             .LastClaimedTime = now - 24h,
                             .PeriodStartedTime = now - days(3),
                             .TimeBonusStartTime = now - days(3),
                             .CurrentBonusIndex = next}};
    EXPECT_EQ(Visit(9, 24h), taken);
  }
}

}  // namespace
}  // namespace lumora
