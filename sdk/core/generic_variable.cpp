#include "sdk/core/generic_variable.h"

#include <stdexcept>

#include "engine/objects/value_fields.h"

namespace lumora {
namespace {

struct VariableKind {
  std::string_view name, className;
  GenericVariable empty;
};
const VariableKind VariableKinds[] = {{"int", "Int64Variable", {Int64Variable()}},
                                      {"double", "Float64Variable", {Float64Variable()}},
                                      {"string", "StringVariable", {StringVariable()}},
                                      {"boolean", "BoolVariable", {BoolVariable()}},
                                      {"dateTime", "DateTimeVariable", {DateTimeVariable()}}};

const VariableKind* FindVariableKind(std::string_view name) {
  for (const VariableKind& kind : VariableKinds)
    if (kind.name == (name == "long" ? "int" : name)) return &kind;
  return nullptr;
}

void WriteValueOf(const GenericVariable& variable, JsonWriter& out) {
  std::visit([&]<class T>(const T& value) { FieldTypeOf<T>().write(&value, out); }, variable.value);
}

}  // namespace

bool GenericVariable::HasValue() const {
  return std::visit([](const auto& held) { return held.has_value(); }, value);
}

bool GenericVariable::SetValue(const GenericVariable& source) {
  if (source.Type() == Type()) value = source.value;
  return source.Type() == Type();
}

Json GenericVariable::GetJsonToken() const {
  std::string text;
  JsonWriter out(text);
  WriteValueOf(*this, out);
  return Json::Parse(text);
}

std::string GenericVariable::Text() const {
  const Json token = GetJsonToken();
  if (token.IsBool()) return token.Bool() ? "True" : "False";
  return token.IsText() ? token.Text() : token.Write();
}

VariableType VariableTypeUtils::Parse(std::string_view text) {
  if (const VariableKind* kind = FindVariableKind(text)) return kind->empty.Type();
  throw std::invalid_argument('"' + std::string(text) + "\" value is not VariableType.");
}

std::string_view VariableTypeUtils::ToString(VariableType type) { return VariableKinds[static_cast<int>(type)].name; }

std::string VariableTypeUtils::ClassName(VariableType type) {
  return std::string(VariableKinds[static_cast<int>(type)].className);
}

void FieldTraits<GenericVariable>::Read(GenericVariable& field, const Json& json, FieldReader& reader) {
  const Json* type = json.Find("Type");
  if (!type) json.Fail("Can't find \"type\" value.");
  const VariableKind* kind = FindVariableKind(type->Text());
  if (!kind) type->Fail("Can't find \"" + type->Text() + "\" context value type.");
  field = kind->empty;
  if (const Json* value = json.Find("Value"))
    std::visit([&]<class T>(T& held) { FieldTypeOf<T>().read(&held, *value, reader); }, field.value);
}

void FieldTraits<GenericVariable>::Write(const GenericVariable& field, JsonWriter& out) {
  out.BeginObject();
  out.Key("Type");
  out.Text(VariableTypeUtils::ToString(field.Type()));
  if (field.HasValue()) {
    out.Key("Value");
    WriteValueOf(field, out);
  }
  out.EndObject();
}

}  // namespace lumora
