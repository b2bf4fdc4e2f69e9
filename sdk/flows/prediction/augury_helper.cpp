/*
 * Gathers flow variables, event fields and traits into the typed values that the prediction
 * service takes, and turns predicted values back into variables. Each input passes through
 * ValueOrDefault, which converts what the device holds to the input's data type or falls back on
 * the default among its options. The result is an InputValue, and std::visit with FormsOf then
 * wraps it in the wire form for its kind. Predictions and learning share this path and differ in
 * whether the options restrict the value.
 */
#include "sdk/flows/prediction/augury_helper.h"

#include <algorithm>

#include "sdk/flows/flow_interfaces.h"
#include "sdk/session/analytics/traits.h"

namespace lumora::backend::augury {
namespace {

using common::traits::Trait;
using common::traits::TraitDataType;
using InputValue = std::variant<int32_t, int64_t, double, wire::Text, bool, DateTime>;
// Listed sends a value that is not among its input's options back to the default; Any takes it as
// it is. Learning values use Any, so they can report a value that the options do not name.
enum class Allowed { Listed, Any };

// The three forms in which each kind of value travels.
template <class Flow, class Event, class TraitBranch, class TraitRecord>
struct Forms {
  static FlowValue OfFlow(pelagon::common::FlowID flow, const wire::Text& name, const auto& value) {
    return Flow{{flow, value, name}};
  }
  static PredictEventValue OfEvent(uint32_t event, const wire::Text& field, const auto& value) {
    return Event{{field, event, value}};
  }
  static Trait OfTrait(const wire::Text& name, const auto& value) { return TraitBranch{TraitRecord{value, name}}; }
};
using F = FlowValue;
using E = PredictEventValue;
namespace t = common::traits;
// Only the type of the argument matters: overload resolution picks the matching Forms, and the
// value itself is not read. Each alternative of InputValue needs an overload here, or the
// std::visit calls below would not compile.
auto FormsOf(int32_t) { return Forms<F::FlowValueInt, E::EventValueInt, Trait::ti, t::TraitIntStruct>(); }
auto FormsOf(int64_t) { return Forms<F::FlowValueLong, E::EventValueLong, Trait::tl, t::TraitLongStruct>(); }
auto FormsOf(double) { return Forms<F::FlowValueDouble, E::EventValueDouble, Trait::td, t::TraitDoubleStruct>(); }
auto FormsOf(wire::Text) { return Forms<F::FlowValueString, E::EventValueString, Trait::ts, t::TraitStringStruct>(); }
auto FormsOf(bool) { return Forms<F::FlowValueBoolean, E::EventValueBoolean, Trait::tb, t::TraitBooleanStruct>(); }
auto FormsOf(DateTime) {
  return Forms<F::FlowValueDatetime, E::EventValueDatetime, Trait::tt, t::TraitDatetimeStruct>();
}

template <class Variable, class Value>
std::optional<InputValue> Held(const GenericVariable& variable) {
  // The pointer is null for a variable of another kind, and the second test fails for one without
  // a value. Both end as nullopt and so lead to the default.
  const Variable* held = variable.As<Variable>();
  return held && *held ? std::optional<InputValue>(static_cast<Value>(**held)) : std::nullopt;
}

std::optional<InputValue> AsDataType(const GenericVariable& variable, TraitDataType type) {
  // Indexed by the number of the data type, so the order must follow the enumerators of
  // TraitDataType. Both integer types read an Int64Variable and differ only in the type they are
  // cast to.
  constexpr decltype(&Held<BoolVariable, bool>) byDataType[] = {
      Held<Int64Variable, int32_t>,     Held<Int64Variable, int64_t>, Held<Float64Variable, double>,
      Held<StringVariable, wire::Text>, Held<BoolVariable, bool>,     Held<DateTimeVariable, DateTime>};
  return byDataType[static_cast<size_t>(type)](variable);
}

bool IsSameOption(const auto& option, const auto& value) { return option == value; }
// Preferred to the template above for two dates. Converting both to UTC makes the same moment
// match across zones: 12:00 at +02:00 equals 10:00 UTC.
bool IsSameOption(const DateTime& option, const DateTime& value) {
  return option.ToUtc().WireText() == value.ToUtc().WireText();  // to the millisecond
}

// What stands for a date and time among the options is its text; one that is none means the first moment of all.
const auto& Meant(const auto&, const auto& option) { return option; }
DateTime Meant(const InputOptions::iodt&, const wire::Text& option) {
  return DateTime::ParseWire(option, DateTime::Kind::Local).value_or(DateTime());
}

// Options of another kind than the value check nothing.
bool IsInvalidOption(const InputValue& value, const InputOptions& options) {
  // An input without options rules nothing out.
  return options && options.Visit([&](const auto& branch) {
    // The type of the default, after Meant, tells which alternative the value must hold. For dates
    // that is DateTime, although the option itself is text.
    const auto* held = std::get_if<std::decay_t<decltype(Meant(branch, branch.Value.Default))>>(&value);
    const auto& listed = branch.Value.Options;
    // Without a list every value passes, but a list that is there and empty refuses every value,
    // since none_of is true for an empty range. With 1, 2 and 3 listed, 5 is invalid.
    return held && listed &&
           std::ranges::none_of(*listed, [&](const auto& one) { return IsSameOption(Meant(branch, one), *held); });
  });
}

// With 1, 2 and 3 listed and a default of 1, a held 5 gives 1 under Listed and 5 under Any. A null
// variable gives 1 under both.
InputValue ValueOrDefault(const GenericVariable* variable, const auto& input, Allowed allowed) {
  const auto value = variable ? AsDataType(*variable, input.DataType) : std::nullopt;
  if (value && (allowed == Allowed::Any || !IsInvalidOption(*value, input.Options))) return *value;
  // Reached only when the default is needed, so an input without options is fine as long as the
  // device holds a usable value for it.
  if (!input.Options) throw std::invalid_argument("The input \"" + input.Name + "\" has no options, so no default.");
  return input.Options.Visit([](const auto& branch) { return InputValue(Meant(branch, branch.Value.Default)); });
}

std::vector<Trait> CollectTraitValues(const ITraitsGetter& traits, const std::vector<TraitInput>& inputs,
                                      Allowed allowed) {
  std::vector<Trait> values;
  // Gives one value for each input, in the order of the inputs, since a missing trait is replaced
  // and not skipped.
  for (const TraitInput& input : inputs) {
    std::visit([&](const auto& value) { values.push_back(FormsOf(value).OfTrait(input.Name, value)); },
               ValueOrDefault(traits.TryGetTrait(input.Name), input, allowed));
  }
  return values;
}

std::vector<PredictEventValue> CollectEventValues(const CollectedEvents& events,
                                                  const std::vector<EventInput>& inputs) {
  std::vector<PredictEventValue> values;
  for (const EventInput& input : inputs) {
    // Collected events are keyed by their number as decimal text, so event 12 is looked up as
    // "12". If it was not collected, each of its fields still goes out, with its default.
    const EventFields* collected = events.Find(std::to_string(input.Event));
    for (const EventInputField& field : input.Fields) {
      std::visit([&](const auto& value) { values.push_back(FormsOf(value).OfEvent(input.Event, field.Name, value)); },
                 ValueOrDefault(collected ? collected->Find(field.Name) : nullptr, field, Allowed::Listed));
    }
  }
  return values;
}

std::vector<FlowValue> CollectFlowValues(IFlowsController& flows, const std::vector<FlowInput>& inputs,
                                         Allowed allowed) {
  std::vector<FlowValue> values;
  for (const FlowInput& input : inputs) {
    const auto flow = flows.TryGetIRuntimeFlowById(input.FlowId.Id);
    // Variables count only while the flow is active. For a flow that is unknown or in another
    // state, each field falls back on its default.
    const bool isActive = flow && flow->StateEnum() == FlowStateEnum::Active;
    for (const FlowInputField& field : input.Fields) {
      // This local optional owns the variable, so the pointer taken from it below holds for this
      // pass of the loop only.
      const auto variable = isActive ? flow->TryGetVariable(field.Name) : std::nullopt;
      std::visit([&](const auto& value) { values.push_back(FormsOf(value).OfFlow(input.FlowId, field.Name, value)); },
                 ValueOrDefault(variable ? &*variable : nullptr, field, allowed));
    }
  }
  return values;
}

}  // namespace
}  // namespace lumora::backend::augury

namespace lumora {

augury::PredictInputs AuguryHelper::CollectInputs(const augury::AuguryInputs& inputs,
                                                  const CollectedEvents& events) const {
  // If one input throws, nothing is returned at all, so the caller never gets a partly filled set.
  return {.Flow = augury::CollectFlowValues(flows, inputs.Flow, augury::Allowed::Listed),
          .Events = augury::CollectEventValues(events, inputs.Events),
          .Traits = augury::CollectTraitValues(traits, inputs.Traits, augury::Allowed::Listed)};
}

augury::LearningValues AuguryHelper::CollectLearningValues(const augury::AuguryCustomLearning& learning) const {
  return {.Flow = augury::CollectFlowValues(flows, learning.Flow, augury::Allowed::Any),
          .Traits = augury::CollectTraitValues(traits, learning.Traits, augury::Allowed::Any)};
}

std::optional<GenericVariable> AuguryHelper::ConvertToGenericVariable(
    const augury::PredictOutputTraitValue& predicted) {
  using Kind = augury::PredictOutputTraitValue;
  if (const auto* flag = predicted.As<Kind::NodeVarBool>()) return {{BoolVariable(flag->Value.Val)}};
  // Int and long both become an Int64Variable, the one integer kind that AsDataType reads back.
  if (const auto* number = predicted.As<Kind::NodeVarInt>()) return {{Int64Variable(number->Value.Val)}};
  if (const auto* number = predicted.As<Kind::NodeVarLong>()) return {{Int64Variable(number->Value.Val)}};
  if (const auto* number = predicted.As<Kind::NodeVarDouble>()) return {{Float64Variable(number->Value.Val)}};
  if (const auto* date = predicted.As<Kind::NodeVarDateTime>()) return {{DateTimeVariable(date->Value.Val)}};
  // A string without a value still gives a StringVariable, an empty one, and not nullopt. Nullopt
  // is left for a prediction that holds none of these branches.
  if (const auto* text = predicted.As<Kind::NodeVarString>())
    return {{text->Value.Val ? StringVariable(text->Value.Val) : StringVariable()}};
  return std::nullopt;
}

}  // namespace lumora
