#pragma once
#include <memory>

#include "framework/contracts/callbacks.h"

namespace lumora {

class MapTutorialCanvas;
class SignalBus;
struct BaseEndStepCondition;

// Waits for what ends a step.
class BaseEndStepConditionChecker {
 public:
  // Throws std::out_of_range for a condition of no known kind.
  static std::unique_ptr<BaseEndStepConditionChecker> Make(const std::shared_ptr<BaseEndStepCondition>& condition,
                                                           MapTutorialCanvas& canvas,
                                                           const std::shared_ptr<SignalBus>& signalBus);
  virtual ~BaseEndStepConditionChecker() = default;

  virtual void StartHandling(Callback callback) = 0;
  virtual void Dispose() = 0;                         // it may start again
  virtual bool WaitsUnseen() const { return false; }  // also while the step is out of the player's sight
};

}  // namespace lumora
