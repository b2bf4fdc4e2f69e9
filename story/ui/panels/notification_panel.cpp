/*
 * Takes a notification through showing, waiting and hiding. The end of the show animation starts
 * the wait, a tap or the timer ends it and starts the hide animation, and the end of that one
 * closes the panel and calls back. The wait flag decides whether a tap or the timer still counts.
 */
#include "story/ui/panels/notification_panel.h"

#include "engine/assets/content_check.h"
#include "engine/widgets/controls.h"
#include "story/ui/panels/ui_navigation.h"
#include "story/ui/views/view_parts.h"

namespace lumora {

void NotificationPanel::Describe(Fields& fields) {
  BasePanel::Describe(fields);
  fields("backgroundImage", backgroundImage);
  fields("iconImage", iconImage);
  fields("titleText", titleText);
  fields("descriptionText", descriptionText);
  fields("panelButton", panelButton);
  fields("changeViewAnimationController", changeViewAnimationController);
}

void NotificationPanel::CheckContent(ContentCheck& check) const {
  // OnCreate uses both without asking, and without the controller no signal would lead to the
  // callback.
  if (!panelButton || !changeViewAnimationController)
    return check.Refuse(*this, "needs a panelButton and a changeViewAnimationController");
  changeViewAnimationController->Need(check);
}

void NotificationPanel::OnCreate() {
  AddAutoListener(ButtonAutoListener(*panelButton, [this] {
    // A tap during the show or the hide animation finds the flag false and opens nothing.
    if (EndWait()) uiNavigation->ProcessClickOnPanel(*ContextData);
  }));
  Keep(changeViewAnimationController->OnShowComplete.On([this] { StartWait(); }));
  Keep(changeViewAnimationController->OnHideComplete.On([this] {
    Close();
    Call(onHideCallback);
  }));
}

void NotificationPanel::Initialize(UINavigationService& navigation, const ShowNotificationActionModel& note,
                                   Callback onHide) {
  // Both are stored before the data is set, so they are in place once the panel is filled.
  uiNavigation = navigation;
  onHideCallback = std::move(onHide);
  Initialize(note);
}

void NotificationPanel::OnInitialize() {
  const ShowNotificationActionModel& note = *ContextData;
  // What the note leaves empty keeps the look of the template.
  if (note.BackgroundSprite) backgroundImage->sprite = note.BackgroundSprite;
  if (note.IconSprite) iconImage->sprite = note.IconSprite;
  if (!note.TitleText.empty()) titleText->text = note.TitleText;
  if (!note.DescriptionText.empty()) descriptionText->text = note.DescriptionText;
}

void NotificationPanel::StartWait() {
  wait = true;
  // Without a positive time no timer starts, and the flag stays true until a tap.
  if (!ContextData || ContextData->IdleTimeInSeconds <= 0) return;
  Run([this]() -> Routine {
    co_await Seconds(ContextData->IdleTimeInSeconds);
    EndWait();
  });
}

bool NotificationPanel::EndWait() {
  // Reads and clears the flag in one step, so when tap and timer both come, the second gets false
  // and the view changes once.
  if (!std::exchange(wait, false)) return false;
  changeViewAnimationController->ChangeView();
  return true;
}

}  // namespace lumora
