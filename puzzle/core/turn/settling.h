#pragma once

#include <map>
#include <memory>
#include <utility>
#include <vector>

#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/turn/manager.h"

namespace lumora::puzzle {

class SolidBody;

// Lets pieces fall and refills the board, one step in each turn phase, until nothing moves any more.
class GravityAndGenerationManagerZudaDer : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Gravity.GravityAndGenerationManagerZudaDer");
    is.Priority(3600);
    is.Handles<&GravityAndGenerationManagerZudaDer::ProcessCheckGravityEvent>();
  }

 private:
  void ProcessCheckGravityEvent(const StartGravityManager& event);
  // Each answers whether there was something to do.
  bool TryApplyGravity();
  bool TryMoveChips();
  bool TryGenerateNewChips();
  void CountNeededPieces();
  void ClearCreatingBonusFlag();

  std::vector<std::pair<int, int>> neededPieces;  // by spawn group
  bool allCellsHaveBonusFlag = false;
};

// On a stable board, lets the pieces that generate others do their work.
class GeneratorsManager : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Generators.GeneratorsManager");
    is.Priority(4000);
    is.Handles<&GeneratorsManager::HandleGravityCompleted>();
  }

 private:
  void HandleGravityCompleted(const GravityCompletedZudaDer& event);
  int count = -1;  // generators on the first stable board; with none, later ones never run
};

// Joins the pieces of solid bodies when the level starts.
class SolidBodyManager : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.SolidBody.SolidBodyManager");
    is.Priority(1000);
  }
  void InitializeInternal() override;

 private:
  std::map<int32_t, std::shared_ptr<SolidBody>> solidBodies;
};

// In swap-and-match levels: destroys the marked pieces, and once there are none lets the pieces above fall.
class DestructionAndGravityManager : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Gravity.DestructionAndGravityManager");
    is.Priority(3600);
    is.Handles<&DestructionAndGravityManager::ProcessCheck>();
  }

 private:
  void ProcessCheck(const CheckGravityAndChipDestruction& event);
  bool StartDestruction();
  bool StartGravity();
};

}  // namespace lumora::puzzle
