/*
 * Converts the saved state of a flow to and from JSON. FlowStateData names its two members by key,
 * while FlowNodeInfo reads and writes itself, because its keys depend on Type: the start time is
 * dealt with only for a WaitNode.
 */
#include "sdk/flows/machine/flow_state_data.h"

#include "engine/objects/value_fields.h"

namespace lumora {
namespace {

template <class T>
void ReadNodeInfoMember(T& field, const Json* json, FieldReader& reader) {
  // A null json stands for a key that was not found and leaves the field as it was.
  if (json) FieldTypeOf<T>().read(&field, *json, reader);
}

}  // namespace

void FieldTraits<FlowNodeInfo>::Read(FlowNodeInfo& field, const Json& json, FieldReader& reader) {
  const int type = json.At("Type").Int();
  // Checked before the cast, so that no number without an enumerator gets into NodeInfoType.
  if (type != 0 && type != 1)
    json.Fail("Type \"" + std::to_string(type) + "\" of the serialized FlowNodeInfo is invalid!");
  // Replaces the whole value, so an optional key that is absent now cannot leave an older Version
  // or start time behind.
  field = {static_cast<NodeInfoType>(type)};
  ReadNodeInfoMember(field.NodeId, &json.At("NodeId"), reader);
  ReadNodeInfoMember(field.Version, json.Find("Version"), reader);
  if (field.Type == NodeInfoType::WaitNode)
    ReadNodeInfoMember(field.NodeStartedAtUtc, json.Find("NodeStartedAt"), reader);
  if (field.NodeStartedAtUtc) field.NodeStartedAtUtc = field.NodeStartedAtUtc->ToUtc();
}

void FieldTraits<FlowNodeInfo>::Write(const FlowNodeInfo& field, JsonWriter& out) {
  out.BeginObject();
  out.Key("Type");
  out.Int(static_cast<int>(field.Type));
  out.Key("NodeId");
  out.Int(field.NodeId);
  out.Key("Version");
  field.Version ? out.Int(*field.Version) : out.Null();
  if (field.Type == NodeInfoType::WaitNode) {
    out.Key("NodeStartedAt");
    field.NodeStartedAtUtc ? FieldTraits<DateTime>::Write(*field.NodeStartedAtUtc, out) : out.Null();
  }
  out.EndObject();
}

void FlowStateData::Describe(Fields& fields) {
  fields("NodeInfo", NodeInfo);
  fields("Variables", Variables);
}

}  // namespace lumora
