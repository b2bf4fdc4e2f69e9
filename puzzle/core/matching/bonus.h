#pragma once

#include <span>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"

namespace lumora::puzzle {

// Makes the bonus on this cell go off.
struct ActivateBonusEvent : GameBoardBaseEvent {};

// A bonus piece counted towards a goal of the kind of BonusTarget.
struct ActivateBonusTargetEvent : GameBoardBaseEvent {
  QuestTargetBase* BonusTarget;
  int32_t ChipId = 0;
};

// Shows a bonus piece going off.
struct ActivateBonusViewResult {
  Vec2Int BonusPosition;
  const ComponentClass* BonusType;
  std::vector<const ComponentClass*> ChipComponentsTypes;
};

// A piece that goes off when it is destroyed, once. What it then does is up to its kind.
class BonusComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Handles<&BonusComponent::ProcessActivateBonusEvent>();
    is.WrittenKey<&BonusComponent::BonusPriority>("BonusPriority");
  }

  virtual int32_t BonusPriority() const { return 0; }  // a rank among bonuses, for the view
  // A new goal of the class that counts this kind of bonus.
  virtual std::shared_ptr<QuestTargetBase> GoalKind() const { return nullptr; }

 protected:
  virtual void MainAction(GameBoardResults& results) = 0;
  virtual void AddActivationResult(GameBoardResults& results);
  std::vector<const ComponentClass*> ChipComponentsTypes() const;

 private:
  void ProcessActivateBonusEvent(GameBoardResults& results, const ActivateBonusEvent& event);
  Fresh<bool> isActivated = false;
};

// Lets the destruction of its piece set off the piece's bonus.
class BonusActivatorComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.BonusActivatorComponent");
    is.Priority(1000);
    is.Handles<&BonusActivatorComponent::ProcessChipDestroyedEvent>();
  }

 private:
  void ProcessChipDestroyedEvent(GameBoardResults& results, const ChipDestroyedEvent& event);
};

// What a tap leaves on the tapped cell. The bonus pieces bind their rules to this in the core's services; without them
// taps leave nothing.
class IBonusRules {
 public:
  virtual ~IBonusRules() = default;
  // The component that makes the group's bonus piece once the cell is empty; null for a group that is too small.
  virtual std::unique_ptr<Component> GeneratorFor(const Group& group) = 0;
  // The same for touching bonus pieces that were tapped together: it makes their combination, which goes off at once.
  virtual std::unique_ptr<Component> GeneratorForCombination(std::span<BonusComponent* const> bonuses) = 0;
};

}  // namespace lumora::puzzle
