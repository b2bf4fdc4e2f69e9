// What kills_test.cpp finds in copies of the data, once more with real deaths: the game's process kills itself at a
// write.
#include <sys/syscall.h>
#include <sys/wait.h>

#include <csignal>
#include <cstdlib>

#include "framework/contracts/rewards.h"
#include "modules/chests/chests_profile.h"
#include "story/map/objects/object_profile.h"
#include "story/missions/progress/story_profile.h"
#include "tests/kills/killed_player.h"

namespace lumora {
namespace {

class RealKills : public KilledPlayer {
 protected:
  struct Road {
    std::string name;
    std::function<void()> prepare, go;
    std::function<Look()> look;  // all parts change, or none
  };
  enum Ending { Failed = 1, AllBefore, AllAfter, Survived };

  static pid_t Fork(const std::function<int()>& act) {
    std::fflush(nullptr);
    const pid_t child = fork();
    if (child != 0) return child;
    int result = Failed;
    try {
      result = act();
    } catch (const std::exception& error) {
      ADD_FAILURE() << error.what();
    }
    std::fflush(nullptr);
    syscall(SYS_exit_group, HasFailure() ? Failed : result);
    std::abort();
  }
  static int Await(pid_t child) {
    int status = 0;
    if (child < 0 || waitpid(child, &status, 0) < 0) throw std::runtime_error("There is no such process");
    return WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
  }

  static int InChild(const std::function<int()>& act) { return Await(Fork(act)); }

  void Reach(const std::string&) override {
    if (--writesLeft == 0) kill(getpid(), SIGKILL);
  }

  // Plays in another process, which dies on the way. Then starts the game from what that has left.
  int DieAndStartAgain(const Road& road, int write) {
    SCOPED_TRACE(road.name + ", killed at write " + std::to_string(write));
    const std::filesystem::path place = folder.path / (road.name + std::to_string(write)), before = place / "before";
    std::filesystem::create_directory(place);
    std::filesystem::copy(std::exchange(home, place / "data"), place / "data",
                          std::filesystem::copy_options::recursive);
    const int ending = InChild([&] {
      Start();
      map->Arrive();
      road.prepare();
      Drain();
      WriteFile(before, Join(road.look(), "\n"));
      server->Local()->GoDown();
      writesLeft = write;
      KeepRemains(true);
      road.go();
      player->Wait(0.5);
      KeepRemains(false);
      return Survived;
    });
    EXPECT_THAT(ending, testing::AnyOf(-SIGKILL, int{Survived}));
    Begin(home, false);
    const Look now = road.look(), then = Split(ReadFile(before).value(), '\n');
    for (const auto& item : QVInventoryItems::GetAllAvailableItems()) Owned(*item);
    size_t changed = 0;
    for (size_t i = 0; i < now.size(); ++i) changed += now[i] != then.at(i);
    EXPECT_THAT(changed, testing::AnyOf(0u, now.size())) << testing::PrintToString(then) << testing::PrintToString(now);
    return ending == Survived ? Survived : changed ? AllAfter : AllBefore;
  }

  void DieAtEachWrite(const Road& road) {
    constexpr int AtOnce = 4;
    std::vector<int> endings;
    while (std::ranges::count(endings, Survived) == 0) {
      std::vector<pid_t> children;
      for (int i = 1; i <= AtOnce; ++i)
        children.push_back(Fork([&, write = int(endings.size()) + i] { return DieAndStartAgain(road, write); }));
      for (const pid_t child : children) endings.push_back(Await(child));
      ASSERT_EQ(std::ranges::count(endings, Failed), 0);
    }
    std::printf("%s: killed at %td writes\n", road.name.c_str(),
                std::ranges::find(endings, Survived) - endings.begin());
    EXPECT_GT(std::ranges::count(endings, AllAfter), 0);
  }

  int Amount(const Guid& item) { return Get<IInventoryManager>()->AmountOf(item); }

  int writesLeft = 0;
};

TEST_F(RealKills, LeaveAllOrNothing) {
  // A forked process lacks its parent's threads, so the parent must never have played: the program runs once more,
  // with this test alone.
  constexpr const char* Alone = "LUMORA_TEST_ALONE";
  if (!std::getenv(Alone)) {
    const std::string program = std::filesystem::relative("/proc/self/exe");
    ASSERT_EQ(std::system(("env -u GTEST_TOTAL_SHARDS -u GTEST_SHARD_INDEX " + std::string(Alone) + "=1 '" + program +
                           "' --gtest_filter=RealKills.*")
                              .c_str()),
              0);
    return;
  }
  ASSERT_EQ(InChild([this] {
              StartAnew();
              std::vector<AddChestSuccess> added;
              std::vector<AddChestFailed> failed;
              Get<IChestsManager>()->AddChests({{"BronzeChest", false}}, added, failed);
              map->PlayMission("r01_m02");
              Quit();
              return 0;
            }),
            0);
  DieAtEachWrite({.name = "a purchase",
                  .prepare =
                      [this] {
                        player->Tap("PremiumCurrency");
                        player->SeePopup("ShopView");
                      },
                  .go = [this] { TapTwice("15"); },
                  .look =
                      [this] {
                        const std::string goods = Goods();  // begins with the crystals
                        const size_t others = goods.find(',');
                        return Look{goods.substr(0, others), goods.substr(others)};
                      }});
  DieAtEachWrite({.name = "a chest",
                  .prepare = [this] { player->Tap("Bronze chest"); },
                  .go = [this] { TapTwice("Open now"); },
                  .look =
                      [this] {
                        return Look{Goods(), JsonDotNetSerializer.Serialize(*PartOf<ChestsPlayerProfileState>())};
                      }});
  DieAtEachWrite({.name = "a mission's cost",
                  .prepare = [] {},
                  .go =
                      [this] {
                        TouchTwice(map->PlaceOfBubble("r01_m03"));
                        map->SeeMissionThrough();
                      },
                  .look =
                      [this] {
                        std::string objects;
                        for (const auto& object : PartOf<MapObjectProgressPlayerProfile>()->mapObjectEntities)
                          objects += object.ObjectId + ':' + object.UpgradeId + ' ';
                        return Look{std::to_string(Amount(Items::Star_Id)), objects,
                                    Join(PartOf<StoryProgressPlayerProfile>()->CompletedMissions, " ")};
                      }});
}

}  // namespace
}  // namespace lumora
