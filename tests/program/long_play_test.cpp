#include <gtest/gtest.h>
#include <malloc.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>

#include "base/held_handlers.h"
#include "engine/objects/world.h"
#include "engine/sound/media.h"
#include "game/testing.h"
#include "sdk/testing.h"
#include "tests/runs/game_run.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

// What a running game holds on to, and what it has written.
struct Held {
  double kilobytes, objects, handlers, openFiles, threads, files, kilobytesOfFiles;

  static constexpr std::pair<const char*, double Held::*> All[] = {{"kB", &Held::kilobytes},
                                                                   {"objects", &Held::objects},
                                                                   {"handlers", &Held::handlers},
                                                                   {"open files", &Held::openFiles},
                                                                   {"threads", &Held::threads},
                                                                   {"saved files", &Held::files},
                                                                   {"saved kB", &Held::kilobytesOfFiles}};
};

double CountIn(const fs::path& folder) {
  return static_cast<double>(std::distance(fs::directory_iterator(folder), fs::directory_iterator()));
}

size_t ObjectsIn(const Object& top) {
  size_t count = 1;
  for (size_t child = 0; child < top.ChildCount(); ++child) count += ObjectsIn(top.Child(child));
  return count;
}

// Somebody who plays on and on: looks at every window of the map, loses a level, leaves one, and now and then wins one.
struct LongPlay : testing::Test {
  void PlayRound() {
    map.Listen();
    for (const auto& [button, popup] : {std::pair{"Settings", "Done"},
                                        {"Journal", "Close"},
                                        {"Inventory", "Close"},
                                        {"PremiumCurrency", "Close"},
                                        {"RelicTrail_HudMeter", "Close"}}) {
      player.Tap(button);
      player.Wait(3);
      player.Tap(player.CanTap("All right") ? "All right" : popup);
      player.SeeNoPopup();
    }
    if (round++ % 6 == 0) map.WinLevel();
    Enter();
    player.Play(Player::Skill::Hopeless);
    player.Until([&] { return player.CanTap("Continue") || player.CanTap("Give up") ? "" : "the level does not end"; });
    if (player.CanTap("Continue")) {
      player.Tap("Continue");  // it was won all the same
    } else {
      player.Tap("Give up");
      player.SeePopup("LosePopup");
      player.Tap("Leave");
    }
    map.Listen();
    Enter();
    player.Play(Player::Skill::Attentive, 3);
    player.Tap("Leave");
    player.Wait(1);
    player.Tap("Leave");
    map.Listen();
    player.Wait(60);
  }
  void Enter() {
    player.Tap("Play");
    map.EnterLevel();
  }

  Held Count() {
    Held held{};
    const struct mallinfo2 memory = mallinfo2();
    held.kilobytes = std::round(static_cast<double>(memory.uordblks + memory.hblkhd) / 1024);
    for (const auto& scene : run.GetGame().world.Scenes()) held.objects += static_cast<double>(ObjectsIn(*scene->top));
    held.handlers = static_cast<double>(HeldHandlers());
    held.openFiles = CountIn("/proc/self/fd");
    held.threads = CountIn("/proc/self/task");
    for (const auto& file : fs::recursive_directory_iterator(folder.path / "data/files"))
      if (file.is_regular_file()) ++held.files, held.kilobytesOfFiles += static_cast<double>(file.file_size()) / 1024;
    return held;
  }

  void Tell(const Held& held) {
    std::printf("%3d rounds, %5.2f hours:", round, run.GetGame().world.clock.real / 3600);
    for (const auto& [name, value] : Held::All) std::printf("  %.0f %s", held.*value, name);
    std::printf("\n");
    std::fflush(stdout);
  }

  const TestFolder folder;
  GameRun run{folder.path, DateTime(2026, 1, 1)};
  Player& player = run.GetPlayer();
  StoryPlayer& map = run.OnMap();
  int round = 0;
};

// LUMORA_HOURS=8 plays for so long. What grows then is what each won level adds to the profile, and the events that the
// server keeps, which runs in this process, too.
TEST_F(LongPlay, PilesNothingUp) {
  const char* const hours = std::getenv("LUMORA_HOURS");
  const double end = hours ? std::atof(hours) * 3600 : 0;
  const auto play = [&](int rounds, double until) {
    for (const int last = round + rounds; round < last || run.GetGame().world.clock.real < until;) {
      PlayRound();
      Tell(Count());
    }
    return Count();
  };
  map.Arrive();
  // Chance chooses the music of a level, and a file stays in memory once it is heard.
  for (const AudioSource* source : run.GetGame().world.All<AudioSource>()) source->clip->Complete();
  const Held first = play(2, end / 2), last = play(3, end);
  const double share = 1.001 + round * 5e-5, few = 2 + round / 25.0;
  for (const auto& [name, value] : Held::All) EXPECT_LE(last.*value, first.*value * share + few) << name;
  run.Quit();
}

}  // namespace
}  // namespace lumora
