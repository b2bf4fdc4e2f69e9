/*
 * Shows a popup that prepares the player for the system's question, and passes the answer on. The
 * controller first asks the permissions handler whether a prompt may be shown, and reports a
 * refusal to its caller without opening anything. Otherwise it gives the view two handlers, and
 * the view gives each a way to close it.
 */
#include "modules/local_notifications/soft_prompt.h"

#include "engine/assets/content_check.h"
#include "engine/services/container.h"

namespace lumora {

void LocalNotificationSoftPromptView::Describe(Fields& fields) {
  PopupWith::Describe(fields);
  fields.Operation("Yes", &LocalNotificationSoftPromptView::Yes);
  fields.Operation("No", &LocalNotificationSoftPromptView::No);
}

void LocalNotificationSoftPromptView::CheckContent(ContentCheck& check) const {
  // These names must match the operations registered in Describe.
  for (const char* answer : {"Yes", "No"}) check.MustCall(*this, answer);
}

void LocalNotificationSoftPromptView::Answer(const std::function<void(Callback close)>& handler) {
  // The handler may call this long after the click, when the view may be gone, hence the check.
  const Callback close = [self = Ref(this)] {
    if (self) self->Close();
  };
  handler ? handler(close) : close();
}

void LocalNotificationsSoftPromptController::Inject(Injector& needs) {
  needs(signalBus);
  needs(permissions);
  popups.Inject(needs);
}

void LocalNotificationsSoftPromptController::TryDisplaySoftPrompt(
    const std::string& popup, LocalNotificationsRequestPromptSource source,
    std::function<void(LocalNotificationsSoftPromptDisplayStatus)> onFailure) {
  const auto status = permissions->CanShowSoftPrompt();
  if (status != LocalNotificationsSoftPromptDisplayStatus::NoError) return Call(onFailure, status);

  const auto dismiss = [signalBus = signalBus, source](bool accepted, const Callback& close) {
    // On yes, this runs after the system has answered, so the popup stays open until then. The
    // flag tells which button was pressed, not whether the system granted anything.
    signalBus->Fire(LocalNotificationSoftPromptDismissedSignal{accepted, source});
    close();
  };
  popups.OpenAs<LocalNotificationSoftPromptView>(
      popup, {.OnYesClick =
                  [permissions = permissions, dismiss](Callback close) {
                    permissions->AskOSForLocalNotificationsPermissions([=] { dismiss(true, close); });
                  },
              .OnNoClick = [dismiss](Callback close) { dismiss(false, close); }});
}

}  // namespace lumora
