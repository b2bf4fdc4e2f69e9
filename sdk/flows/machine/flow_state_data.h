#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "base/date_time.h"
#include "base/ordered_map.h"
#include "sdk/core/generic_variable.h"

namespace lumora {

using FlowVariables = OrderedMap<std::string, GenericVariable>;

enum class NodeInfoType : uint8_t { Generic, WaitNode };

// The node at which a flow stands.
struct FlowNodeInfo {
  NodeInfoType Type = NodeInfoType::Generic;
  uint16_t NodeId = 0;
  std::optional<uint32_t> Version;           // of the model that has this node
  std::optional<DateTime> NodeStartedAtUtc;  // of a wait that has begun
};
template <>
struct FieldTraits<FlowNodeInfo> {
  static void Read(FlowNodeInfo& field, const Json& json, FieldReader& reader);
  static void Write(const FlowNodeInfo& field, JsonWriter& out);
};

// What is saved of a running flow.
struct FlowStateData {
  std::optional<FlowNodeInfo> NodeInfo;
  FlowVariables Variables;
  void Describe(Fields& fields);
};

// Shadows variables of a flow while it is attached.
class IFlowVariablesOverrider {
 public:
  virtual ~IFlowVariablesOverrider() = default;
  virtual std::optional<GenericVariable> TryGetVariable(std::string_view name) const = 0;
  virtual FlowVariables GetVariables() const = 0;
};

}  // namespace lumora
