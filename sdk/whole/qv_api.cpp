#include "sdk/whole/qv_api.h"

#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_state_checker.h"
#include "sdk/core/settings/settings.h"
#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/session/identity/logon_strategy_controller.h"
#include "sdk/session/profile/player_profile_data_controller.h"
#include "sdk/whole/api_controller.h"

namespace lumora {

void QVApi::Init(std::shared_ptr<IPlayerProfile> profile, std::function<void()> onReady) {
  const Measured timer("QVApi.Init()");
  ApiController::Of(SdkRuntime::Required()).Init(std::move(profile), std::move(onReady));
}

void QVApi::MultiThreadInit(std::shared_ptr<IPlayerProfile> profile, std::function<void()> onReady, OnFail onFail) {
  ApiController::Of(SdkRuntime::Required()).MultithreadInit(std::move(profile), std::move(onReady), std::move(onFail));
}

void QVApi::Login(std::function<void()> onDone) {
  const Measured timer("QVApi.Login()");
  if (SdkRuntime* sdk = SdkStateChecker::CheckInitComplete("login")) ApiController::Of(*sdk).Login(std::move(onDone));
}

void QVApi::SaveData() {
  const Measured timer("QVApi.SaveData()");
  if (SdkRuntime* sdk = SdkStateChecker::CheckInitComplete("save data")) ApiController::Of(*sdk).SaveData();
}

bool QVApi::IsInit() { return SdkRuntime::IsInit(); }
bool QVApi::IsLogin() { return IsInit() && SdkRuntime::Current()->isLoginCompleted; }
bool QVApi::IsOnline() { return IsInit() && SdkRuntime::Current()->connection.IsOnline(); }
Guid QVApi::AppId() { return IsInit() ? SdkRuntime::Current()->Settings().AppId() : Guid(); }
Guid QVApi::UserId() { return IsInit() ? SdkRuntime::Current()->LocalUserId() : Guid(); }

std::shared_ptr<IPlayerProfile> QVApi::PlayerProfile() {
  return IsInit() ? ApiController::Of(*SdkRuntime::Current()).PlayerProfile() : nullptr;
}

bool QVApi::SaveUnsaved() { return !IsInit() || SdkRuntime::Current()->SaveUnsaved(); }

bool QVApi::NeedsNewStart() {
  return IsInit() && SdkRuntime::Current()->Get<PlayerProfileDataController>().HasWaiting();
}

bool QVApi::KnowsBackendsProfile() {
  return IsInit() && SdkRuntime::Current()->Get<PlayerProfileDataController>().KnowsRemoteProfile();
}

bool QVApi::HasBegunAlone() {
  return IsInit() && SdkRuntime::Current()->Get<PlayerProfileDataController>().HasBegunAlone();
}

bool QVApi::IsInStep() {
  if (!IsInit()) return false;
  const auto& economy = SdkRuntime::Current()->Get<TallyholdController>();
  return economy.QueueStarted() && economy.GetQueue().empty() &&
         SdkRuntime::Current()->Get<PlayerProfileDataController>().IsInStep();
}

TallyholdQueueModifierOnRequestFail QVApi::CustomTallyholdQueueModifierOnRequestFail() {
  return SdkRuntime::Required().Use<CustomQueueModifier>().hook;
}

void QVApi::SetCustomTallyholdQueueModifierOnRequestFail(TallyholdQueueModifierOnRequestFail modifier) {
  if (IsInit())
    return QVDebug::AppFlow.LogError("Can't set custom tallyhold queue modifier on request fail after initialization.");
  SdkRuntime::Required().Use<CustomQueueModifier>().hook = std::move(modifier);
}

std::string QVApi::DeviceId() {
  const auto* logonStrategy = AfterInit<LogonStrategyController>("get initial device id");
  return logonStrategy ? logonStrategy->DeviceId() : "";
}

BaseLogonStrategy QVApi::CustomLogonStrategy() { return ApiController::Of(SdkRuntime::Required()).CustomLogonStrategy; }

void QVApi::SetCustomLogonStrategy(BaseLogonStrategy strategy) {
  if (SdkRuntime* sdk = SdkStateChecker::CheckNotInit("custom logon strategy"))
    ApiController::Of(*sdk).CustomLogonStrategy = std::move(strategy);
}

Event<>& QVApi::OnInit() { return SdkRuntime::Required().OnInit; }
Event<>& QVApi::OnProfileUpdate() { return SdkRuntime::Required().OnProfileUpdate; }
Event<bool>& QVApi::FocusChanged() { return SdkRuntime::Required().FocusChanged; }

}  // namespace lumora
