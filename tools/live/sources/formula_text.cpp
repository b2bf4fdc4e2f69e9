/*
 * Turns a formula's text into the tree that the game computes, and refuses what does not fit.
 * CompileFormula starts a recursive descent: choices, then binary operators from the loosest rank
 * to the tightest, then signs, then single values, where parentheses and arguments lead back to
 * choices. These steps eat from the front of one shared view of the text. Each gives back a tree
 * with its kind, so that the step above can check its operands, and the last kind is compared with
 * the one the caller wants.
 */
#include "tools/live/sources/formula_text.h"

#include <cctype>
#include <charconv>

#include "base/text.h"
#include "sdk/content/formulas/expression_operations.h"
#include "tools/live/sources/reading.h"

namespace lumora::live {
namespace {

// From loose to tight; what begins like another stands after it.
const std::vector<std::vector<std::string_view>> OperatorRanks{
    {"||"}, {"&&"}, {"^"}, {"==", "!="}, {"<=", ">=", "<", ">"}, {"+", "-"}, {"*", "/", "%"}};
// The first rows of OperatorRanks, || and &&, get another tag than the rest, so a change to those
// rows has to be followed here.
constexpr size_t LogicalRanks = 2;
constexpr size_t LongestFormula = 2000;  // which bounds how deep it can be

struct Term {
  Json tree;
  VariableType kind;
};

class FormulaParser {
 public:
  FormulaParser(const Json& source, const FormulaScope& scope) : source(source), scope(scope), rest(source.Text()) {}

  Term Whole() {
    if (rest.size() > LongestFormula) source.Fail("the formula is too long");
    Term term = Choice();
    if (!Trim(rest).empty()) Expected("an operator");
    return term;
  }

 private:
  // The last part is a choice again, so a ? b : c ? d : e groups to the right. Both ways need the
  // same kind, so a choice between 1 and 2.5 is refused.
  Term Choice() {
    Term test = Operation(0);
    if (!Take("?")) return test;
    Term yes = Choice();
    Require(":");
    Term no = Choice();
    if (test.kind != VariableType::Boolean) source.Fail("before \"?\" stands " + KindText(test.kind));
    if (yes.kind != no.kind) source.Fail("\"?\" chooses between " + KindText(yes.kind) + " and " + KindText(no.kind));
    return {Tagged("tc", Json::Object({{"alternate", no.tree}, {"consequent", yes.tree}, {"test", test.tree}})),
            no.kind};
  }

  // Reads one rank, whose operands are whole operations of the next tighter one: in 1 + 2 * 3 the
  // right side of + is 2 * 3. The loop folds to the left, so 7 - 2 - 1 is (7 - 2) - 1 = 4.
  Term Operation(size_t rank) {
    if (rank == OperatorRanks.size()) return Signed();
    Term left = Operation(rank + 1);
    while (const auto op = TakeOneOf(OperatorRanks[rank])) {
      const Term right = Operation(rank + 1);
      const auto kind = ExpressionOperations::GetBinaryOperator(*op)->ResultType(left.kind, right.kind);
      if (!kind) source.Fail(Quoted(*op) + " does not take " + KindText(left.kind) + " and " + KindText(right.kind));
      const Json node = Json::Object({{"op", *op}, {"left", left.tree}, {"right", right.tree}});
      left = {Tagged(rank < LogicalRanks ? "lo" : "bo", node), *kind};
    }
    return left;
  }

  Term Signed() {
    const auto op = TakeOneOf({"!", "-", "+"});
    if (!op) return Plain();
    const Term argument = Signed();
    const auto kind = ExpressionOperations::GetUnaryOperator(*op)->ResultType(argument.kind);
    if (!kind) source.Fail(Quoted(*op) + " does not take " + KindText(argument.kind));
    return {Tagged("uo", Json::Object({{"op", *op}, {"arg", argument.tree}})), *kind};
  }

  Term Plain() {
    if (Take("(")) {
      Term term = Choice();
      Require(")");
      return term;
    }
    if (Take("'")) return Text();
    // A Take that fails has still cut the blanks, so rest begins with the next character that
    // counts. Number and Name rely on that.
    if (!rest.empty() && std::isdigit(static_cast<unsigned char>(rest[0]))) return Number();
    const std::string name = Name();
    if (name == "true" || name == "false") return Literal("lb", name == "true", VariableType::Boolean);
    return Take("(") ? Call(name) : Variable(name);
  }

  // Up to the next apostrophe; two of them stand for one.
  Term Text() {
    // The opening apostrophe is already taken. From 'it''s' the first turn gets it, the doubled
    // apostrophe adds one, and the second turn gets s and ends. Blanks are kept, since nothing
    // trims here.
    std::string text;
    while (true) {
      const size_t end = rest.find('\'');
      if (end == rest.npos) source.Fail("a text lacks its closing \"'\"");
      text += rest.substr(0, end);
      rest.remove_prefix(end + 1);
      if (!rest.starts_with('\'')) return Literal("ls", text, VariableType::String);
      text += '\'';
      rest.remove_prefix(1);
    }
  }

  Term Number() {
    int64_t whole = 0;
    double number = 0;
    const auto asWhole = std::from_chars(rest.begin(), rest.end(), whole);
    const auto asNumber = std::from_chars(rest.begin(), rest.end(), number);
    // A number is whole if both readings stop at the same place: for 12 they do, while in 1.5 the
    // first stops at the dot. One that is out of range still stops behind its digits, so it is
    // refused below.
    const bool isWhole = asWhole.ptr == asNumber.ptr;
    if ((isWhole ? asWhole.ec : asNumber.ec) != std::errc()) Expected("a smaller number");
    rest.remove_prefix(asNumber.ptr - rest.data());
    // 3000000000 gets another tag than 3, but for the checks both are of kind Int.
    return isWhole ? Literal(whole > INT32_MAX ? "ll" : "li", whole, VariableType::Int)
                   : Literal("ld", number, VariableType::Double);
  }

  Term Call(const std::string& name) {
    const FunctionInfo* const function = ExpressionOperations::GetFunction(name);
    if (!function) source.Fail("there is no function " + Quoted(name));
    Json arguments = Json::List();
    std::vector<VariableType> kinds;
    std::vector<std::string> told;
    if (!Take(")")) {
      do {
        Term argument = Choice();
        arguments.Add(std::move(argument.tree));
        told.push_back(KindText(kinds.emplace_back(argument.kind)));
      } while (Take(","));
      Require(")");
    }
    // The count is compared first, so ResultType sees only lists of the right length.
    const auto kind = kinds.size() == function->ArgumentCount ? function->ResultType(kinds) : std::nullopt;
    if (!kind) source.Fail(name + " does not take " + (told.empty() ? "nothing" : Join(told, " and ")));
    return {Tagged("co", Json::Object({{"callee", name}, {"args", arguments}})), *kind};
  }

  Term Variable(const std::string& name) const {
    // Splits at the first dot, so $config.offer.moves gives the group $config and the entry
    // offer.moves.
    const size_t dot = std::min(name.find('.'), name.size() - 1);
    const std::string group = name.substr(0, dot), entry = name.substr(dot + 1);
    const auto kindIn = [&](const Kinds* kinds, const std::string& key, const std::string& what) {
      if (!kinds) source.Fail(Quoted(group) + " cannot be read here");
      if (!kinds->Find(key)) source.Fail("there is no " + what + ' ' + Quoted(key));
      return *kinds->Find(key);
    };
    if (group == "$config") {
      if (!scope.config) source.Fail("\"$config\" can be read only by the nodes of a flow");
      const auto kind = scope.config(entry);
      if (!kind) source.Fail("the configuration has no value " + Quoted(entry) + " that a formula could read");
      return {Tagged("ocv", Json::Object({{"dataType", DataTypeText(*kind)}, {"path", entry}})), *kind};
    }
    // The edition goes into the tree as a plain number. Where the scope has none, the name is
    // looked up as a trait.
    if (name == "$edition" && scope.edition) return Literal("li", *scope.edition, VariableType::Int);
    if (group == "$event") {
      const VariableType kind = kindIn(scope.event, entry, "field");
      return {Tagged("ef", Json::Object({{"field", entry}, {"event", group}})), kind};
    }
    // A flow's variable is known by the part after the dot, a trait by its whole name.
    const auto kind = group == "$flow" ? kindIn(scope.flow, entry, "variable") : kindIn(&scope.traits, name, "trait");
    return {Tagged("om", Json::Object({{"entry", entry}, {"group", group}})), kind};
  }

  static Term Literal(const char* tag, Json value, VariableType kind) {
    return {Tagged(tag, Tagged("value", std::move(value))), kind};
  }

  std::string Name() {
    size_t end = 0;
    const auto belongs = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '$' || c == '.'; };
    while (end < rest.size() && belongs(rest[end])) ++end;
    if (!end) Expected("a value");
    return std::string(std::exchange(rest, rest.substr(end)).substr(0, end));
  }

  bool Take(std::string_view sign) {
    rest = Trim(rest);
    if (!rest.starts_with(sign)) return false;
    rest.remove_prefix(sign.size());
    return true;
  }
  // The result may outlive the list of signs, as the views point to string literals.
  std::optional<std::string_view> TakeOneOf(const std::vector<std::string_view>& signs) {
    for (const std::string_view sign : signs)
      if (Take(sign)) return sign;
    return {};
  }
  void Require(std::string_view sign) {
    if (!Take(sign)) Expected(Quoted(sign));
  }
  [[noreturn]] void Expected(const std::string& what) const {
    source.Fail("expected " + what + (Trim(rest).empty() ? " at the formula's end" : " before " + Quoted(Trim(rest))));
  }

  const Json& source;
  const FormulaScope& scope;
  // Looks into the text of source, which therefore has to outlive the parser.
  std::string_view rest;
};

}  // namespace

Json CompileFormula(const Json& text, const FormulaScope& scope, VariableType result) {
  const Term term = FormulaParser(text, scope).Whole();
  if (term.kind != result) text.Fail("the formula gives " + KindText(term.kind) + ", not " + KindText(result));
  return Json::Object({{"raw", text.Text()}, {"expression", term.tree}});
}

Json ConditionAt(const Json& object, std::string_view key, const FormulaScope& scope) {
  const Json* const condition = object.Find(key);
  // Without the key the text true is compiled like any other, so the caller gets a full formula in
  // either case.
  return CompileFormula(condition ? *condition : Json("true"), scope);
}

}  // namespace lumora::live
