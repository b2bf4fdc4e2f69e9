#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/interface.h"
#include "base/ordered_map.h"
#include "sdk/flows/flow_types.h"

// Decisions that the server defines: the game sets some variables and reads the answer from another.
namespace lumora {

struct QVFlowVariable : Interface {};
template <class T>
struct QVTypedFlowVariable : QVFlowVariable {
  virtual std::optional<T> Value() = 0;
  virtual void SetValue(const T& value) = 0;  // the flow has reacted when it returns
};
using QVBoolFlowVariable = QVTypedFlowVariable<bool>;
using QVInt64FlowVariable = QVTypedFlowVariable<int64_t>;
using QVFloat64FlowVariable = QVTypedFlowVariable<double>;
using QVStringFlowVariable = QVTypedFlowVariable<std::string>;
using QVDateTimeFlowVariable = QVTypedFlowVariable<DateTime>;

struct QVFlow : Interface {
  virtual std::string Name() = 0;
  virtual FlowStateEnum State() = 0;
  virtual FlowActivationResult Activate(bool ignoreTargetFormula) = 0;
  virtual void Deactivate() = 0;
  virtual OrderedMap<std::string, std::shared_ptr<QVFlowVariable>> Variables() = 0;  // of an active flow
};

struct QVFlows {
  static std::vector<std::shared_ptr<QVFlow>> GetAvailableFlows();
};

}  // namespace lumora
