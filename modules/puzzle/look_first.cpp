#include "modules/puzzle/look_first.h"

#include "engine/widgets/canvas.h"
#include "framework/popups/animated_popup.h"

namespace lumora {

void LetLookFirst(AnimatedPopup& popup) {
  auto& group = popup.Owner().GetOrAdd<CanvasGroup>();  // that of the window opens and closes it
  group.interactable = false;
  popup.Run([&group]() -> Routine {
    co_await Seconds(1);
    group.interactable = true;
  });
}

}  // namespace lumora
