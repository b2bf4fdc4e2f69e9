#include "sdk/core/persistence/controller_with_save.h"

namespace lumora {

SavingController::SavingController(SdkRuntime& sdk, StateFile file)
    : BaseController(sdk), persistenceManager(sdk, std::move(file)) {
  updating = sdk.behaviour.ApplicationUpdate([this](float deltaTime, DateTime) {
    if (needSave && (secondsToRetry -= deltaTime) <= 0) SaveUnsaved();
  });
  focusing = sdk.behaviour.FocusChanged.On([this](bool hasFocus) {
    if (!hasFocus) SaveUnsaved();
  });
}

bool SavingController::Flush() {
  ActionBeforeSave();
  const Measured timer = Measuring(".Save()");
  return EndSave(WriteState());
}

bool SavingController::SaveTogetherWith(const PreparedState& other) {
  ActionBeforeSave();
  const Measured timer = Measuring(".SaveTogetherWith()");
  const auto own = PrepareState();
  return EndSave(own && PersistenceManager::Write(sdk, {*own, other}));
}

bool SavingController::EndSave(bool isSaved) {
  needSave = !isSaved;
  secondsToRetry = needSave ? SecondsBetweenFailedWrites : 0;
  if (isSaved) ActionAfterSave();
  return isSaved;
}

Measured SavingController::Measuring(std::string_view operation) const {
  return Measured(MeasureController::IsMeasureEnabled ? TypeName(typeid(*this)) : "", operation);
}

}  // namespace lumora
