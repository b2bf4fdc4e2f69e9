#include "engine/widgets/scroll_view.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"

namespace lumora {
namespace {

// The content's rectangle in the space of the window.
Rect Within(const Object& window, const Object& content) {
  const Object::Corners corners = content.WorldCorners();
  const Vec2 low = window.ToLocal(corners.bottomLeft).XY(), high = window.ToLocal(corners.topRight).XY();
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// How far a side of the content must move to fill its window again. A smaller content keeps to the start of its line.
float Missing(float contentLow, float contentSize, float windowLow, float windowSize, bool startsHigh) {
  const float high = windowLow + windowSize - contentLow - contentSize, low = windowLow - contentLow;
  if (contentSize <= windowSize) return startsHigh ? high : low;
  return high > 0 ? high : std::min(low, 0.0f);
}

// What takes a finger from the window, though nobody sees it. Another list is fine.
const Object* FindCover(const Object& window, const Object& object) {
  if (!object.IsActiveSelf() || object.Get<ScrollView>()) return nullptr;
  const auto* graphic = object.Get<Graphic>();
  if (graphic && graphic->takesTouches && graphic->color.a == 0 && Within(window, object).Overlaps(window.GetRect()))
    return &object;
  for (size_t i = 0; i < object.ChildCount(); ++i)
    if (const Object* cover = FindCover(window, object.Child(i))) return cover;
  return nullptr;
}

}  // namespace

Vec2 ScrollView::Excess() const {
  if (!content) return {};
  const Rect window = Window().GetRect(), inside = Within(Window(), *content);
  return {horizontal ? Missing(inside.x, inside.width, window.x, window.width, false) : 0,
          vertical ? Missing(inside.y, inside.height, window.y, window.height, true) : 0};
}

Vec2 ScrollView::Position() const {
  if (!content) return {};
  const Rect window = Window().GetRect(), inside = Within(Window(), *content);
  const auto share = [](float hidden, float all, float otherwise) { return all > 0.01f ? hidden / all : otherwise; };
  return {share(window.x - inside.x, inside.width - window.width, 0),
          share(window.y - inside.y, inside.height - window.height, 1)};
}

void ScrollView::SetPosition(Vec2 to) {
  if (!content) return;
  const Rect window = Window().GetRect(), inside = Within(Window(), *content);
  const Vec2 hidden = Vec2{std::max(0.0f, inside.width - window.width), std::max(0.0f, inside.height - window.height)};
  velocity = {};
  MoveBy(Vec2{window.x - inside.x, window.y - inside.y} - to * hidden);
}

void ScrollView::MoveBy(Vec2 distance) {
  if (!horizontal) distance.x = 0;
  if (!vertical) distance.y = 0;
  if (distance == Vec2() || !content) return;
  content->SetAnchoredPosition(content->GetPlace().position + distance);
}

void ScrollView::CheckContent(ContentCheck& check) const {
  for (const Object* behind = &Owner(); behind->Parent(); behind = behind->Parent())
    for (size_t i = behind->SiblingIndex() + 1; i < behind->Parent()->ChildCount(); ++i)
      if (const Object* cover = FindCover(Window(), behind->Parent()->Child(i)))
        check.Refuse(*this,
                     Compose("\"{0}\" lies in front of the list, is invisible and takes touches", {cover->name}));
}

// --- pointers

bool ScrollView::Catch() {
  constexpr float Visible = 100;  // units per second
  return std::exchange(velocity, {}).Length() > Visible;
}

void ScrollView::DragBegin(const Pointer& pointer) {
  finger = pointer.finger;
  velocity = {};
  grip = Window().ToLocal(pointer.world).XY();
}

void ScrollView::Drag(const Pointer& pointer) {
  if (finger != pointer.finger) return;
  dragged = true;
  const Vec2 point = Window().ToLocal(pointer.world).XY();
  Vec2 distance = point - std::exchange(grip, point);
  const Vec2 before = Excess();
  const Vec2 size = Window().GetRect().Size();
  // Beyond its end the content follows ever more slowly.
  if (before.x != 0) distance.x *= elasticity > 0 ? std::max(0.0f, 0.5f - std::abs(before.x) / size.x) : 0;
  if (before.y != 0) distance.y *= elasticity > 0 ? std::max(0.0f, 0.5f - std::abs(before.y) / size.y) : 0;
  MoveBy(distance);
  if (elasticity <= 0) MoveBy(Excess());
}

void ScrollView::DragEnd(const Pointer& pointer) {
  if (finger == pointer.finger) finger.reset();
}

void ScrollView::Scroll(const Pointer&, Vec2 steps) {
  velocity = {};
  MoveBy(Vec2{steps.x, -steps.y} * wheelStep);
  MoveBy(Excess());
}

// --- movement

void ScrollView::Enabled() {
  finger.reset();
  dragged = false;
  velocity = {};
  Object& window = viewport ? *viewport : Owner();
  window.GetOrAdd<ClipArea>();
  lastPosition = Position();
  if (content) ShowBars();  // else it would follow them
}

void ScrollView::LateUpdate() {
  if (!content) return;
  ReadBars();
  const auto seconds = static_cast<float>(GetWorld().clock.realDelta);
  const Vec2 place = content->GetPlace().position;
  if (std::exchange(dragged, false) || finger) {
    if (seconds > 0) velocity = Lerp(velocity, (place - lastContent) / seconds, std::min(1.0f, seconds * 10));
  } else {  // a long frame is some short ones, or the content would fly out of its window
    constexpr float ShortFrame = 1 / 30.0f;
    for (float left = std::min(seconds, 1.0f); left > 0; left -= ShortFrame) Glide(std::min(left, ShortFrame));
  }
  lastContent = content->GetPlace().position;
  ShowBars();
  const Vec2 now = Position();
  if ((now - lastPosition).Length() < 1e-5f) return;
  lastPosition = now;
  onChanged.Fire(now);
}

void ScrollView::Glide(float seconds) {
  const Vec2 excess = Excess();
  if (excess.x != 0) velocity.x = 0;
  if (excess.y != 0) velocity.y = 0;
  const float back = elasticity > 0 ? 1 - std::exp(-seconds / elasticity) : 1;
  const auto step = [back](float missing) {
    if (std::abs(missing) < 0.01f) return 0.0f;  // only rounding: it would tremble for ever
    return std::abs(missing) < 0.5f ? missing : missing * back;
  };
  MoveBy(velocity * seconds + Vec2{step(excess.x), step(excess.y)});
  velocity *= std::pow(glide, seconds);
  if (velocity.Length() < 1) velocity = {};
}

// Bars are moved by the player or by code, and follow the content otherwise.
void ScrollView::ReadBars() {
  Vec2 wanted = shownPosition;
  if (horizontalBar) wanted.x = horizontalBar->Share();
  if (verticalBar) wanted.y = verticalBar->Share();
  if (wanted == shownPosition) return;
  const Vec2 now = Position();
  SetPosition({wanted.x == shownPosition.x ? now.x : wanted.x, wanted.y == shownPosition.y ? now.y : wanted.y});
}

void ScrollView::ShowBars() {
  const Vec2 window = Window().GetRect().Size(), inside = Within(Window(), *content).Size(), now = Position();
  const auto show = [](Slider* bar, float share, float size) {
    if (!bar) return share;
    bar->handleSize = std::clamp(size, 0.05f, 1.0f);
    bar->value = Lerp(bar->min, bar->max, Clamp01(share));
    return bar->Share();
  };
  shownPosition.x = show(horizontalBar.Get(), now.x, window.x / std::max(inside.x, 1.0f));
  shownPosition.y = show(verticalBar.Get(), now.y, window.y / std::max(inside.y, 1.0f));
}

void ScrollView::Describe(Fields& fields) {
  fields("content", content);
  fields("viewport", viewport);
  fields("horizontal", horizontal);
  fields("vertical", vertical);
  fields("glide", glide);
  fields("elasticity", elasticity);
  fields("wheelStep", wheelStep);
  fields("horizontalBar", horizontalBar);
  fields("verticalBar", verticalBar);
  fields("onChanged", onChanged);
}

}  // namespace lumora
