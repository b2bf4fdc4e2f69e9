#pragma once
#include <string>
#include <vector>

#include "base/event.h"
#include "engine/objects/describe.h"

namespace lumora {

// Operations that a document binds to an event, called by name:
//
//   "onClick": ["Panel:LivesPopup.Close", {"target": "Counter", "call": "Counter.Add", "argument": 5}]
//
// The text form is "path/of/child:Class.Operation", the path counting from the document's top ("" or none: the top
// itself).
class BoundCalls {
 public:
  struct BoundCall {
    Ref<Component> target;
    std::string operation;
    Json argument;  // null: the event's own value, if it has one that is a number, a text or true or false
  };
  std::vector<BoundCall> calls;

  // In the order of binding. A target that is gone is skipped.
  void Invoke(const Json& value = {}) const;

  void Read(const Json& json, FieldReader& reader);  // refuses operations that the target does not have
  void Copy(const BoundCalls& from, const Copies& copies);
};

// An event that both documents and code can listen to. What the document binds runs first.
template <class... Args>
class BoundEvent : public Event<Args...> {
 public:
  BoundCalls bound;

  void Fire(Args... args) const {
    if (!bound.calls.empty()) bound.Invoke(ValueOf(args...));
    Event<Args...>::Fire(args...);
  }

 private:
  static Json ValueOf() { return {}; }
  template <class First, class... Rest>
  static Json ValueOf(const First& first, const Rest&...) {
    if constexpr (std::is_constructible_v<Json, const First&> && !std::is_pointer_v<First>) {
      return Json(first);
    } else {
      return {};
    }
  }
};

template <>
struct FieldTraits<BoundCalls> {
  static void Read(BoundCalls& field, const Json& json, FieldReader& reader) { field.Read(json, reader); }
  static void Write(const BoundCalls&, JsonWriter& out) { out.Null(); }
  static void Copy(BoundCalls& to, const BoundCalls& from, const Copies& copies) { to.Copy(from, copies); }
};

template <class... Args>
struct FieldTraits<BoundEvent<Args...>> {
  using Field = BoundEvent<Args...>;
  static void Read(Field& field, const Json& json, FieldReader& reader) { field.bound.Read(json, reader); }
  static void Write(const Field&, JsonWriter& out) { out.Null(); }
  static void Copy(Field& to, const Field& from, const Copies& copies) { to.bound.Copy(from.bound, copies); }
};

}  // namespace lumora
