#include "sdk/core/qv_api.h"

#include <stdexcept>

#include "base/log.h"
#include "sdk/core/api_controller.h"

namespace lumora {
namespace {

// A mistake in the game's handler does not stop the SDK.
void CallSafely(const std::function<void()>& callback) {
  if (callback) log::Guarded(callback);
}

}  // namespace

void QVApi::Init(std::shared_ptr<IPlayerProfile> profile, std::function<void()> onReady) {
  if (!ApiController::Current()) throw std::logic_error("QVHelper not found!");
  ApiController::Current()->Init(std::move(profile));
  CallSafely(onReady);
}

void QVApi::Login(std::function<void()> onDone) {
  if (ApiController::Ready("login")) CallSafely(onDone);
}

void QVApi::SaveData() {
  if (ApiController* controller = ApiController::Ready("save data")) controller->SaveProfile();
}

Guid QVApi::UserId() { return {}; }

bool QVApi::IsInit() { return ApiController::Current() && ApiController::Current()->IsInit(); }

DateTime QVTime::ReliableUtcNow() {
  return ApiController::Ready("get reliable UTC time now") ? DateTime::UtcNow() : DateTime(0, DateTime::Kind::Utc);
}

}  // namespace lumora
