#include <benchmark/benchmark.h>

#include "backend/local/local_backend.h"
#include "base/processor_time.h"
#include "sdk/session/profile/player_profile_serializer.h"
#include "sdk/testing.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

struct PlayedLevel {
  std::string id;
  int score = 12'345, stars = 3;
  bool isWon = true;
  float seconds = 61.5f;
  void Describe(Fields& fields) {
    fields("LevelId", id);
    fields("Score", score);
    fields("Stars", stars);
    fields("IsWon", isWon);
    fields("Seconds", seconds);
  }
};

// Thirty parts, as the game has.
struct LargeProfile : PlayerProfileOf<LargeProfile> {
  OrderedMap<std::string, std::vector<PlayedLevel>> parts;
  void Describe(Fields& fields) override { fields("Parts", parts, {CofferExpandDictionary}); }
  bool Merge(IPlayerProfile&) override { return false; }
};

// All that the main thread does from the wish to save a changed part until the server's answer is on file.
void SaveLargeProfile(benchmark::State& state) {
  LocalBackend server({});
  TestDevice phone(server.Address());
  const auto profile = std::make_shared<LargeProfile>();
  phone.makeProfile = [&] { return profile; };
  phone.setup.aroundWrite = [](const auto&, auto) { return true; };
  phone.Launch();
  for (int i = 0; AdvancedPlayerProfileSerializer().GetJson(*profile).stored.Write().size() < 100'000;)
    for (int part = 0; part < 30; ++part)
      profile->parts["Part " + std::to_string(part)].push_back({"level_" + std::to_string(++i)});
  QVApi::SaveData();
  phone.Wait(1);

  for (auto _ : state) {
    ++profile->parts["Part 29"].back().score;
    const double start = SecondsOfThisThread();
    QVApi::SaveData();
    phone.Wait();
    state.SetIterationTime(SecondsOfThisThread() - start);
  }
}
BENCHMARK(SaveLargeProfile)->Name("sdk/save_100_kB_profile")->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lumora
