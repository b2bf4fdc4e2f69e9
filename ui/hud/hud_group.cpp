#include "ui/hud/hud_group.h"

#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"
#include "ui/hud/hud_view_manager.h"

namespace lumora {

void HudGroup::Describe(Fields& fields) {
  fields("isShown", isShown);
  fields("away", away);
  fields("across", across);
}

void HudGroup::Created() {
  home = Owner().GetPlace().position;
  Keep(GetWorld().Use<Drawing>().screenChanged.On([this] { Show(); }));
  Show();
}

void HudGroup::LateUpdate() {
  constexpr float secondsIn = 0.35f, secondsOut = 0.2f;
  if (share == (isShown ? 1 : 0)) return;
  if (!isShown)  // whatever it makes room for comes over it at once
    for (Canvas* canvas : Owner().All<Canvas>()) canvas->overridesSorting = false;
  share = Clamp01(share + static_cast<float>(GetWorld().clock.realDelta) / (isShown ? secondsIn : -secondsOut));
  Show();
}

void HudGroup::Show() {
  const float rest = 1 - share;
  const Vec2 screen = GetWorld().Use<Drawing>().ScreenSize(), place = screen.x > screen.y ? home + across : home;
  Owner().SetAnchoredPosition(place + away * (rest * rest * (2.7f * rest - 1.7f)));  // swings a little beyond its place
  CanvasGroup& group = Owner().GetOrAdd<CanvasGroup>();
  group.alpha = Clamp01(share * 2);
  group.takesTouches = isShown;
}

void FollowsHud::LateUpdate() {
  if (!hud) hud = GetWorld().First<HudViewManager>();
  Owner().Get<HudGroup>()->isShown = hud ? hud->ShowsButtons() : !hudModule;
}

}  // namespace lumora
