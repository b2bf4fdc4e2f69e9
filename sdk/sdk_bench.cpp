// What the SDK costs the player: with the game's settings, the device's real clock and disk, and the local backend as
// the game runs it.
#include <benchmark/benchmark.h>

#include <thread>

#include "backend/local/local_backend.h"
#include "base/processor_time.h"
#include "base/zip.h"
#include "engine/assets/assets.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/session/analytics/qv_analytics_generated.h"
#include "sdk/testing.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

using BenchClock = std::chrono::steady_clock;
constexpr std::chrono::duration<double> BenchFrame(1.0 / 60);

double SecondsTakenBy(const std::function<void()>& work) {
  const auto start = BenchClock::now();
  work();
  return std::chrono::duration<double>(BenchClock::now() - start).count();
}

// Thirty parts of 300 bytes: far more than the game fills.
struct UsualProfile : PlayerProfileOf<UsualProfile> {
  OrderedMap<std::string, std::vector<int>> parts;
  void Describe(Fields& fields) override { fields("Parts", parts, {CofferExpandDictionary}); }
  bool Merge(IPlayerProfile&) override { return false; }
};

// One who has played, and has quit.
struct KnownPlayer {
  KnownPlayer() {
    phone.device.utcNow = DateTime::UtcNow;
    const auto profile = std::make_shared<UsualProfile>();
    phone.makeProfile = [&] { return profile; };
    phone.Launch();
    for (int part = 0; part < 30; ++part) profile->parts["Part " + std::to_string(part)].assign(50, 12'345);
    QVApi::SaveData();
    phone.Wait(1);
    phone.Quit();
    phone.makeProfile = [] { return std::make_shared<UsualProfile>(); };
  }

  const TestFolder serverData;
  LocalBackend server{{.folder = serverData.path}};
  TestDevice phone{server.Address()};
};

// With the reading of the settings.
void InitWithSavedState(benchmark::State& state) {
  KnownPlayer player;
  TestDevice& phone = player.phone;
  phone.setup.settings = nullptr;
  const std::string resources = WriteZip({{"QVSettings.json", ReadFile("content/resources/QVSettings.json").value()}});
  for (auto _ : state) {
    phone.Open();
    Assets& assets = phone.GetWorld().Use<Assets>();
    assets.classes.Add<General::Settings>();
    assets.OpenResourceBytes(resources);
    state.SetIterationTime(SecondsTakenBy([&] { QVApi::Init(phone.makeProfile(), {}); }));
    if (!phone.Use().isInitialized) state.SkipWithError("Init has not ended");
  }
}
BENCHMARK(InitWithSavedState)->Name("sdk/init")->UseManualTime()->Unit(benchmark::kMillisecond);

// Until the game is called back. Answers are taken once a frame, sixty times a second.
void LogIn(benchmark::State& state, bool isNewPlayer) {
  KnownPlayer player;
  for (auto _ : state) {
    TestDevice newcomer(player.server.Address());
    newcomer.device.utcNow = DateTime::UtcNow;
    newcomer.makeProfile = player.phone.makeProfile;
    TestDevice& phone = isNewPlayer ? newcomer : player.phone;
    phone.Start();
    bool isDone = false;
    state.SetIterationTime(SecondsTakenBy([&] {
      const auto start = BenchClock::now();
      QVApi::Login([&] { isDone = true; });
      for (int frame = 1; !isDone; ++frame) {
        std::this_thread::sleep_until(start + frame * BenchFrame);
        phone.Step(BenchFrame.count());
      }
    }));
    phone.Wait();
    phone.Quit();
  }
}
BENCHMARK_CAPTURE(LogIn, first, true)->Name("sdk/first_login")->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LogIn, later, false)->Name("sdk/login")->UseManualTime()->Unit(benchmark::kMillisecond);

// A whole frame of a world that holds nothing else.
void RunFrames(benchmark::State& state, TestDevice& phone) {
  for (auto _ : state) phone.GetWorld().Step(BenchFrame.count());
}

void IdleFrame(benchmark::State& state) {
  KnownPlayer player;
  player.phone.Launch();
  RunFrames(state, player.phone);
}
BENCHMARK(IdleFrame)->Name("sdk/idle_frame")->Unit(benchmark::kMicrosecond);

void SubmitWonLevel() {
  QVAnalyticsGenerated::SubmitLevel({.Level = 12,
                                     .LevelPassed = true,
                                     .MovesAvailable = 20,
                                     .MovesTaken = 17,
                                     .AvgFPS = 59.5,
                                     .SecondsPlayed = 64,
                                     .TransactionId = Guid::New().Text(),
                                     .LevelAttemptId = Guid::New().Text()});
}

// The server takes no event, and a thousand wait.
struct PlayerWithEvents : KnownPlayer {
  PlayerWithEvents() {
    phone.Launch();
    server.FailNext("sendEvent", LocalBackend::Fault::Status(500), LocalBackend::Always);
    for (int i = 0; i < 1000; ++i) SubmitWonLevel();
    phone.Wait();
  }
};

void FrameWithEventsWaiting(benchmark::State& state) {
  PlayerWithEvents player;
  RunFrames(state, player.phone);
}
BENCHMARK(FrameWithEventsWaiting)->Name("sdk/frame_with_1000_events")->Unit(benchmark::kMicrosecond);

// A frame in which an event comes or goes writes the queue.
void FrameThatAddsAnEvent(benchmark::State& state) {
  PlayerWithEvents player;
  for (auto _ : state) {
    SubmitWonLevel();
    player.phone.Step(BenchFrame.count());
  }
}
BENCHMARK(FrameThatAddsAnEvent)->Name("sdk/frame_adding_to_1000_events")->Iterations(50)->Unit(benchmark::kMillisecond);

// The server takes no goods, and a level's reward joins 500 that wait: queue and profile are written together.
void FrameThatAddsGoods(benchmark::State& state) {
  KnownPlayer player;
  player.phone.Launch();
  player.server.FailNext("grant", LocalBackend::Fault::Status(500), LocalBackend::Always);
  const auto win = [] { QVInventory::GrantItems({QVInventoryItemsGenerated::Coin(), 1}); };
  for (int i = 0; i < 500; ++i) win();
  player.phone.Wait();
  for (auto _ : state) {
    win();
    QVApi::SaveData();
    const double start = SecondsOfThisThread();
    player.phone.Step(BenchFrame.count());
    state.SetIterationTime(SecondsOfThisThread() - start);
  }
}
BENCHMARK(FrameThatAddsGoods)
    ->Name("sdk/frame_adding_to_500_goods")
    ->UseManualTime()
    ->Iterations(50)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lumora
