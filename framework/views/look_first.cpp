#include "framework/views/look_first.h"

#include "engine/device/touch_history.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/image.h"

namespace lumora {

void LetLookFirst(World& world) {
  Object& cover = world.Create("FirstLook");
  cover.Add<Canvas>().SetSorting("Curtain", 0);
  cover.Add<Image>().color = Color().WithAlpha(0);
  cover.Add<FirstLook>();
}

void FirstLook::Created() {
  Run([this]() -> Routine {
    constexpr double Look = 0.6;
    const TouchHistory& fingers = GetWorld().Use<TouchHistory>();
    // What comes up may take long to load and draw, and nobody sees it before.
    do co_await NextFrame();
    while (!GetWorld().Use<Drawing>().IsWhole());
    co_await Seconds(Look);
    if (fingers.SecondsWithoutTouch() < Look) co_await Seconds(0.4);
    GetWorld().Destroy(Owner());
  });
}

}  // namespace lumora
