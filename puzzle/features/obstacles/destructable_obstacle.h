#pragma once

#include <string>

#include "puzzle/core/board/board.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/matching/group.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

// Pieces that stay in their cell and take several hits: crate, golden ore, chest. A hit is a ChipDestroyAttempt on the
// cell, or a tap group that goes beside it. When the last strength is gone and shown, the piece is destroyed like any
// other. A new kind says how long each change takes, how it is shown, and names its event:
//
//   struct UrnDestroyedEvent : ObstacleDestroyedEvent {
//     static constexpr std::string_view kName = "M3C.GameplayFeatures.Urn.UrnDestroyedEvent";
//   };
//   class UrnComponent : public DestructableObstacleComponent<UrnDestroyedEvent> { ... };

struct ObstacleDestroyedEvent : GameBoardBaseEvent {};

// Counts its hits down.
class ContiniousDestructibleComponent : public ChipComponent {
 public:
  int32_t CurrentStrength() const { return currentStrength; }
  bool IsDestroyed() const { return currentStrength <= 0; }
  std::string ToString() const override { return "Current strenght: " + std::to_string(currentStrength); }

 protected:
  explicit ContiniousDestructibleComponent(int32_t strength) : currentStrength(strength) {}
  void DecreaseStrenght(GameBoardResults& results) {
    if (IsDestroyed()) return;
    --currentStrength;
    OnStrengthDecreased(results);
  }
  virtual void OnStrengthDecreased(GameBoardResults& results) = 0;

  int32_t currentStrength;
};

class BaseObstacleComponent : public ContiniousDestructibleComponent {
 public:
  static void Describe(ComponentClass& is);
  bool GetLockedComponents(ComponentTypes& locked) const override;
  void UnlockDestruction();

 protected:
  using ContiniousDestructibleComponent::ContiniousDestructibleComponent;
  // In milliseconds; the strength is the one after the hit.
  virtual int32_t ChangeStateDurationForStrength(int32_t strength) const = 0;
  virtual void NewDecreaseResult(GameBoardResults& results, int32_t duration) = 0;
  virtual void NewObstacleDestroyedEvent(GameBoardResults& results, int32_t delay) = 0;
  virtual void AddDestructHandler() = 0;

 private:
  void ProcessInit(GameBoardResults&, const InitEvent&);
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) { DecreaseStrenght(results); }
  void ProcessGroupDestroyed(GameBoardResults& results, const GroupDestroyedTriggeredEvent& event);
  void OnStrengthDecreased(GameBoardResults& results) override;
  int32_t ChangeDuration() const { return ChangeStateDurationForStrength(currentStrength); }

  GroupDestroyedSpreader triggers;
  Fresh<GroupRef> innerEventGroup;  // a group that touches several sides counts once
  bool isDestroyComponentLocked = true;
};

template <class TEvent>
class ObstacleDestructHandlerComponent;

template <class TEvent>
class DestructableObstacleComponent : public BaseObstacleComponent {
 protected:
  using BaseObstacleComponent::BaseObstacleComponent;

 private:
  void NewObstacleDestroyedEvent(GameBoardResults& results, int32_t delay) override {
    results.AddEvent<TEvent>(Slot(), delay);
  }
  void AddDestructHandler() override { Chip()->template GetOrAddComponent<ObstacleDestructHandlerComponent<TEvent>>(); }
};

// Waits for the obstacle's end and then lets the piece be destroyed.
template <class TEvent>
class ObstacleDestructHandlerComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Obstacles.ObstacleDestructHandlerComponent`1[[" + std::string(TEvent::kName) +
             ", Zembla-Modules-PuzzleCore]]");
    is.Priority(-1);
    is.Handles<&ObstacleDestructHandlerComponent::ProcessDestroyed>();
  }

 private:
  void ProcessDestroyed(GameBoardResults& results, const TEvent&) {
    auto* obstacle = Chip()->template GetComponent<DestructableObstacleComponent<TEvent>>();
    if (!obstacle) return;
    obstacle->UnlockDestruction();
    if (Slot()) results.AddEvent<ChipDestroyAttempt>(Slot(), 0);
  }
};

}  // namespace lumora::puzzle
