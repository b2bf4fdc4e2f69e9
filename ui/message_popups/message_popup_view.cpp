#include "ui/message_popups/message_popup_view.h"

namespace lumora {

void MessagePopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("title", title);
  fields("description", description);
}

void MessagePopupView::Initialized() {
  if (title) title->text = Data().Title;
  if (description) description->text = Data().Description;
}

}  // namespace lumora
