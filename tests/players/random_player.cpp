#include "tests/players/random_player.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>
#include <vector>

#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/input_field.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/rewards.h"
#include "framework/loading/loading_popup.h"
#include "game/game.h"
#include "modules/level_map/view/level_view.h"
#include "modules/tutorial_engine/tutorial_elements.h"
#include "puzzle/play/game.h"
#include "puzzle/view/match3_controller.h"
#include "story/ui/dialog/dialog_view.h"

namespace lumora {
namespace {

std::string At(Vec2 place) {
  return std::to_string(std::max(0, static_cast<int>(place.x))) + ' ' +
         std::to_string(std::max(0, static_cast<int>(place.y)));
}

Vec2 ScreenOf(World& world) { return world.Use<Drawing>().ScreenSize(); }

bool IsPopupOpen(World& world) {
  const auto popups = world.PersistentScene().container->Find<IPopupViewManager>();
  return popups && popups->CurrentOpenedPopup();
}

bool AsksForMoney(const Player::Target& target) { return target.name.ends_with("/Price"); }

bool LeadsOut(const Player::Target& target) {  // of a popup
  return target.name.ends_with("/Close") || target.name.ends_with("/Done") || target.name.ends_with("/Ok");
}

// Where a tutorial of the map points, if one speaks.
const Object* PointingHand(World& world) {
  const auto* const speech = world.First<MapTutorialSpeech>();
  return speech ? speech->Owner().Parent()->FindChild("Hand(Clone)") : nullptr;
}

}  // namespace

RandomPlayer::RandomPlayer(GameRun& run, uint32_t seed) : run(run), dice(seed) {
  if (OneIn(3)) planned.push_front(LateAnswers());
  if (OneIn(3)) planned.push_front("frames are uneven");
}

std::string RandomPlayer::NextLine() {
  if (planned.empty() && movesLeft > 0 && !OneIn(25)) {  // or no level would ever be won
    std::string move = MoveOnBoard();
    if (!move.empty()) return --movesLeft, move;
  }
  if (planned.empty() && linesLeft-- <= 0) PlanTheEnd();
  if (planned.empty()) PlanAnything();
  return TakePlanned();
}

std::string RandomPlayer::TakePlanned() {
  std::string line = std::move(planned.front());
  planned.pop_front();
  return line;
}

void RandomPlayer::PlanAnything() {
  const int what = Roll(100);
  planned.push_back(what < 75 ? Tap() : what < 90 ? Gesture() : Event());
  if (OneIn(2)) planned.push_back("wait " + std::to_string(1 + Roll(OneIn(5) ? 60 : 15)) + " tenths");
}

void RandomPlayer::PlanTheEnd() {
  if (OneIn(2)) planned.push_back("find a level");
  planned.push_back("remember the progress");
  planned.push_back(OneIn(3) ? "quit" : "kill");
}

Vec2 RandomPlayer::AnyPoint() {
  const Vec2 screen = ScreenOf(run.GetGame().world);
  return {static_cast<float>(Roll(static_cast<int>(screen.x))), static_cast<float>(Roll(static_cast<int>(screen.y)))};
}

std::string RandomPlayer::MoveOnBoard() {
  World& world = run.GetGame().world;
  auto* const board = Match3Controller::Find(world);
  if (!board || board->LevelHasEnded() || IsPopupOpen(world)) return "";
  if (board->CoreIsBusy()) return "wait 5 tenths";
  const Vec2Int cell = puzzle::AttentivePlayer(board->GetCore().GameBoard());
  const auto& view = dynamic_cast<const IAnimatableView&>(*board->FieldMediator());
  return "touch " + At(Camera::Main(world)->WorldToScreen(view.SlotPositionToWorldPosition({cell.X, cell.Y})));
}

std::string RandomPlayer::Tap() {
  World& world = run.GetGame().world;
  const auto* const dialog = world.First<DialogView>();
  if (dialog && dialog->IsWaitingForTap() && !OneIn(10)) return "touch " + At(ScreenOf(world) / 2);
  if (const Object* hand = PointingHand(world); hand && !OneIn(3)) return "touch " + At(hand->Position().XY());
  const auto targets = run.GetPlayer().Targets();
  const std::string place = At(targets.empty() || OneIn(8) ? AnyPoint() : Choose(targets).place);
  if (OneIn(8)) planned.push_back("touch " + place);  // once more
  if (!targets.empty() && OneIn(10)) return "touch " + place + " and " + At(Choose(targets).place);
  return "touch " + place;
}

std::string RandomPlayer::Gesture() {
  World& world = run.GetGame().world;
  if (dynamic_cast<InputField*>(world.Use<Ui>().Focused()) && !OneIn(3)) {
    static constexpr const char* Texts[] = {"Ada", "0", "-1", "Ünï <b>cödé</b> {0}", "a name that is much too long"};
    return std::string("type ") + Choose(Texts);
  }
  switch (Roll(5)) {
    case 0:
      return "zoom in";
    case 1:
      return "zoom out";
    case 2:
      return "hold " + At(AnyPoint());
    default:
      return "drag " + At(AnyPoint()) + " to " + At(AnyPoint());
  }
}

std::string RandomPlayer::GoOrCome() {
  static constexpr const char* Changes[] = {"the server goes", "the server comes", "the economy goes",
                                            "the economy comes"};
  return Choose(Changes);
}

std::string RandomPlayer::LateAnswers() { return "answers come late by " + std::to_string(Roll(1000)); }

std::string RandomPlayer::Event() {
  Container& project = *run.GetGame().world.PersistentScene().container;
  switch (Roll(8)) {
    case 0:
      return "let " + std::to_string(1 + Roll(30)) + " hours pass";
    case 1:
      planned.push_back("switch away");
      planned.push_back("wait 1");
      return "switch back";
    case 2:
      return GoOrCome();
    case 3: {
      static constexpr const char* Answers[] = {"cancelled", "declined", "pending", "in 90 seconds"};
      return std::string("the store answers ") + Choose(Answers);
    }
    case 4:
      if (project.Find<IChestsManager>() && run.GetPlayer().CanTap("Play") &&
          !Match3Controller::Find(run.GetGame().world))
        return std::string("win a chest ") + (OneIn(2) ? "BronzeChest" : "SilverChest");
      [[fallthrough]];
    default:
      return "wait " + std::to_string(1 + Roll(8));
  }
}

void FindALevel(GameRun& run) {
  constexpr int MostTaps = 400;
  World& world = run.GetGame().world;
  Player& player = run.GetPlayer();
  bool isAskedFor = false, isEntered = false;
  SignalBus& signals = *world.PersistentScene().container->Get<SignalBus>();
  const auto asking = signals.On<LevelStartRequestSignal>([&](const auto&) { isAskedFor = true; });
  const auto entering = signals.On<OnLoadingStartedSignal>([&](const OnLoadingStartedSignal& signal) {
    isEntered = signal.LoadingContextEntity.LoadingReason == LoadingContextEntity::DIRECTION_TO_ZUDADER_LEVEL;
  });
  std::mt19937 dice;  // always the same
  std::map<std::string, int> tried;
  const Vec2 screen = ScreenOf(world);
  auto anywhere = [&, turn = 0]() mutable {  // in the middle, and all over the screen
    const float part = static_cast<float>(++turn) / 2;
    return turn % 2 ? screen / 2
                    : Vec2{std::fmod(part * 0.755f, 1.f) * screen.x, std::fmod(part * 0.57f, 1.f) * screen.y};
  };
  const auto isNew = [&](const Player::Target& target) { return tried[target.name] == 0; };
  const auto waysOnScreen = [&] {
    std::vector<Player::Target> ways = player.Targets();
    std::erase_if(ways, AsksForMoney);
    return ways;
  };
  const auto scrollToSomethingNew = [&] {
    for (const float way : {-0.6f, 0.6f})
      for (int drags = 0; drags < 6 && std::ranges::none_of(waysOnScreen(), isNew); ++drags) run.OnMap().Drag({0, way});
  };
  for (int taps = 0; taps < MostTaps; ++taps) {
    std::vector<Player::Target> targets = waysOnScreen();
    targets.push_back({"anywhere", anywhere()});
    if (const Object* hand = PointingHand(world)) targets.push_back({"where the hand points", hand->Position().XY()});
    if (world.First<LevelView>() && !IsPopupOpen(world)) targets.push_back({"the map, to scroll it"});
    const auto leastTried = std::ranges::min_element(targets, {}, [&](const Player::Target& target) {
      return tried[target.name] / (LeadsOut(target) ? 4 : 1);  // he opens more popups than one
    });
    // Now and then another one, or he could go round in circles.
    const Player::Target next = dice() % 3 ? *leastTried : targets[dice() % targets.size()];
    ++tried[next.name];
    next.place == Vec2() ? scrollToSomethingNew() : player.Touch(next.place);
    player.Wait(1);
    if (!std::exchange(isAskedFor, false)) continue;
    player.Wait(1);
    if (player.IsInFront("NotEnoughtLivesPopup") || player.IsInFront("ComingSoonPopup")) return;
    if (!isEntered) continue;
    return player.Until([&] { return world.First<LoadingPopup>() ? "the level is loaded for ever" : ""; });
  }
  std::string ways;
  for (const auto& [name, count] : tried) ways += "\n  " + std::to_string(count) + " times " + name;
  throw Disappointment("no way leads to a level. What was tapped:" + ways);
}

}  // namespace lumora
