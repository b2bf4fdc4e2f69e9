#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/services/signals.h"
#include "framework/contracts/notifications.h"
#include "framework/popups/popup.h"

namespace lumora {

// Each is told how to close the popup.
struct SoftPromptAnswers {
  std::function<void(Callback close)> OnYesClick, OnNoClick;
};

// Tells why reminders are good, before the system asks. Which one opens is up to whoever asks for it.
class LocalNotificationSoftPromptView final : public PopupWith<SoftPromptAnswers> {
 public:
  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Yes() { Answer(Data().OnYesClick); }
  void No() { Answer(Data().OnNoClick); }
  void Answer(const std::function<void(Callback close)>& handler);
};

class LocalNotificationsSoftPromptController : public ILocalNotificationsSoftPromptController {
 public:
  void Inject(Injector& needs);
  void TryDisplaySoftPrompt(const std::string& popup, LocalNotificationsRequestPromptSource source,
                            std::function<void(LocalNotificationsSoftPromptDisplayStatus)> onFailure) override;

 private:
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ILocalNotificationsPermissionsHandler> permissions;
  PopupOpener popups;
};

}  // namespace lumora
