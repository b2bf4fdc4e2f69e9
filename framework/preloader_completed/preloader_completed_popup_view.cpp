#include "framework/preloader_completed/preloader_completed_popup_view.h"

#include "engine/objects/world.h"
#include "framework/preloader_view/preloader_view.h"

namespace lumora {

void PreloaderCompletedPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("backgroundImage", backgroundImage);
}

void PreloaderCompletedPopupView::Initialized() {
  if (backgroundImage) ShowPicture(*backgroundImage, Data().ImageRawData);
}

void PreloaderCompletedPopupView::Created() {
  Keep(OnClose.On([this](BasePopup&) {
    // The popup manager may still need it in this frame, and may have put it away meanwhile.
    GetWorld().Post([self = Ref(*this)] {
      if (self && self->Owner().IsActive()) self->GetWorld().Destroy(self->Owner());
    });
  }));
}

}  // namespace lumora
