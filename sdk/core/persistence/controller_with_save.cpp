#include "sdk/core/persistence/controller_with_save.h"

namespace lumora {

SavingController::SavingController(SdkRuntime& sdk, StateFile file)
    : BaseController(sdk), persistenceManager(sdk, std::move(file)) {
  updating = sdk.behaviour.ApplicationUpdate([this](float deltaTime, DateTime) {
    if (needSave && (secondsToRetry -= deltaTime) <= 0) Flush();
  });
  focusing = sdk.behaviour.FocusChanged.On([this](bool hasFocus) {
    if (!hasFocus) SaveUnsaved();
  });
}

bool SavingController::Flush() {
  ActionBeforeSave();
  const Measured timer = Measuring(".Save()");
  needSave = !WriteState();
  secondsToRetry = needSave ? SecondsBetweenFailedWrites : 0;
  return !needSave;
}

Measured SavingController::Measuring(std::string_view operation) const {
  return Measured(MeasureController::IsMeasureEnabled ? TypeName(typeid(*this)) : "", operation);
}

}  // namespace lumora
