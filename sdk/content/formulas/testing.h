/*
 * Builds formulas as JSON text from the inside out: each maker returns one node, which goes
 * unchanged into the next maker as an operand, and FormulaJson wraps the outermost. Names, paths
 * and operators are quoted on the way.
 */
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/text.h"

// For tests: the JSON of formulas, made by hand.
//
//   FormulaJson(Op(Member("Progress.Level"), ">=", Literal(5)))
namespace lumora::formula_json {

inline std::string Quoted(std::string_view text) { return Json(std::string(text)).Write(); }
// The single key of the outer object tells the kind of node: the branch "li" with the members
// "value":5 gives {"li":{"value":5}}. The members must be JSON already.
inline std::string Node(const char* branch, const std::string& members) {
  return '{' + Quoted(branch) + ":{" + members + "}}";
}

inline std::string Literal(int value) { return Node("li", "\"value\":" + std::to_string(value)); }
inline std::string Literal(int64_t value) { return Node("ll", "\"value\":" + std::to_string(value)); }
inline std::string Literal(double value) { return Node("ld", "\"value\":" + Json(value).Write()); }
inline std::string Literal(bool value) { return Node("lb", "\"value\":" + Json(value).Write()); }
// Without an overload for const char* a text would silently convert to bool. A null pointer
// becomes the JSON null.
inline std::string Literal(const char* value) { return Node("ls", "\"value\":" + (value ? Quoted(value) : "null")); }

// Splits at the first dot, so later dots stay in the entry: "A.b.c" is the group A and the entry
// b.c. Without a dot, group and entry would both be the whole path.
inline std::string Member(std::string_view path) {
  const size_t dot = path.find('.');
  return Node("om", "\"group\":" + Quoted(path.substr(0, dot)) + ",\"entry\":" + Quoted(path.substr(dot + 1)));
}
inline std::string EventField(std::string_view field) {
  return Node("ef", "\"event\":\"$event\",\"field\":" + Quoted(field));
}
inline std::string ConfigValue(std::string_view dataType, std::string_view path) {
  return Node("ocv", "\"dataType\":" + Quoted(dataType) + ",\"path\":" + Quoted(path));
}

inline std::string Op(const char* op, const std::string& argument) {
  return Node("uo", "\"op\":" + Quoted(op) + ",\"arg\":" + argument);
}
inline std::string Op(const std::string& left, std::string_view op, const std::string& right) {
  // The two logical operators have a branch of their own.
  return Node(op == "&&" || op == "||" ? "lo" : "bo",
              "\"op\":" + Quoted(op) + ",\"left\":" + left + ",\"right\":" + right);
}
template <class... Operands>
std::string Call(const char* callee, const Operands&... arguments) {
  const std::vector<std::string> all{arguments...};
  return Node("co", "\"callee\":" + Quoted(callee) + ",\"args\":[" + Join(all, ",") + ']');
}
inline std::string If(const std::string& test, const std::string& consequent, const std::string& alternate) {
  return Node("tc", "\"test\":" + test + ",\"consequent\":" + consequent + ",\"alternate\":" + alternate);
}

inline std::string FormulaJson(const std::string& operand) { return R"({"raw":"","expression":)" + operand + '}'; }

}  // namespace lumora::formula_json
