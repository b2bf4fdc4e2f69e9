#include "sdk/monitoring/tabs/shown_value.h"

#include <charconv>
#include <cmath>
#include <stdexcept>

#include "base/read_number.h"
#include "engine/device/device.h"

namespace lumora {
namespace {

template <class Value>
std::optional<GenericVariable> IfThere(std::optional<Value> value) {
  return value ? std::optional(GenericVariable{std::move(value)}) : std::nullopt;
}

}  // namespace

std::string ShownDay() { return Device::Current().language == "de" ? "dd.MM.yyyy" : "MM/dd/yyyy"; }
std::string ShownTime() { return ShownDay() + " HH:mm:ss"; }

std::string ShownValue(const GenericVariable& variable, const char* without, std::string_view timeFormat) {
  if (!variable.HasValue()) return without;
  if (const auto* time = variable.As<DateTimeVariable>()) return (*time)->Text(timeFormat);
  const auto* number = variable.As<Float64Variable>();
  if (!number) return variable.Text();
  char text[32];
  return {text, std::to_chars(text, std::end(text), **number).ptr};
}

std::optional<GenericVariable> ReadShownValue(std::string_view text, VariableType type) {
  switch (type) {
    case VariableType::Int:
      return IfThere(ReadNumber<int64_t>(text));
    case VariableType::Double: {
      const auto number = ReadNumber<double>(text);
      return number && std::isfinite(*number) ? IfThere(number) : std::nullopt;
    }
    case VariableType::String:
      return GenericVariable{StringVariable(text)};
    case VariableType::Boolean:
      return text == "True" || text == "False" ? IfThere(BoolVariable(text == "True")) : std::nullopt;
    case VariableType::DateTime: {
      const auto time = DateTime::Parse(text, ShownTime(), DateTime::Kind::Utc);
      return IfThere(time ? time : DateTime::ParseIso(text));
    }
  }
  throw std::out_of_range("type");
}

}  // namespace lumora
