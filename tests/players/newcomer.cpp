#include "tests/players/newcomer.h"

#include <cmath>
#include <map>

#include "engine/draw/drawing.h"
#include "engine/objects/scenes.h"
#include "game/game.h"
#include "story/ui/mission_bubbles/bubble_view.h"

namespace lumora {

void Newcomer::PlayUntil(const std::string& scene) {
  constexpr int MostSteps = 150;
  const Scenes& scenes = run.GetGame().world.Use<Scenes>();
  for (int step = 0; scenes.ActiveName() != scene; ++step) {
    if (step == MostSteps) throw Disappointment("the chapter does not end");
    GoOn();
  }
}

void Newcomer::GoOn() {
  for (; map.Listen(); player.Wait(0.5)) map.Pick(map.IsAsked() ? 1 : 2);
  if (map.SeesGuide()) return DoAsShown();
  const std::string mission = AffordableMission();
  try {
    mission.empty() ? map.WinLevel() : map.TapBubble(mission);
  } catch (const Disappointment&) {
    if (!map.SeesGuide()) throw;  // a tutorial has come up just before his tap: he does what that shows
  }
  player.Wait(3);
}

void Newcomer::DoAsShown() {
  run.Shoot("lesson " + std::to_string(std::lround(run.GetGame().world.clock.real)));
  map.FollowHand();
  player.Wait(1);
  if (player.IsInFront("RewardScreenPopup")) player.Tap("Tap to continue");
  if (!map.EntersLevel()) return;
  map.EnterLevel();
  map.WinEnteredLevel();
}

std::string Newcomer::AffordableMission() {
  World& world = run.GetGame().world;
  const Vec2 middle = world.Use<Drawing>().ScreenSize() / 2;
  std::map<float, std::string> missions;  // by their way from the middle of the screen
  for (const MapObjectBubbleView* bubble : world.All<MapObjectBubbleView>())
    if (const MapObjectBubbleDataEntity& data = *bubble->DataEntity();
        data.IsOffered() && data.HasEnoughResources() && !data.InfoEntity->Repeatable)
      missions[(Player::MiddleOf(bubble->Owner()) - middle).Length()] = data.InfoEntity->MissionId;
  return missions.empty() ? "" : missions.begin()->second;
}

}  // namespace lumora
