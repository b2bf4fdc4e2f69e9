#include "ui/message_popups/message_popup_view.h"

#include <any>

namespace lumora {

void MessagePopupView::Describe(Fields& fields) {
  AnimatedPopup::Describe(fields);
  fields("title", title);
  fields("description", description);
}

void MessagePopupView::Created() {
  Keep(OnInited.On([this](BasePopup&) { ShowMessage(); }));
}

void MessagePopupView::ShowMessage() {
  const auto* message = std::any_cast<BaseMessagePopupDataEntity>(&PopupDataEntity()->Data);
  if (!message) return;
  if (title) title->text = message->Title;
  if (description) description->text = message->Description;
}

}  // namespace lumora
