#pragma once

#include <bitset>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/type_name.h"
#include "puzzle/core/events/results.h"
#include "puzzle/core/matching/chip_matching.h"
#include "puzzle/core/support/small_blocks.h"
#include "puzzle/core/support/type_id.h"

namespace lumora::puzzle {

class Component;
struct ComponentClass;
class Container;
class IAction;
class ManagerComponentsContainer;
class Match3Chip;
class Match3GameBoard;
class Match3Random;
class Match3Slot;
class QuestTargetBase;
struct Match3Level;

// Every priority that components use, highest first. A new one needs a line here.
inline constexpr int kPriorities[] = {100500, 10000, 8000, 5000, 4000, 3600, 3500, 3000, 2000,
                                      1100,   1000,  960,  950,  900,  800,  700,  600,  500,
                                      101,    100,   10,   2,    1,    0,    -1,   -10,  -2000};

// Reads a component's keys from a level document, or writes them: one description serves both ways.
class DocumentFields {
 public:
  virtual ~DocumentFields() = default;
  virtual void Field(std::string_view key, bool& value) = 0;
  virtual void Field(std::string_view key, int32_t& value) = 0;
  virtual void Field(std::string_view key, float& value) = 0;
  virtual void Field(std::string_view key, std::string& value) = 0;
  virtual void Field(std::string_view key, ChipMatching& value) = 0;
  virtual void Field(std::string_view key, std::vector<ChipMatching>& value) = 0;
  virtual void Field(std::string_view key, std::unique_ptr<Component>& value) = 0;
  virtual void Field(std::string_view key, std::shared_ptr<QuestTargetBase>& value) = 0;
  // An object within the component; what `describe` names are its keys.
  virtual void Object(std::string_view key, std::string_view className, const std::function<void()>& describe) = 0;
  // A list of components that belong to others: only their class is written, and nothing is read.
  virtual void References(std::string_view key, const ComponentClass& type, size_t count) = 0;
  template <class T>
  requires requires { T::kDocumentName; }
  void Field(std::string_view key, T& object) {
    Object(key, T::kDocumentName, [&] {
      if constexpr (requires { object.Describe(*this); }) object.Describe(*this);
    });
  }
  template <class T>
  requires std::is_enum_v<T>
  void Field(std::string_view key, T& value) {
    int32_t number = int32_t(value);
    Field(key, number);
    value = T(number);
  }
};

using ComponentTypes = std::bitset<kMaxTypes>;

// All there is to know about one class of components. A class says it once, in its Describe:
//
//   static void Describe(ComponentClass& is) {
//     is.Named("M3C.GameplayFeatures.Torch.TorchComponent");
//     is.Priority(950);
//     is.Handles<&TorchComponent::ProcessInitEvent>();
//     is.Key<&TorchComponent::stage>("Stage");
//   }
//
// A class that adds to another begins with the other's Describe.
struct ComponentClass {
  // ---- said in Describe ----

  // The name in level documents; components of equal priority run in its order.
  void Named(std::string_view name);
  void Priority(int value);  // higher ones hear an event first; 0 unless set
  void SubPriority(int value) { subPriority = value; }
  // An operation that takes (GameBoardResults&, const AnEvent&), or of a manager (const AnEvent&). It hears exactly
  // this event, not those derived from it; the last one for an event holds.
  template <auto kHandler>
  void Handles();

  // A key of the level document: read and written; only written (a field or a getter); or only read.
  template <auto kMember>
  void Key(std::string_view name) {
    AddKey({name, true, true, &Exchange<kMember>});
  }
  template <auto kMember>
  void WrittenKey(std::string_view name) {
    AddKey({name, false, true, &Exchange<kMember>});
  }
  template <auto kMember>
  void ReadKey(std::string_view name) {
    AddKey({name, true, false, &Exchange<kMember>});
  }
  // A setting that level documents do not know, but that the stored catalogue must not lose.
  template <auto kMember>
  void ResourceKey(std::string_view name) {
    resourceKeys.push_back({name, true, true, &Exchange<kMember>});
  }

  // ---- known to the frame ----

  using Handler = void (*)(Component&, GameBoardResults&, Match3BaseEvent&);
  struct Listener {
    int event;
    Handler handler;
  };
  struct DocumentKey {
    std::string_view name;
    bool isRead, isWritten;
    void (*exchange)(Component&, std::string_view key, DocumentFields&);
  };

  std::string fullName;
  std::string_view shortName;
  uint64_t nameHash = 0;  // the same on every machine
  int id = 0;
  int priority = 0;
  int rank = 0;  // place in kPriorities
  int subPriority = 0;
  bool isOfChip = false;           // a ChipComponent
  bool hasOwnSubPriority = false;  // asks the component for it
  bool hasOwnText = false;         // else its ToString is the short name
  bool canLock = false;
  bool canRefuse = false;
  std::vector<Listener> listeners;
  std::vector<DocumentKey> keys, resourceKeys;
  bool (*includes)(const Component&) = nullptr;    // is the component of this class or of one derived from it?
  std::unique_ptr<Component> (*make)() = nullptr;  // absent for a class that needs arguments
  std::unique_ptr<Component> (*clone)(const Component&) = nullptr;

  // The class of that full name among those that the program has used so far, or null.
  static const ComponentClass* Find(std::string_view fullName);

 private:
  template <auto kMember>
  static void Exchange(Component& component, std::string_view key, DocumentFields& fields);
  template <class T>
  friend const ComponentClass& ClassOf();
  static const ComponentClass& Register(void (*describe)(ComponentClass&));
  void AddKey(const DocumentKey& key);
  void AddListener(int event, Handler handler);
};

template <class T>
const ComponentClass& ClassOf();

// A field that a copy of its component does not take over: it starts anew.
template <class T>
class Fresh {
 public:
  Fresh() = default;
  Fresh(T start) : value(start), start(start) {}
  Fresh(const Fresh& other) : value(other.start), start(other.start) {}
  Fresh& operator=(T next) { return value = next, *this; }
  Fresh& operator=(const Fresh& other) { return value = other.value, *this; }
  operator const T&() const { return value; }
  T& operator*() { return value; }
  const T& operator*() const { return value; }
  T* operator->() { return &value; }
  const T* operator->() const { return &value; }

 private:
  T value{};
  T start{};
};

// One piece of behaviour: every rule of the puzzle is a component of a piece, of a cell or of the managers' container.
// Components are made by AddComponent of their container or by Make, never by a plain new.
class Component : public InSmallBlocks {
 public:
  virtual ~Component() = default;
  Component& operator=(const Component&) = delete;

  const ComponentClass& Class() const { return *type; }
  bool IsAlive() const { return isAlive; }  // false once removed, for good
  bool IsComponentLocked() const;           // hears nothing as long as another component locks its class
  std::unique_ptr<Component> Clone() const { return type->clone(*this); }  // a copy; fields of type Fresh start anew
  virtual std::string ToString() const;

  // A sub-priority that depends on the component's place. Most have a fixed one.
  virtual int SubPriority() const { return type->subPriority; }
  // Adds the classes that this component locks in its cell, by locked.set(TypeId<T>()) or Lock, and answers true.
  virtual bool GetLockedComponents(ComponentTypes& /*locked*/) const { return false; }
  // Whether the player's action may reach this component's cell.
  virtual bool CanApplyAction(const IAction* /*action*/) const { return true; }

 protected:
  Component() = default;
  Component(const Component& other) : type(other.type) {}  // the copy sits nowhere yet
  virtual void OnComponentRemovedInner() {}
  template <class... T>
  static bool Lock(ComponentTypes& locked) {
    return (locked.set(TypeId<T>()), ...), true;
  }

  Container* home = nullptr;

 private:
  friend class Blueprint;
  friend class Container;
  template <class T, class... Args>
  friend T* NewComponent(Args&&... args);
  const ComponentClass* type = nullptr;
  bool isAlive = true;
};

// For the frame: each std::unique_ptr<T> takes longer to compile than a small component does.
template <class T, class... Args>
T* NewComponent(Args&&... args) {
  const ComponentClass& type = ClassOf<T>();
  T* made = new T(std::forward<Args>(args)...);
  made->type = &type;
  return made;
}

template <class T, class... Args>
std::unique_ptr<T> Make(Args&&... args) {
  return std::unique_ptr<T>(NewComponent<T>(std::forward<Args>(args)...));
}
// The same, for those who need not know its class afterwards.
template <class T, class... Args>
std::unique_ptr<Component> MakeComponent(Args&&... args) {
  return std::unique_ptr<Component>(NewComponent<T>(std::forward<Args>(args)...));
}

// What components of the board share: they know their cell, the piece in it and the board.
class GameBoardComponent : public Component {
 public:
  Match3Slot* Slot() const;  // absent while the piece is nowhere
  Match3Chip* Chip() const;
  Match3GameBoard* GameBoard() const;
  Match3Random& Random() const;
};

// A component of a piece: it moves along with it.
class ChipComponent : public GameBoardComponent {};

// A component of a cell: it stays.
class SlotComponent : public GameBoardComponent {};

// ---- how ComponentClass learns it ----

namespace detail {

template <class>
struct HandlerOf;
template <class C, class E>
struct HandlerOf<void (C::*)(GameBoardResults&, E&)> {
  using Event = std::remove_const_t<E>;
  template <auto kHandler>
  static void Call(Component& component, GameBoardResults& results, Match3BaseEvent& event) {
    (static_cast<C&>(component).*kHandler)(results, static_cast<E&>(event));
  }
};
template <class C, class E>
struct HandlerOf<void (C::*)(E&)> {
  using Event = std::remove_const_t<E>;
  template <auto kHandler>
  static void Call(Component& component, GameBoardResults&, Match3BaseEvent& event) {
    (static_cast<C&>(component).*kHandler)(static_cast<E&>(event));
  }
};

template <class>
struct MemberOf;
template <class C, class V>
struct MemberOf<V C::*> {
  using Owner = C;
  using Value = V;
};

template <auto kOperation, auto kDefault>
constexpr bool kOverridden = !std::is_same_v<decltype(kOperation), decltype(kDefault)>;

}  // namespace detail

template <auto kHandler>
void ComponentClass::Handles() {
  using Call = detail::HandlerOf<decltype(kHandler)>;
  AddListener(EventTypeId<typename Call::Event>(), &Call::template Call<kHandler>);
}

template <auto kMember>
void ComponentClass::Exchange(Component& component, std::string_view key, DocumentFields& fields) {
  using Member = detail::MemberOf<decltype(kMember)>;
  auto& owner = static_cast<typename Member::Owner&>(component);
  if constexpr (std::is_member_function_pointer_v<decltype(kMember)>) {
    auto value = (owner.*kMember)();
    fields.Field(key, value);
  } else if constexpr (requires { fields.Field(key, owner.*kMember); }) {
    fields.Field(key, owner.*kMember);
  } else {
    fields.Field(key, *(owner.*kMember));  // a Fresh or shared one
  }
}

template <class T>
const ComponentClass& ClassOf() {
  static const ComponentClass& type = ComponentClass::Register([](ComponentClass& is) {
    is.id = TypeId<T>();
    T::Describe(is);
    is.isOfChip = std::is_base_of_v<ChipComponent, T>;
    is.hasOwnSubPriority = detail::kOverridden<&T::SubPriority, &Component::SubPriority>;
    is.hasOwnText = detail::kOverridden<&T::ToString, &Component::ToString>;
    is.canLock = detail::kOverridden<&T::GetLockedComponents, &Component::GetLockedComponents>;
    is.canRefuse = detail::kOverridden<&T::CanApplyAction, &Component::CanApplyAction>;
    is.includes = [](const Component& component) { return dynamic_cast<const T*>(&component) != nullptr; };
    if constexpr (!std::is_abstract_v<T>) {
      if constexpr (std::is_default_constructible_v<T>) {
        is.make = &MakeComponent<T>;
      }
      if constexpr (std::is_copy_constructible_v<T>) {
        is.clone = [](const Component& original) -> std::unique_ptr<Component> {
          return std::unique_ptr<Component>(new T(static_cast<const T&>(original)));
        };
      }
    }
  });
  return type;
}

}  // namespace lumora::puzzle
