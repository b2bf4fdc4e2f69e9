// How long a player waits between a tap and what it leads to, on the clock, with pictures unpacked on other threads:
//
//   board/won_to_map         from "Continue" on the win window to a map that takes taps
//   map/bubble_to_line       from a mission's bubble to its first line
//   map/last_line_to_map     from the mission's last line, over its reward, to a map that takes taps
//   map/chest_to_content     from a chest to its first card: until it can be tapped open, and from that tap on
#include <chrono>
#include <functional>

#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "engine/time/frame_pace.h"
#include "game/game.h"
#include "modules/reward_screens/reward_content_view.h"
#include "tests/benches/measured_game.h"
#include "tests/benches/measurement.h"

namespace lumora {
namespace {

struct Ways {
  double wonToMap = 0, bubbleToLine = 0, lastLineToMap = 0, chestToContent = 0;  // seconds
};

double SecondsUntil(GameRun& run, const std::function<bool()>& isThere) {
  using Clock = std::chrono::steady_clock;
  World& world = run.GetGame().world;
  world.Use<Assets>().usesThreads = true;
  world.Use<FramePace>().Begin();
  const Clock::time_point begun = Clock::now();
  while (!isThere()) {
    if (Clock::now() - begun > std::chrono::minutes(1)) throw Disappointment("the game does not go on");
    world.Use<FramePace>().Step();
  }
  world.Use<Assets>().usesThreads = false;
  return std::chrono::duration<double>(Clock::now() - begun).count();
}

const Ways& AllWays() {
  static const Ways all = [] {
    Ways ways;
    WithNewPlayer([&](GameRun& run) {
      Player& player = run.GetPlayer();
      StoryPlayer& map = run.OnMap();
      const auto isMapFree = [&] { return player.CanTap("Play"); };
      const auto reads = [&](const char* words) { return [&player, words] { return player.CanRead(words); }; };
      ShowNothing(run.GetGame().world);
      map.Arrive();
      map.PlayMission("r01_m02");

      player.Tap("Play");
      player.Play(Player::Skill::Attentive);
      player.Tap("Continue");
      ways.wonToMap = SecondsUntil(run, isMapFree);

      map.TapBubble("r01_m03");
      ways.bubbleToLine = SecondsUntil(run, reads("Leave it"));
      map.Listen();
      map.Pick(1);
      map.Listen("Weather.");
      map.TapLine();
      ways.lastLineToMap = SecondsUntil(run, isMapFree);

      run.WinChest("BronzeChest");
      player.Tap("Bronze chest");
      player.Tap("Start");
      run.PassHours(1);
      player.Tap("Open!");
      ways.chestToContent = SecondsUntil(run, reads("Tap to open!"));
      player.TapBeside();
      ways.chestToContent += SecondsUntil(run, [&] {
        const auto* const card = run.GetGame().world.First<RewardContentView>();
        return card && !card->SpawnAnimationIsActive();
      });
    });
    return ways;
  }();
  return all;
}

const Measurement measuredWays[] = {{"board/won_to_map", [] { return AllWays().wonToMap; }},
                                    {"map/bubble_to_line", [] { return AllWays().bubbleToLine; }},
                                    {"map/last_line_to_map", [] { return AllWays().lastLineToMap; }},
                                    {"map/chest_to_content", [] { return AllWays().chestToContent; }}};

}  // namespace
}  // namespace lumora
