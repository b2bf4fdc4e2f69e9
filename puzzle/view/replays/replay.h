#pragma once
#include <functional>
#include <memory>

#include "base/date_time.h"
#include "puzzle/level/action_script.h"

namespace lumora {

namespace puzzle {
class FeaturesManager;
struct Match3Level;
}  // namespace puzzle

// One game as data: its level before the first piece was dealt, the seed, and every action that reached the rules.
struct Replay {
  puzzle::Actions Actions;
  DateTime CapturedAt;  // local
  std::shared_ptr<const puzzle::Match3Level> Level;
  int Seed = 0;

  std::shared_ptr<puzzle::Match3Level> LevelToPlay() const;  // a new copy each time

  Json Write() const;
  static Replay Read(const Json& json, std::shared_ptr<const puzzle::FeaturesManager> catalogue);  // throws JsonError
};

class ReplayRecorder {
 public:
  std::shared_ptr<Replay> CurrentReplay;

  void CreateNewReplay(int seed, const puzzle::Match3Level& level);
  void AddRecordAction(std::shared_ptr<puzzle::IAction> action) { CurrentReplay->Actions.push_back(std::move(action)); }
  void Reset() { CurrentReplay = nullptr; }
};

// Hands out the actions of a replay one by one.
class ReplayPlayer {
 public:
  using PlayAction = std::function<void(const std::shared_ptr<puzzle::IAction>&)>;
  explicit ReplayPlayer(PlayAction playDelegate) : playDelegate(std::move(playDelegate)) {}

  std::shared_ptr<const Replay> CurrentReplay;

  bool PlayNextAction();                      // false when none is left; throws without a replay
  const puzzle::IAction* NextAction() const;  // null when none is left
  void Reset() { currentStep = 0; }
  size_t TotalSteps() const { return CurrentReplay ? CurrentReplay->Actions.size() : 0; }
  size_t CurrentStep() const { return currentStep + 1; }  // the one to come, from 1

 private:
  PlayAction playDelegate;
  size_t currentStep = 0;
};

}  // namespace lumora
