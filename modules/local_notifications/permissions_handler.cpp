/*
 * Joins two separate conditions for reminders: a switch saved in the player's profile, and what
 * the platform querier reports of the system. The switch is turned on at the start and whenever
 * the app regains focus. Changes of it are saved and then announced through signals, so listeners
 * can read the new state back from here. Before a soft prompt, the querier is asked first and a
 * configured flow second. The system's answer to a permission request comes back through a
 * callback, which fires its signals before it calls whoever asked.
 */
#include "modules/local_notifications/permissions_handler.h"

#include "base/zembla_logger.h"
#include "sdk/flows/qv_flows.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

constexpr const char* SoftPromptVariable = "CanShowSoftPrompt";

}  // namespace

void LocalNotificationsPermissionsHandler::Complain(const std::string& what) {
  ZemblaLogger::LogError("[LocalNotificationsPermissionsHandler] " + what);
}

void LocalNotificationsPermissionsHandler::Inject(Injector& needs) {
  needs(signalBus);
  needs(configs);
  needs(profiles);
  needs(querier);
  needs(asyncProcessor);
}

void LocalNotificationsPermissionsHandler::Initialize() {
  focusChanges = QVApi::FocusChanged().On([this](bool hasFocus) {
    if (!hasFocus) return;
    SetLocalNotificationsEnabled(true);
    // Fires even if the switch was already on, where the call above returns early and announces
    // nothing. The system's own setting may have changed while the player was away.
    signalBus->Fire(LocalNotificationsUpdateTraitsSignal{});
  });
  SetLocalNotificationsEnabled(true);
}

void LocalNotificationsPermissionsHandler::SetLocalNotificationsEnabled(bool enabled) {
  // Without this, each return to the game would save the profile and announce a change that did
  // not happen.
  if (enabled == LocalNotificationsEnabled()) return;
  Profile().AreLocalNotificationsEnabled = enabled;
  profiles->Save();
  signalBus->Fire(LocalNotificationsEnabledSettingChange{enabled});
  signalBus->Fire(LocalNotificationsUpdateTraitsSignal{});
}

LocalNotificationsSoftPromptDisplayStatus LocalNotificationsPermissionsHandler::CanShowSoftPrompt() {
  using enum LocalNotificationsSoftPromptDisplayStatus;
  if (!querier->CanShowPermissionsPrompt()) return OSPromptNotAllowed;
  return AskFlowForSoftPrompt() ? NoError : FlowPreventedDisplay;
}

bool LocalNotificationsPermissionsHandler::AskFlowForSoftPrompt() {
  const auto config = ReadOrLog(*configs);
  // With no config there is no flow to object, so the prompt is allowed. A missing or wrongly
  // typed variable below forbids it instead.
  if (!config) return Complain("Could not find config entity for local notifications"), true;
  QVFlow& flow = *config->SoftPromptDisplayFlow;
  if (flow.State() == FlowStateEnum::NotActive) flow.Activate(true);
  const QVFlowVariables variables = flow.Variables();
  if (!variables.Contains(SoftPromptVariable)) return Complain("Could not find flow variable CanShowSoftPrompt"), false;
  const auto canShow = variables.Of<bool>(SoftPromptVariable);
  if (!canShow) return Complain("Flow variable CanShowSoftPrompt is not a bool type variable"), false;
  // A variable of the right type that holds no value counts as a no.
  return canShow->Value().value_or(false);
}

void LocalNotificationsPermissionsHandler::AskOSForLocalNotificationsPermissions(Callback onComplete) {
  const auto answer = [this, onComplete](const LocalNotificationsPermissionsQuery& query) {
    // An error is only logged: the signals and the callback still follow, so the caller is not
    // left waiting.
    if (!query.ErrorMessage.empty()) Complain(query.ErrorMessage);
    signalBus->Fire(LocalNotificationsUpdateTraitsSignal{});
    signalBus->Fire(LocalNotificationsPermissionsChangedSignal{query});
    Call(onComplete);
  };
  asyncProcessor->Process([querier = querier, answer] { return querier->AskForNotificationsPermissions(answer); });
}

}  // namespace lumora
