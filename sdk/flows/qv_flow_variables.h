#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "base/ordered_map.h"
#include "sdk/core/generic_variable.h"
#include "sdk/flows/flow_types.h"

namespace lumora {

// The game's handle on one variable of a flow. After the run it answers the final value.
class QVAbstractFlowVariable {
 public:
  using Getter = std::function<std::optional<GenericVariable>()>;
  using Setter = std::function<void(const GenericVariable&)>;  // may be empty

  QVAbstractFlowVariable(Getter get, Setter set) : getVariable(std::move(get)), setVariable(std::move(set)) {}
  virtual ~QVAbstractFlowVariable() = default;
  void SetVariableGetter(Getter get) { getVariable = std::move(get); }

 protected:
  Getter getVariable;
  Setter setVariable;
};

template <class T>
class QVTypedFlowVariable : public QVAbstractFlowVariable {
 public:
  using QVAbstractFlowVariable::QVAbstractFlowVariable;

  std::optional<T> Value() const {
    const std::optional<GenericVariable> variable = getVariable();
    const auto* value = variable ? variable->As<std::optional<T>>() : nullptr;
    return value ? *value : std::nullopt;
  }
  // The flow has reacted when it returns.
  void SetValue(std::optional<T> value) {
    if (const Setter set = setVariable) set({std::move(value)});  // a copy: the flow may end, and drop this
  }
};
using QVBoolFlowVariable = QVTypedFlowVariable<bool>;
using QVInt64FlowVariable = QVTypedFlowVariable<int64_t>;
using QVFloat64FlowVariable = QVTypedFlowVariable<double>;
using QVStringFlowVariable = QVTypedFlowVariable<std::string>;
using QVDateTimeFlowVariable = QVTypedFlowVariable<DateTime>;

struct QVFlowVariables : OrderedMap<std::string, std::shared_ptr<QVAbstractFlowVariable>> {
  // Null when it is missing, or of another kind.
  template <class T>
  std::shared_ptr<QVTypedFlowVariable<T>> Of(const std::string& name) const {
    const auto* found = Find(name);
    return found ? std::dynamic_pointer_cast<QVTypedFlowVariable<T>>(*found) : nullptr;
  }
  // Makes them answer these values from now on, and adds those that are missing, which cannot be set.
  void Freeze(const OrderedMap<std::string, GenericVariable>& values);
};

struct ApiAbstractVariableFactory {
  static std::shared_ptr<QVAbstractFlowVariable> TransformToApiVariable(const GenericVariable& ofThisKind,
                                                                        QVAbstractFlowVariable::Setter set,
                                                                        QVAbstractFlowVariable::Getter get);
};

struct TerminationArgs {
  FlowTerminationReason Reason{};
  QVFlowVariables Variables;
};

}  // namespace lumora
