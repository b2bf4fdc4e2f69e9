#include "modules/debug_options/asking_querier.h"

#include "engine/device/device.h"

namespace lumora {
namespace {

constexpr const char* WasAnswered = "NotificationPromptAnswered";  // in the device's store

}  // namespace

void AskingPermissionsQuerier::Initialize() {
  answers = signalBus->On<LocalNotificationSoftPromptDismissedSignal>([](const auto&) {
    Device::Current().store->SetInt(WasAnswered, 1);
    Device::Current().store->Save();
  });
}

bool AskingPermissionsQuerier::CanShowPermissionsPrompt() { return !Device::Current().store->Has(WasAnswered); }

}  // namespace lumora
