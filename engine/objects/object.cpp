/*
 * Keeps a tree of objects, in which a parent owns its children, and brings hooks, component
 * searches and world matrices in line with it. SetActive() and SetParent() lead to UpdateActive(),
 * which walks down and lets Switch() call the hooks. Changes of position, rotation, scale and
 * rectangle end in Moved(), which drops cached matrices until WorldMatrix() rebuilds them on
 * demand. Hooks may change the tree during such a walk, so UpdateActive() checks its state again
 * after each component.
 */
#include "engine/objects/object.h"

#include <algorithm>

#include "base/log.h"
#include "engine/objects/world.h"

namespace lumora {

Component::Component() = default;
Component::~Component() = default;

World& Component::GetWorld() const { return owner->GetWorld(); }

void Component::SetEnabled(bool on) {
  enabled = on;
  if (owner && created) owner->Switch(*this);
}

Routines::Handle Component::Run(std::function<Routine()> make) {
  runsRoutines = true;
  return GetWorld().routines.Run(std::move(make), this);
}

void Component::Keep(Subscription subscription) { kept.push_back(std::move(subscription)); }

void Component::StopRoutines() {
  if (std::exchange(runsRoutines, false)) GetWorld().routines.StopAll(this);
}

Object::Object(World& world, std::string name, int id) : name(std::move(name)), world(world), id(id) {}
Object::~Object() = default;

// A root hangs under the scene's top object, which has no parent itself; both give null here, so
// the top stays hidden.
Object* Object::Parent() const { return parent && parent->parent ? parent : nullptr; }

Object& Object::Root() {
  Object* object = this;
  while (Object* above = object->Parent()) object = above;
  return *object;
}

bool Object::IsTemplate() const { return scene == &world.Templates(); }
bool Object::IsPersistent() const { return scene == &world.PersistentScene(); }

// Each step takes the first child of that name that is not dying and never turns back: if only the
// second of two children called Panel has a Title, "Panel/Title" finds nothing. An empty path does
// not mean this object.
Object* Object::FindChild(std::string_view path) const {
  const Object* object = this;
  while (true) {
    const size_t end = path.find('/');
    const std::string_view step = path.substr(0, end);
    const auto found =
        std::ranges::find_if(object->children, [&](const auto& child) { return child->name == step && !child->dying; });
    if (found == object->children.end()) return nullptr;
    if (end == path.npos) return found->get();
    object = found->get();
    path.remove_prefix(end + 1);
  }
}

void Object::ForEachChild(const std::function<void(Object&)>& visit) const {
  // A visit may add or remove children, so it walks a list made beforehand: newcomers are not
  // visited, and a Ref that has become empty is skipped.
  std::vector<Ref<Object>> list;
  for (const auto& child : children) list.emplace_back(*child);
  for (const Ref<Object>& child : list)
    if (child) visit(*child);
}

size_t Object::SiblingIndex() const {
  return std::ranges::find_if(parent->children, [this](const auto& child) { return child.get() == this; }) -
         parent->children.begin();
}

void Object::SetSiblingIndex(size_t index) {
  auto& list = parent->children;
  const auto from = list.begin() + SiblingIndex();
  const auto to = list.begin() + std::min(index, list.size() - 1);
  // In A B C D, moving A to 2 gives B C A D, and moving D to 1 gives A D B C.
  if (from < to) {
    std::rotate(from, from + 1, to + 1);
  } else {
    std::rotate(to, from, from + 1);
  }
}

void Object::DestroyChildren() {
  for (const auto& child : children) world.Destroy(*child);
}

// Hangs the object under another one, without a word to anybody.
void Object::Place(Object* above, size_t index) {
  std::unique_ptr<Object> self;
  if (parent) {
    const auto found = parent->children.begin() + SiblingIndex();
    self = std::move(*found);
    parent->children.erase(found);
  } else {
    self.reset(this);  // fresh
  }
  parent = above;
  above->children.insert(above->children.begin() + std::min(index, above->children.size()), std::move(self));
  above->Hold(held);
}

void Object::SetParent(Object* above, Placement keeps) {
  if (!IsAlive()) return;
  Object* target = above ? above : scene->top.get();
  for (const Object* object = target; object; object = object->parent) {
    if (object == this) return log::Error("An object cannot be put below itself: " + name);
  }
  // Read before Place(), since all three are worked out through the old parents.
  const Vec3 worldPosition = Position(), oldScale = WorldScale();
  const Quaternion worldRotation = Rotation();
  Place(target, target->children.size());
  const auto changeScene = [](auto& self, Object& object, Scene* scene) -> void {
    object.scene = scene;
    for (const auto& child : object.children) self(self, *child, scene);
  };
  if (scene != target->scene) changeScene(changeScene, *this, target->scene);
  Moved();
  if (keeps == Placement::World) {
    const Vec3 outer = above ? above->WorldScale() : Vec3(1, 1, 1);
    // World scale 2 under a parent of scale 4 becomes 0.5. Under a scale of 0 no value could
    // restore it, so the old world scale is used undivided.
    const auto divide = [](float a, float b) { return b == 0 ? a : a / b; };
    SetLocalScale({divide(oldScale.x, outer.x), divide(oldScale.y, outer.y), divide(oldScale.z, outer.z)});
    SetRotation(worldRotation);
    SetPosition(worldPosition);
  }
  // Comes last, so that hooks see the new scene and place.
  UpdateActive();
}

void Object::SetActive(bool on) {
  if (activeSelf == on) return;
  activeSelf = on;
  UpdateActive();
}

// Brings hooks in line with the switches: this object's components first, then its children.
void Object::UpdateActive() {
  const bool now = activeSelf && (!parent || parent->active) && !dying && scene != &world.Templates();
  if (now == active) return;
  active = now;
  // By index, as a hook may add components and make the vector grow. One that Add() has already
  // switched passes through Switch() a second time without effect.
  for (size_t i = 0; i < components.size(); ++i) {
    Switch(*components[i]);
    if (active != now) return;  // a hook has switched the object back, and all is in line already
  }
  ForEachChild([](Object& child) { child.UpdateActive(); });
}

void Object::Switch(Component& component) {
  // Only the object's state ends routines here; a component that is merely disabled keeps them.
  if (!active) component.StopRoutines();
  if (active && !component.created) {
    // Set before the hook, so that SetEnabled() inside Created() reaches Switch() without running
    // Created() again.
    component.created = true;
    log::Guarded([&] { component.Created(); });
  }
  const bool works = active && component.enabled && component.IsAlive();
  if (works == component.working || !component.IsAlive()) return;
  component.working = works;
  world.Listen(component);
  log::Guarded([&] { works ? component.Enabled() : component.Disabled(); });
}

Component& Object::Add(const ClassInfo& info, const std::function<void(Component&)>& prepare) {
  std::unique_ptr<Component> component = MakeComponent(info);
  Component& added = *component;
  try {
    if (prepare) prepare(added);
  } catch (...) {
    world.Bury(added);
    throw;
  }
  components.push_back(std::move(component));
  if (active) Switch(added);
  return added;
}

std::unique_ptr<Component> Object::MakeComponent(const ClassInfo& info) {
  const auto make = [&info] {
    std::unique_ptr<Described> made = info.make();
    std::unique_ptr<Component> component(dynamic_cast<Component*>(made.get()));
    if (!component) throw std::invalid_argument(info.fullName + " is not a component");
    made.release();
    component->info = &info;
    return component;
  };
  std::unique_ptr<Component> component = make();
  component->owner = this;
  component->order = ++world.nextOrder;
  // The first component of a class leaves a second instance behind as a sample, from which
  // ClassesOf() learns which types the class fits.
  if (!ClassesOf<Component>().Has(info)) samples.push_back(make());
  Hold(BitOf(info));
  return component;
}

std::vector<std::unique_ptr<const Component>>& Object::samples = *new std::vector<std::unique_ptr<const Component>>;

void Object::Hold(uint64_t classes) {
  // A parent has the bits of all its children, so the walk can stop at the first object that has
  // them already. Bits are not taken back when something leaves, so they may promise too much but
  // never too little.
  for (Object* object = this; object && (object->held | classes) != object->held; object = object->parent)
    object->held |= classes;
}

bool Object::Visit(Include include, uint64_t classes, const std::function<bool(Component&)>& visit) const {
  // True means go on, not found. Classes 3 and 67 share a bit, so visit is also handed components
  // of other classes and must check them itself. Templates are never active, so their scene is
  // searched regardless.
  if (!(held & classes) || (include == Include::Active && !active && scene != &world.Templates())) return true;
  for (const auto& component : components)
    if (component->IsAlive() && !visit(*component)) return false;
  for (const auto& child : children)
    if (!child->Visit(include, classes, visit)) return false;
  return true;
}

// --- place

void Object::Moved() {
  // WorldMatrix() makes the parent's matrix known before its own, which is why an unknown one has
  // only unknown ones below.
  if (!matrixKnown) return;  // then nothing below is known either
  matrixKnown = false;
  for (const auto& child : children) child->Moved();
}

const Matrix& Object::WorldMatrix() const {
  if (!matrixKnown) {
    const Matrix local = Matrix::Make(LocalPosition(), rotation, scale);
    matrix = parent ? parent->WorldMatrix() * local : local;
    matrixKnown = true;
  }
  return matrix;
}

Quaternion Object::Rotation() const { return parent ? parent->Rotation() * rotation : rotation; }

Vec3 Object::WorldScale() const { return parent ? parent->WorldScale() * scale : scale; }

Vec3 Object::LocalPosition() const {
  if (!place) return position;
  return Vec3(AnchorPoint() + place->position, position.z);
}

void Object::SetLocalPosition(Vec3 to) {
  position = to;
  // While there is a rectangle, x and y are kept as a distance from the anchors, and
  // LocalPosition() takes only z from position.
  if (place) place->position = to.XY() - AnchorPoint();
  Moved();
}

void Object::SetPosition(Vec3 to) { SetLocalPosition(parent ? parent->ToLocal(to) : to); }

void Object::SetLocalRotation(const Quaternion& to) {
  rotation = to;
  Moved();
}

void Object::SetRotation(const Quaternion& to) { SetLocalRotation(parent ? parent->Rotation().Inverse() * to : to); }

void Object::SetLocalScale(Vec3 to) {
  scale = to;
  Moved();
}

// --- rectangle

const RectPlace& Object::GetPlace() const {
  static const RectPlace none;
  return place ? *place : none;
}

void Object::SetPlace(const RectPlace& to) {
  if (place && *place == to) return;
  place = std::make_unique<RectPlace>(to);
  Moved();
}

void Object::SetAnchoredPosition(Vec2 to) {
  RectPlace changed = GetPlace();
  changed.position = to;
  SetPlace(changed);
}

void Object::SetSizeDelta(Vec2 to) {
  RectPlace changed = GetPlace();
  changed.size = to;
  SetPlace(changed);
}

void Object::SetSize(Vec2 to) {
  const RectPlace& now = GetPlace();
  const Vec2 outer = parent ? parent->GetRect().Size() : Vec2();
  // In a parent 200 wide with anchors at 0 and 1, a width of 150 is stored as -50; GetRect() adds
  // the 200 back.
  SetSizeDelta(to - outer * (now.anchorMax - now.anchorMin));
}

// Where the anchors put the pivot, in the parent's units.
Vec2 Object::AnchorPoint() const {
  const Rect outer = parent ? parent->GetRect() : Rect();
  // With anchors at 0 and 1 and the pivot at 0.5 the share is 0.5; in a parent reaching from -100
  // to 100 that is 0.
  const Vec2 share = place->anchorMin + (place->anchorMax - place->anchorMin) * place->pivot;
  return outer.Min() + outer.Size() * share;
}

Rect Object::GetRect() const {
  if (!place) return {};
  const Vec2 outer = parent ? parent->GetRect().Size() : Vec2();
  const Vec2 size = outer * (place->anchorMax - place->anchorMin) + place->size;
  return {-place->pivot.x * size.x, -place->pivot.y * size.y, size.x, size.y};
}

Object::Corners Object::WorldCorners() const {
  const Rect rect = GetRect();
  const Vec2 min = rect.Min(), max = rect.Max();
  // Each corner is taken to world space by itself, as rotation may tilt the sides.
  return {ToWorld(min), ToWorld({min.x, max.y}), ToWorld(max), ToWorld({max.x, min.y})};
}

}  // namespace lumora
