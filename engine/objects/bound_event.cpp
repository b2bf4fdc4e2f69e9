#include "engine/objects/bound_event.h"

#include "base/log.h"
#include "engine/objects/object.h"

namespace lumora {

void BoundCalls::Invoke(const Json& value) const {
  const std::vector<BoundCall> kept = calls;  // an operation may end the event's owner
  for (const BoundCall& call : kept) {
    if (!call.target) continue;
    const Layout::Operation* operation = call.target->Class().layout().FindOperation(call.operation);
    try {
      if (operation) operation->call(*call.target, call.argument.IsNull() ? value : call.argument);
    } catch (const std::exception& error) {
      log::Error(call.target->Owner().name + ": " + call.operation + " failed: " + error.what());
    }
  }
}

void BoundCalls::Read(const Json& json, FieldReader& reader) {
  std::vector<BoundCall> read;
  for (const Json& item : json.Items()) {
    const Json& text = item.IsObject() ? item.At("call") : item;
    const size_t dot = text.Text().rfind('.');
    if (dot == std::string::npos) text.Fail("expected \"path:Class.Operation\", found \"" + text.Text() + '"');
    BoundCall call;
    std::string target = text.Text().substr(0, dot);
    if (target.find(':') == target.npos) target = ':' + target;
    if (const Json* path = item.Find("target")) target = path->Text() + target;
    try {
      call.target = reader.FindComponent(
          Json(target), [](Component&) { return true; }, "component");
    } catch (const JsonError& error) {
      text.Fail(error.reason);
    }
    call.operation = text.Text().substr(dot + 1);
    if (!call.target->Class().layout().FindOperation(call.operation))
      text.Fail(std::string(call.target->Class().shortName) + " has no operation \"" + call.operation + '"');
    if (const Json* argument = item.Find("argument")) call.argument = *argument;
    read.push_back(std::move(call));
  }
  calls = std::move(read);
}

void BoundCalls::Copy(const BoundCalls& from, const Copies& copies) {
  calls = from.calls;
  for (BoundCall& call : calls)
    if (call.target) call.target = static_cast<Component*>(copies.Of(call.target.Get()));
}

}  // namespace lumora
