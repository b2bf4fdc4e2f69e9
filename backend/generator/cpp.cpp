#include "backend/generator/cpp.h"

#include <map>

#include "base/text.h"

namespace lumora::backend::schema {

std::string Fill(std::string_view pattern, std::initializer_list<std::string_view> arguments) {
  std::string text;
  for (size_t i = 0; i < pattern.size(); ++i) {
    if (pattern[i] == '$' && i + 1 < pattern.size()) {
      text += arguments.begin()[pattern[++i] - '0'];
    } else {
      text += pattern[i];
    }
  }
  return text;
}

std::string Capital(std::string_view text) {
  std::string result(text);
  result[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(result[0])));
  return result;
}

std::string Small(std::string_view text) {
  std::string result(text);
  result[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(result[0])));
  return result;
}

std::string Safe(const std::string& name) {
  static const std::set<std::string> Taken = {
      "NULL",    "EOF",      "DOMAIN",    "OVERFLOW", "UNDERFLOW", "INFINITY",  "NAN",       "ERROR",     "DELETE",
      "IN",      "OUT",      "and",       "asm",      "auto",      "bool",      "break",     "case",      "catch",
      "char",    "class",    "const",     "continue", "default",   "delete",    "do",        "double",    "else",
      "enum",    "explicit", "export",    "extern",   "false",     "float",     "for",       "friend",    "goto",
      "if",      "inline",   "int",       "long",     "mutable",   "namespace", "new",       "not",       "operator",
      "or",      "private",  "protected", "public",   "register",  "requires",  "return",    "short",     "signed",
      "sizeof",  "static",   "struct",    "switch",   "template",  "this",      "throw",     "true",      "try",
      "typedef", "typename", "union",     "unsigned", "using",     "virtual",   "void",      "volatile",  "while",
      "xor",     "linux",    "unix",      "major",    "minor",     "context",   "onSuccess", "onFailure", "onAny",
      "wire",    "backend"};
  return Taken.contains(name) ? name + '_' : name;
}

std::string Member(const std::string& key, const std::string& className) {
  const std::string name = Capital(key);
  return name == className ? name + '_' : name;
}

std::string Scoped(const Definition& definition) {
  return definition.scope.empty() ? definition.name : definition.scope + "::" + definition.name;
}

std::set<std::string> MemberNames(const Definition& definition) {
  std::set<std::string> names;
  for (const Property& field : definition.fields) names.insert(Member(field.key, definition.name));
  for (const Operation& operation : definition.operations) names.insert(Capital(operation.name));
  return names;
}

std::string Speller::Name(const Definition& definition) const {
  const std::string name = Scoped(definition);
  if (definition.package != &package) return "backend::" + definition.package->space + "::" + name;
  if (!members.contains(definition.scope.empty() ? definition.name : definition.scope)) return name;
  return package.space.substr(package.space.rfind(':') + 1) + "::" + name;
}

std::string Speller::Name(const Type& type, bool inContainer) const {
  static const std::map<std::string, std::string, std::less<>> Scalars = {
      {"bool", "bool"},       {"int8", "int8_t"},     {"uint8", "uint8_t"},           {"int16", "int16_t"},
      {"uint16", "uint16_t"}, {"int32", "int32_t"},   {"uint32", "uint32_t"},         {"int64", "int64_t"},
      {"uint64", "uint64_t"}, {"float", "float"},     {"double", "double"},           {"text", "wire::Text"},
      {"guid", "wire::Guid"}, {"date", "wire::Date"}, {"datetime", "wire::DateTime"}, {"duration", "wire::Duration"}};
  std::string name;
  switch (type.form) {
    case Type::Form::Scalar:
      name = inContainer && type.scalar == "bool" ? "wire::Bool" : Scalars.at(type.scalar);
      break;
    case Type::Form::Defined:
      name = Name(*type.definition);
      break;
    case Type::Form::List:
      name = "std::vector<" + Name(type.of[0], true) + '>';
      break;
    case Type::Form::Map:
      name = "wire::Map<" + (type.of[0].scalar == "text" ? "std::string" : Name(type.of[0], true)) + ", " +
             Name(type.of[1], true) + '>';
      break;
  }
  if (!type.isOptional || type.scalar == "text") return name;
  return (type.isRecursive ? "wire::Recursive<" : "std::optional<") + name + '>';
}

std::string Comment(const std::string& text, std::string_view indent) {
  if (text.empty()) return "";
  std::string comment;
  for (const std::string& line : Split(text, '\n')) comment += std::string(indent) + "// " + line + '\n';
  return comment;
}

}  // namespace lumora::backend::schema
