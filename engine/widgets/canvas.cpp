/*
 * Places canvases, decides which are painted by themselves, and walks their objects to paint them
 * or to find what lies under a point. Both uses share Walk, which hands graphics to a visitor with
 * the alpha and touch settings gathered from the groups above: Painter draws at once, Finder
 * collects hits. Fit registers a working canvas first and then scales and sizes it if it is
 * topmost and not of the mode World. Conversions between screen and world take mode and camera
 * from the topmost canvas.
 */
#include "engine/widgets/canvas.h"

#include <algorithm>

#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/widgets/kinds.h"
#include "engine/widgets/pointer.h"

namespace lumora {

// --- place

bool Canvas::IsTopmost() const { return !Owner().Parent() || !Owner().Parent()->InParents<Canvas>(Include::Inactive); }

Canvas* Canvas::Topmost(const Object& object) {
  Canvas* found = nullptr;
  // Each round goes on from the parent of the canvas found last; searching from its own object
  // would find the same one forever.
  for (Canvas* next = Nearest(object); next;) {
    found = next;
    const Object* above = found->Owner().Parent();
    next = above ? Nearest(*above) : nullptr;
  }
  return found;
}

Canvas* Canvas::Nearest(const Object& object) { return object.InParents<Canvas>(Include::Inactive); }

Camera* Canvas::SeenBy() const {
  const Canvas* top = Topmost(Owner());
  // Null tells the callers that world units are pixels.
  if (top->mode == CanvasMode::Overlay) return nullptr;
  return top->camera ? top->camera.Get() : Camera::Main(GetWorld());
}

float Canvas::PixelsPerUnit() const {
  const Camera* camera = SeenBy();
  // An orthographic size of 5 shows 10 units of height, so a view 1080 pixels high has 108 pixels
  // per unit. The floor keeps a size of 0 from dividing by zero.
  return camera ? camera->PixelRect().height / std::max(camera->orthographicSize * 2, 1e-6f) : 1;
}

Vec3 Canvas::FromScreen(Vec2 pixels) const {
  const Camera* camera = SeenBy();
  const Vec3 point = camera ? camera->ScreenToWorld(pixels) : Vec3(pixels);
  return {point.x, point.y, Owner().Position().z};
}

Vec2 Canvas::ToScreen(Vec3 world) const {
  const Camera* camera = SeenBy();
  return camera ? camera->WorldToScreen(world) : world.XY();
}

void Canvas::SetMode(CanvasMode to) {
  mode = to;
  Fit();
}

void Canvas::SetSorting(SortingLayer layer, int order) {
  overridesSorting = true;
  sortingLayer = layer;
  sortingOrder = order;
  if (IsWorking()) Register();
}

void Canvas::Fit() {
  if (IsWorking()) Register();
  // World canvases are placed by hand and nested ones by their parents, but both had to be
  // registered above.
  if (mode == CanvasMode::World || !IsTopmost()) return;
  Vec2 pixels = GetWorld().Use<Drawing>().ScreenSize();
  Vec3 center = pixels / 2;
  float unitsPerPixel = 1;
  if (mode == CanvasMode::Camera) {
    const Camera* seenBy = SeenBy();
    if (!seenBy) return;
    pixels = seenBy->PixelRect().Size();
    center = seenBy->Owner().Position();
    unitsPerPixel = 1 / PixelsPerUnit();
  }
  center.z = Owner().Position().z;
  const bool isScaled = referenceSize.x > 0 && referenceSize.y > 0;
  // The smaller ratio lets the whole design fit. A reference of 1920 by 1080 on 1280 by 1080
  // pixels gives min(0.667, 1) = 0.667, and the rectangle becomes 1920 by 1620 units, with spare
  // height.
  const float scale = isScaled ? std::min(pixels.x / referenceSize.x, pixels.y / referenceSize.y) : 1;
  const Vec3 localScale(scale * unitsPerPixel, scale * unitsPerPixel, scale * unitsPerPixel);
  if (Owner().LocalScale() != localScale) Owner().SetLocalScale(localScale);
  RectPlace place = Owner().GetPlace();
  place.anchorMin = place.anchorMax = place.pivot = {0.5f, 0.5f};
  place.size = pixels / scale;
  Owner().SetPlace(place);
  if (Owner().Position() != center) Owner().SetPosition(center);
}

// --- painting

void Canvas::Register() {
  const bool onScreen = Topmost(Owner())->mode == CanvasMode::Overlay;
  // -1: not painted by itself, 0: in the world, 1: on the screen. The last answer is kept in
  // `shownAs`, so repeated calls of Fit reach Show or Hide only when it changes.
  const int wanted = !IsPainted() ? -1 : onScreen ? 1 : 0;
  if (wanted == std::exchange(shownAs, wanted)) return;
  if (wanted < 0) {
    Hide();
  } else {
    Show(Owner(), onScreen ? Space::Screen : Space::World);
  }
}

void Canvas::Enabled() {
  GetWorld().Use<Ui>().canvases.push_back(this);
  Fit();
}

void Canvas::Disabled() {
  std::erase(GetWorld().Use<Ui>().canvases, this);
  Hide();
  // Forgotten here, so that the next Enabled shows the canvas again even if its mode is the same.
  shownAs = -1;
}

namespace {

// Goes through a canvas in painting order, telling what groups above say about each graphic. Other canvases that are
// painted by themselves are left out.
struct Groups {
  float alpha = 1;
  bool takesTouches = true;
};
// Takes `groups` by value, so that what one branch adds never reaches its siblings. All components
// are read before the first visit, so a group also holds for graphics that stand before it on the
// same object.
template <class Visitor>
void Walk(const Object& object, const Canvas* start, Groups groups, Visitor& visitor) {
  if (!object.IsActive()) return;
  const ClipArea* clip = nullptr;
  Graphic* graphics[4];
  size_t graphicCount = 0;
  for (const auto& component : object.Components()) {
    const unsigned kinds = KindsOf(*component);
    if (!(kinds & (IsGraphic | IsCanvas | IsCanvasGroup | IsClipArea))) continue;
    if (kinds & IsCanvas) {
      const auto& canvas = static_cast<Canvas&>(*component);
      // The starting canvas may override sorting itself, and would end its own walk at the next
      // line.
      if (&canvas == start) continue;
      if (!canvas.IsWorking() || canvas.overridesSorting) return;
      groups.takesTouches &= canvas.takesTouches;
    } else if (!component->IsWorking()) {
      continue;
    } else if (kinds & IsCanvasGroup) {
      const auto& group = static_cast<CanvasGroup&>(*component);
      groups.alpha *= group.alpha;
      groups.takesTouches &= group.takesTouches;
    } else if (kinds & IsClipArea) {
      clip = static_cast<ClipArea*>(component.get());
    } else if (graphicCount < std::size(graphics)) {
      graphics[graphicCount++] = static_cast<Graphic*>(component.get());
    }
  }
  // Painter drops a fully faded branch, since further factors can't bring an alpha of 0 back.
  // Finder goes on, so unseen graphics can still be hit.
  if (visitor.Skips(groups)) return;
  // Held until the function returns, so that it spans the object's children as well.
  [[maybe_unused]] const auto whole = visitor.Enter(object);
  for (size_t i = 0; i < graphicCount; ++i) visitor.Visit(*graphics[i], groups);
  if (object.ChildCount() == 0) return;
  // Set after the object's own graphics, so the area cuts only its children.
  if (clip) visitor.Clip(object);
  for (size_t i = 0; i < object.ChildCount(); ++i) Walk(object.Child(i), start, groups, visitor);
  if (clip) visitor.Unclip();
}

// The groups above a canvas that is painted by itself hold for it all the same.
Groups GroupsAbove(const Object& object) {
  Groups groups;
  // Starts at the parent, because Walk reads the groups on the canvas's own object. Counting one
  // twice would turn an alpha of 0.5 into 0.25.
  for (const Object* above = object.Parent(); above; above = above->Parent()) {
    if (const auto* group = FindKind<CanvasGroup>(*above, IsCanvasGroup)) {
      groups.alpha *= group->alpha;
      groups.takesTouches &= group->takesTouches;
    }
  }
  return groups;
}

// Works from two opposite corners; min and abs keep the size positive when a negative scale swaps
// them.
Rect Bounds(const Object& object) {
  const Object::Corners corners = object.WorldCorners();
  const Vec3 a = corners.bottomLeft, b = corners.topRight;
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(a.x - b.x), std::abs(a.y - b.y)};
}

struct Painter {
  DrawList& list;
  float scale;

  bool Skips(const Groups& groups) const { return groups.alpha <= 0; }
  DrawList::Whole Enter(const Object& object) { return {list, object.Id()}; }
  void Visit(Graphic& graphic, const Groups& groups) {
    Color shade = graphic.color * graphic.tint;
    shade.a *= groups.alpha;
    if (shade.a > 0) graphic.Draw(list, shade, scale);
  }
  void Clip(const Object& object) { list.Clip(Bounds(object)); }
  void Unclip() { list.Unclip(); }
};

struct Finder {
  Vec3 point;
  std::vector<Graphic*> hits{};
  int outside = 0;  // areas that cut the point off

  bool Skips(const Groups&) const { return false; }
  int Enter(const Object&) const { return 0; }
  void Visit(Graphic& graphic, const Groups& groups) {
    if (outside || !graphic.takesTouches || !groups.takesTouches) return;
    const Object& object = graphic.Owner();
    const Matrix& matrix = object.WorldMatrix();
    if (matrix.x == Vec3() || matrix.y == Vec3()) return;  // shrunk to nothing
    if (object.GetRect().Contains(object.ToLocal(point).XY())) hits.push_back(&graphic);
  }
  void Clip(const Object& object) {
    // Once the point is cut off, nested areas count too, even those that contain it. An outer miss
    // gives 1 and an inner area 2, so the count is back at 0 only when the outer area ends.
    if (outside || !Bounds(object).Contains(point.XY())) ++outside;
  }
  void Unclip() {
    if (outside) --outside;
  }
};

}  // namespace

void Canvas::Draw(DrawList& list) {
  Painter painter{list, PixelsPerUnit()};
  Walk(Owner(), this, GroupsAbove(Owner()), painter);
}

std::vector<Graphic*> Canvas::HitsAt(Vec2 screen) const {
  Finder finder{FromScreen(screen)};
  Walk(Owner(), this, GroupsAbove(Owner()), finder);
  // The walk finds them in painting order, from back to front.
  std::ranges::reverse(finder.hits);
  // A member isn't moved by itself on return; without std::move the list would be copied.
  return std::move(finder.hits);
}

bool CanvasGroup::IsInteractable(const Object& object) {
  for (const Object* above = &object; above; above = above->Parent())
    if (const auto* group = FindKind<CanvasGroup>(*above, IsCanvasGroup); group && !group->interactable) return false;
  return true;
}

// --- descriptions

void Canvas::Describe(Fields& fields) {
  fields("mode", mode);
  fields("referenceSize", referenceSize);
  fields("camera", camera);
  fields("overridesSorting", overridesSorting);
  fields("sortingLayer", sortingLayer);
  fields("sortingOrder", sortingOrder);
  fields("takesTouches", takesTouches);
}
void CanvasGroup::Describe(Fields& fields) {
  fields("alpha", alpha);
  fields("interactable", interactable);
  fields("takesTouches", takesTouches);
}
void Graphic::Describe(Fields& fields) {
  fields("color", color);
  fields("material", material);
  fields("takesTouches", takesTouches);
}

}  // namespace lumora
