#pragma once
#include <memory>
#include <vector>

#include "engine/objects/bound_event.h"
#include "engine/objects/object.h"
#include "framework/routines/async_processor.h"

namespace lumora {

// Calls operations that a template binds, each group after its own time. Unused in this game.
class DelayComponent final : public Component {
 public:
  struct Entity {
    std::vector<BoundCalls> EngineEvent;
    float Delay = 0;  // seconds
    void Describe(Fields& fields);
  };
  std::vector<Entity> delayCalls;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void InvokeAll();

 private:
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
};

// The bindings of an event as a field of their own.
template <>
struct FieldTraits<BoundCalls> {
  static void Read(BoundCalls& field, const Json& json, FieldReader& reader) { field.Read(json, reader); }
  static void Write(const BoundCalls&, JsonWriter& out) { out.Null(); }
  static void Copy(BoundCalls& to, const BoundCalls& from, const Copies& copies) { to.Copy(from, copies); }
};

}  // namespace lumora
