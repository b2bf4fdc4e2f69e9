#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/event.h"
#include "engine/geometry/math.h"
#include "engine/objects/alive.h"
#include "engine/objects/describe.h"
#include "engine/time/routine.h"

namespace lumora {

class ContentCheck;
class Injector;
class World;
struct Scene;

// Which hooks a component class overrides; the frame loop calls only these.
namespace hooks {
enum : unsigned { Update = 1, FixedUpdate = 2, LateUpdate = 4, Start = 8 };
}

// Behaviour of an object. Derive from it, describe the fields that templates set, and override the hooks you need.
// Hooks run on the main thread; one that throws is logged, and the frame goes on. A constructor does nothing but set
// fields: samples are made to learn about the class.
class Component : public Alive, public Described {
 public:
  Component();
  ~Component() override;

  // What it needs of its container; called once, before Created().
  virtual void Inject(Injector&) {}

  virtual void Created() {}  // once, when its object first becomes active in the hierarchy
  virtual void Enabled() {}  // whenever it becomes active and enabled, and when it no longer is
  virtual void Disabled() {}
  virtual void Start() {}  // once, before its first update of any kind
  virtual void Update() {}
  virtual void FixedUpdate() {}  // every 0.02 s of game time
  virtual void LateUpdate() {}
  virtual void Destroyed() {}  // only if Created() ran
  virtual void Focus(bool) {}  // the application came to the front or left it
  virtual void Quit() {}

  // For templates and scenes while content is built, never in the game.
  virtual void CheckContent(ContentCheck&) const {}

  Object& Owner() const { return *owner; }
  World& GetWorld() const;
  const ClassInfo& Class() const { return *info; }

  // Its own switch; it works only while its object is active, too.
  bool IsEnabled() const { return enabled; }
  void SetEnabled(bool on);
  bool IsWorking() const { return working; }

  // Starts a routine that ends with this component or when its object is switched off.
  Routines::Handle Run(std::function<Routine()> make);
  void StopRoutines();

  // Ends the subscription together with the component.
  void Keep(Subscription subscription);

 private:
  friend class Object;
  friend class World;
  Object* owner = nullptr;
  const ClassInfo* info = nullptr;
  long order = 0;       // of creation, which is the order of updates
  unsigned listed = 0;  // the hook lists of the world that it stands in
  bool enabled = true, created = false, working = false, started = false, runsRoutines = false;
  std::vector<Subscription> kept;
};

template <std::derived_from<Component> T>
constexpr unsigned HooksOf(T*) {
  // An inherited hook has the type of the class it comes from.
  unsigned mask = 0;
  if (!std::is_same_v<decltype(&T::Update), void (Component::*)()>) mask |= hooks::Update;
  if (!std::is_same_v<decltype(&T::FixedUpdate), void (Component::*)()>) mask |= hooks::FixedUpdate;
  if (!std::is_same_v<decltype(&T::LateUpdate), void (Component::*)()>) mask |= hooks::LateUpdate;
  if (!std::is_same_v<decltype(&T::Start), void (Component::*)()>) mask |= hooks::Start;
  return mask;
}

// Where a rectangle of the user interface lies in the rectangle of its parent.
struct RectPlace {
  Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f};  // corners as shares of the parent's size
  Vec2 pivot{0.5f, 0.5f};                             // the object's position within its own rectangle
  Vec2 position;                                      // of the pivot, from the anchors
  Vec2 size;                                          // beyond the size that the anchors span
  bool operator==(const RectPlace&) const = default;
};

enum class Include { Active, Inactive };  // Inactive: inactive objects too
enum class Placement { World, Local };    // what stays the same when an object gets another parent

// A thing in a scene: a name, a place, components and children. Its parent owns it, or its scene. Refer to it through
// Ref<Object>.
class Object final : public Alive {
 public:
  ~Object() override;

  std::string name;
  int Id() const { return id; }
  World& GetWorld() const { return world; }

  // --- hierarchy
  Object* Parent() const;  // null for a root
  Object& Root();
  void SetParent(Object* parent, Placement keeps = Placement::Local);  // null: becomes a root
  size_t ChildCount() const { return children.size(); }
  Object& Child(size_t index) const { return *children[index]; }
  Object* FindChild(std::string_view path) const;  // "Panel/Title", each step a direct child's exact name; inactive too
  void ForEachChild(const std::function<void(Object&)>& visit) const;  // may change the list
  size_t SiblingIndex() const;
  void SetSiblingIndex(size_t index);  // past the end: last, which is drawn on top
  void DestroyChildren();
  Scene& GetScene() const { return *scene; }
  bool IsTemplate() const;  // a stored template, not a live object
  bool IsPersistent() const;

  // --- switching on and off
  bool IsActiveSelf() const { return activeSelf; }
  bool IsActive() const { return active; }  // and so are all its parents
  void SetActive(bool on);

  // --- components
  template <class T>
  T& Add() {
    return static_cast<T&>(Add(ClassInfo::Of<T>()));
  }
  // `prepare` runs before any hook: inject and set fields there. When it throws, the component is gone again.
  Component& Add(const ClassInfo& info, const std::function<void(Component&)>& prepare = {});

  // By class or by interface. Null when there is none.
  template <class T>
  T* Get() const {
    for (const auto& component : components)
      if (T* found = As<T>(*component); found && component->IsAlive()) return found;
    return nullptr;
  }
  template <class T>
  T& GetOrAdd() {
    T* found = Get<T>();
    return found ? *found : Add<T>();
  }
  template <class T>
  std::vector<T*> All(Include include = Include::Active) const {  // this object's first, then depth first
    std::vector<T*> found;
    Visit(include, ClassesOf<T>().bits, [&](Component& component) {
      if (T* fits = As<T>(component)) found.push_back(fits);
      return true;
    });
    return found;
  }
  template <class T>
  T* InChildren(Include include = Include::Active) const {  // itself included
    T* found = nullptr;
    Visit(include, ClassesOf<T>().bits, [&](Component& component) { return !(found = As<T>(component)); });
    return found;
  }
  template <class T>
  T* InParents(Include include = Include::Active) const {  // itself included, then the nearest first
    for (const Object* object = this; object; object = object->Parent())
      if (include == Include::Inactive || object->active)
        if (T* found = object->Get<T>()) return found;
    return nullptr;
  }
  std::span<const std::unique_ptr<Component>> Components() const { return components; }

  // --- place; angles in degrees
  Vec3 LocalPosition() const;
  Vec3 Position() const { return WorldMatrix().origin; }
  Quaternion LocalRotation() const { return rotation; }
  Quaternion Rotation() const;
  Vec3 LocalScale() const { return scale; }
  Vec3 WorldScale() const;
  void SetLocalPosition(Vec3 position);
  void SetPosition(Vec3 position);
  void SetLocalRotation(const Quaternion& rotation);
  void SetLocalEuler(Vec3 degrees) { SetLocalRotation(Quaternion::FromEuler(degrees)); }
  void SetRotation(const Quaternion& rotation);
  void SetLocalScale(Vec3 scale);
  const Matrix& WorldMatrix() const;
  Vec3 ToWorld(Vec3 local) const { return WorldMatrix().Point(local); }
  Vec3 ToLocal(Vec3 point) const { return WorldMatrix().Inverse().Point(point); }

  // --- rectangle; only objects of the user interface have one
  bool HasRect() const { return place != nullptr; }
  const RectPlace& GetPlace() const;      // the default place for an object without a rectangle
  void SetPlace(const RectPlace& place);  // gives it a rectangle
  void SetAnchoredPosition(Vec2 position);
  void SetSizeDelta(Vec2 size);
  void SetSize(Vec2 size);  // the resulting size, whatever the anchors
  Rect GetRect() const;     // in local units, around the pivot at 0, 0
  struct Corners {
    Vec3 bottomLeft, topLeft, topRight, bottomRight;
  };
  Corners WorldCorners() const;

 private:
  friend class Component;
  friend class World;
  Object(World& world, std::string name, int id);

  // Which classes of components are a T. Most are none, and dynamic_cast compares names to find that out: once for each
  // class is enough.
  struct ClassSet {
    std::vector<bool> byNumber;
    uint64_t bits = 0;  // one for each class; several share it
    bool Has(const ClassInfo& info) const { return info.number < byNumber.size() && byNumber[info.number]; }
  };
  template <class T>
  static const ClassSet& ClassesOf() {
    static ClassSet& found = *new ClassSet;  // also for a world that ends with the program
    static size_t known = 0;
    for (; known < samples.size(); ++known) {
      if (!dynamic_cast<const T*>(samples[known].get())) continue;
      const ClassInfo& info = samples[known]->Class();
      found.byNumber.resize(std::max(found.byNumber.size(), info.number + 1));
      found.byNumber[info.number] = true;
      found.bits |= BitOf(info);
    }
    return found;
  }
  static uint64_t BitOf(const ClassInfo& info) { return uint64_t{1} << info.number % 64; }
  template <class T>
  static T* As(Component& component) {
    return ClassesOf<T>().Has(component.Class()) ? dynamic_cast<T*>(&component) : nullptr;
  }
  void Hold(uint64_t classes);
  // Passes by all below an object that has never held one of these classes. False: stopped.
  bool Visit(Include include, uint64_t classes, const std::function<bool(Component&)>& visit) const;
  void Moved();  // the cached matrices of this object and all below it no longer hold
  void Place(Object* above, size_t index);
  void UpdateActive();
  void Switch(Component& component);
  std::unique_ptr<Component> MakeComponent(const ClassInfo& info);
  Vec2 AnchorPoint() const;

  static std::vector<std::unique_ptr<const Component>>& samples;  // of each class that an object has ever had

  World& world;
  Scene* scene = nullptr;
  Object* parent = nullptr;  // of a root: the scene's own top object
  std::vector<std::unique_ptr<Object>> children;
  std::vector<std::unique_ptr<Component>> components;
  uint64_t held = 0;  // bits of the classes that were ever at or below it
  const int id;
  bool activeSelf = true, active = false, dying = false;
  mutable bool matrixKnown = false;
  Vec3 position, scale{1, 1, 1};
  Quaternion rotation;
  std::unique_ptr<RectPlace> place;
  mutable Matrix matrix;
};

}  // namespace lumora
