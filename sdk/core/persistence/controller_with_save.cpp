#include "sdk/core/persistence/controller_with_save.h"

namespace lumora {

SavingController::SavingController(SdkRuntime& sdk, StateFile file)
    : BaseController(sdk), persistenceManager(sdk, std::move(file)) {
  sdk.states.Add(*this);
}

bool SavingController::Flush() {
  needSave = true;
  return sdk.states.Save({this});
}

Measured SavingController::Measuring(std::string_view operation) const {
  return Measured(MeasureController::IsMeasureEnabled ? TypeName(typeid(*this)) : "", operation);
}

}  // namespace lumora
