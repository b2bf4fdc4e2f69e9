#include "framework/popups/look_first.h"

#include "engine/widgets/canvas.h"
#include "framework/popups/animated_popup.h"

namespace lumora {

void LetLookFirst(AnimatedPopup& popup) {
  if (!popup.window) return;
  auto& group = popup.window->GetOrAdd<CanvasGroup>();
  group.takesTouches = false;  // what lies behind the window takes them, and its buttons look as they always do
  popup.Run([&group]() -> Routine {
    co_await Seconds(1);
    group.takesTouches = true;
  });
}

}  // namespace lumora
