#include "framework/views/look_first.h"

#include "engine/device/touch_history.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/image.h"
#include "framework/views/ui_utils.h"

namespace lumora {

void LetLookFirst(World& world) {
  constexpr int BelowTestersWindows = 29999;
  Object& cover = world.Create("FirstLook");
  cover.Add<Canvas>().SetSorting("UI", BelowTestersWindows);
  cover.Add<Image>().color = Color().WithAlpha(0);
  cover.Add<InteractionSettingsComponent>();  // lets drags of the map through
  cover.Add<FirstLook>();
}

void FirstLook::Created() {
  Run([this]() -> Routine {
    const TouchHistory& fingers = GetWorld().Use<TouchHistory>();
    co_await NextFrame();  // what comes up may take long to load and draw, and nobody sees it before
    co_await Seconds(0.6);
    if (fingers.SecondsWithoutTouch() < 1) co_await Seconds(0.4);
    GetWorld().Destroy(Owner());
  });
}

}  // namespace lumora
