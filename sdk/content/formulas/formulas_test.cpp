/*
 * Checks formulas all the way from JSON text to result: small helpers write the JSON, Read parses
 * it, and the fixture computes it on a test device and puts the value or the failure into a short
 * text. Expect runs tables of such formulas and texts. Only the log tells an error from a value
 * that is quietly absent, so Outcome empties the list of errors before each formula, and a look at
 * the list afterwards shows just the last one. The two tests at the end need no device, as they
 * ask the formula tree and the tables of operations directly.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <limits>

#include "backend/api/pelagon_common.h"
#include "backend/wire/codec.h"
#include "base/log_recorder.h"
#include "sdk/content/formulas/expression_operations.h"
#include "sdk/content/formulas/expressions_helper.h"
#include "sdk/content/formulas/testing.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/session/analytics/traits_controller.h"
#include "sdk/testing.h"

namespace lumora::formula_json {
namespace {

using testing::HasSubstr;

constexpr int64_t Least = std::numeric_limits<int64_t>::min(), Most = std::numeric_limits<int64_t>::max();
// Literal writes it as the JSON null: a text without a value, which the tables tell from the empty
// text.
constexpr const char* NullText = nullptr;
// Broken gives an error whenever it is computed, so a result beside it proves that it was skipped.
// NaN has to be computed, because JSON has no number for it.
const std::string Broken = Op(Literal(1), "/", Literal(0)), NaN = Call("Sqrt", Literal(-1));

// The C++ types of the sides choose the kinds of the literals: Of(7, "/", 2) divides two integers
// and gives 3, while Of(7, "/", 2.0) gives 3.5.
std::string Of(auto left, std::string_view op, auto right) { return Op(Literal(left), op, Literal(right)); }
std::string Fn(const char* callee, auto... arguments) { return Call(callee, Literal(arguments)...); }
std::string At(const char* callee, const char* time) { return Call(callee, Fn("ParseTime", time)); }
Formula Read(const std::string& operand) { return backend::FromJson<Formula>(FormulaJson(operand)); }

struct NamedValues : IVariablesStorage {
  NamedValues(std::string name, TraitMap values) : name(std::move(name)), values(std::move(values)) {}
  std::string_view GetGroupName() const override { return name; }
  // Keeps two cases apart: a name that is not held gives nullopt, and a name held with an unset
  // value gives a variable with nothing in it.
  std::optional<GenericVariable> TryGetVariable(std::string_view entry) const override {
    return values.Contains(entry) ? std::optional(*values.Find(entry)) : std::nullopt;
  }
  std::string name;
  TraitMap values;
};

class Formulas : public testing::Test {
 protected:
  Formulas() {
    phone.Start();
    QVDebug::Bundles.SetLogger(&logger);
    auto& traits = phone.Use().Get<TraitsController>();
    traits.SetIntTrait("Test.Level", 7, UpdateTraitType::CreateOrOverride);
    // A trait that exists but has no value; Test.Never, which the tests also ask for, is not set
    // at all.
    traits.SetIntTrait("Test.Unset", std::nullopt, UpdateTraitType::CreateOrOverride);
    // A trait with the name of a $flow variable. It shows that a formula does not turn to the
    // traits when a $flow storage is given and lacks the name.
    traits.SetIntTrait("$flow.shadowed", 1, UpdateTraitType::CreateOrOverride);
  }
  // QVDebug::Bundles outlives the fixture and holds a pointer to its logger, so the pointer is
  // taken back before the members are destroyed.
  ~Formulas() { QVDebug::Bundles.SetLogger(nullptr); }
  FormulaCalculator& Calculator() { return phone.Use().Get<FormulaCalculator>(); }

  // "int 3"; without a value "silence" or "error", as the log has it.
  std::string Outcome(const std::string& operand, VariablesStorages storages = {}) {
    // An error left from an earlier formula would turn "silence" into "error".
    errors.clear();
    const auto value = Calculator().EvaluateExpression(Read(operand), storages);
    // A value must come without any logged error, and a missing value with one at most, so that no
    // failure is logged twice.
    EXPECT_LE(errors.size(), value ? 0u : 1u);
    if (!value) return errors.empty() ? "silence" : "error";
    // Doubles go through the printer of gtest, which writes 2.0 as "2"; the tables rely on that
    // form. The other kinds use their own Text.
    const auto* real = value->As<Float64Variable>();
    return std::string(VariableTypeUtils::ToString(value->Type())) + ' ' +
           (real ? testing::PrintToString(**real) : value->Text());
  }
  void Expect(std::initializer_list<std::pair<std::string, const char*>> cases, VariablesStorages storages = {}) {
    for (const auto& [operand, outcome] : cases) EXPECT_EQ(Outcome(operand, storages), outcome) << operand;
  }

  static constexpr const char *Yes = "boolean True", *No = "boolean False";
  log::Recorder quiet;
  DebugLogger logger;
  std::vector<std::string> errors;
  // Stands below logger and errors because it subscribes to the one and writes to the other.
  // Members are destroyed in reverse order, so the subscription ends before either is gone.
  const Subscription listening = logger.OnError.On([this](const std::string& line) { errors.push_back(line); });
  // The last member, so it is destroyed first, while the logger and the list of errors still
  // exist.
  TestDevice phone;
};

// Integers divide toward zero, so -7 / 2 is -3, and they wrap modulo 2^64: Most + 1 is Least, and
// Most * 2 is -2. Division by 0 is an error, as is division by 1e-14, but 7 % 0 gives the left
// side back. "^" is the exclusive or of integers and no power: 6 ^ 3 is 110 against 011 in bits,
// which is 101, or 5.
TEST_F(Formulas, ArithmeticWrapsAroundAndKeepsItsOddCorners) {
  Expect({{Of(7, "/", 2), "int 3"},
          {Of(7, "/", 2.0), "double 3.5"},
          {Of(-7, "/", 2), "int -3"},
          {Of(7, "/", 0), "error"},
          {Of(1, "/", 1e-14), "error"},
          {Of(Least, "/", -1), "int -9223372036854775808"},
          {Of(-7, "%", 2), "int -1"},
          {Of(7, "%", 0), "int 7"},
          {Of(Least, "%", -1), "int 0"},
          {Of(7.0, "%", 2), "error"},
          {Of(Most, "+", 1), "int -9223372036854775808"},
          {Of(Most, "*", 2), "int -2"},
          {Of(1, "-", 0.5), "double 0.5"},
          {Of(6, "^", 3), "int 5"},
          {Of(true, "^", false), "error"},
          {Of("a", "+", "b"), "string ab"},
          {Of(NullText, "+", "b"), "string b"},
          {Of("a", "+", 1), "error"},
          {Op("-", Literal(Least)), "int -9223372036854775808"},
          {Op("-", Literal(1.5)), "double -1.5"},
          {Op("+", Literal(2)), "int 2"},
          {Op("-", Literal("a")), "error"},
          {Op("!", Literal(0)), "error"},
          {Op("!", Literal(false)), Yes}});
}

// "==" and "!=" are not opposites: 0 and 1e-13 fail both, and so does NaN against itself for "!=".
// Most > Most - 1 does not hold, as both round to the double 2^63, yet "==" tells them apart.
// Texts are ordered as UTF-16 units would be, not as code points: U+1F600 begins with the unit
// D83D, which is below FF21. A text without a value comes before the empty one and does not equal
// it.
TEST_F(Formulas, TheLeftSideDecidesHowToCompare) {
  const std::string early = Fn("ParseTime", "2024-01-01"), late = Fn("ParseTime", "2024-01-01 00:01");
  Expect({{Of(1, "==", 1.0), Yes},        {Op(Of(0.1, "+", 0.2), "==", Literal(0.3)), Yes},
          {Of(2, "==", true), "error"},   {Of(0, "==", 1e-13), No},
          {Of(0, "!=", 1e-13), No},       {Of(0, "!=", 2e-13), Yes},
          {Of(Most, "==", Most - 1), No}, {Of(Most, ">", Most - 1), No},
          {Of(2, ">=", 2), Yes},          {Of(2, "<=", 1.5), No},
          {Op(NaN, "!=", NaN), No},       {Op(NaN, ">=", NaN), No},
          {Of(true, "!=", false), Yes},   {Of(true, ">", false), "error"},
          {Of("B", "<", "a"), Yes},       {Of("ab", "<", "abc"), Yes},
          {Of("z", "<", "é"), Yes},       {Of("\U0001F600", "<", "\uFF21"), Yes},
          {Of(NullText, "<", ""), Yes},   {Of(NullText, "==", NullText), Yes},
          {Of(NullText, "==", ""), No},   {Op(early, "<", late), Yes},
          {Op(early, "==", early), Yes},  {Op(early, "<", Literal(1)), "error"}});
}

// A right side that is reached must be a boolean, so true && 1 is an error. The entry with Replace
// puts "&&" into the branch "bo" instead of "lo", and the right side must be skipped there too.
// The last entry is a unary node without its argument: it can be read, and fails only when
// computed.
TEST_F(Formulas, OnlyWhatDecidesIsComputed) {
  Expect({{Op(Literal(false), "&&", Broken), No},
          {Op(Literal(true), "||", Broken), Yes},
          {Op(Literal(true), "&&", Broken), "error"},
          {Of(false, "||", true), Yes},
          {Of(true, "&&", 1), "error"},
          {Replace(Op(Literal(false), "&&", Broken), "\"lo\"", "\"bo\""), No},
          {If(Literal(true), Literal(1), Broken), "int 1"},
          {If(Literal(false), Broken, Literal("b")), "string b"},
          {If(Literal(1), Literal(1), Literal(2)), "error"},
          {Node("uo", R"("op":"-")"), "error"}});
}

// Round takes a half to the even neighbour: 0.5 gives 0, 1.5 gives 2 and -2.5 gives -2. Rounding
// to an integer stops at the ends of int64, so Ceil of 1e30 is Most, and NaN becomes 0; Abs of
// Least wraps to itself instead. Pow takes an integer and then a double, and refuses them the
// other way round. Surplus arguments are ignored, while a missing one is an error.
TEST_F(Formulas, FunctionsOfNumbers) {
  Expect({{Fn("Round", 0.5), "int 0"},
          {Fn("Round", 1.5), "int 2"},
          {Fn("Round", -1.5), "int -2"},
          {Fn("Round", -2.5), "int -2"},
          {Fn("Round", -2.6), "int -3"},
          {Fn("Trunc", -1.7), "int -1"},
          {Fn("Ceil", -1.5), "int -1"},
          {Fn("Floor", -1.5), "int -2"},
          {Call("Floor", NaN), "int 0"},
          {Fn("Ceil", 1e30), "int 9223372036854775807"},
          {Fn("Ceil", -1e30), "int -9223372036854775808"},
          {Fn("Abs", -2), "int 2"},
          {Fn("Abs", Least), "int -9223372036854775808"},
          {Fn("Abs", -2.5), "double 2.5"},
          {Fn("Fabs", -2), "double 2"},
          {Fn("Fmod", -7, 4), "double -3"},
          {Fn("Log", 100), "double 2"},
          {Call("Ln", Fn("Exp", 3)), "double 3"},
          {Call("Asin", Fn("Sin", 0.5)), "double 0.5"},
          {Call("Acos", Fn("Cos", 0.5)), "double 0.5"},
          {Call("Atan", Fn("Tan", 0.5)), "double 0.5"},
          {Fn("Pow", 4, 0.5), "double 2"},
          {Fn("Pow", 4.0, 2), "error"},
          {Fn("Powf", 1.5, 2), "double 2.25"},
          {Fn("Pow", 4), "error"},
          {Fn("Sqrt", 9, "ignored"), "double 3"},
          {Fn("BoolToInt", true), "int 1"}});
}

TEST_F(Formulas, FunctionsOfTexts) {
  Expect({{Fn("ParseBool", " tRUE "), Yes},
          {Fn("ParseBool", "1"), "error"},
          {Fn("ParseBool", NullText), "error"},
          {Fn("ParseLong", " +12 "), "int 12"},
          {Fn("ParseLong", "1,000"), "error"},
          {Fn("ParseLong", "+-1"), "error"},
          {Fn("ParseLong", "9223372036854775808"), "error"},
          {Fn("ParseDouble", " -1,234.5e1"), "double -12345"},
          {Fn("ParseDouble", "1.2,3"), "error"},
          {Fn("ParseDouble", ",1"), "error"},
          {Fn("ParseDouble", ""), "error"},
          {Fn("Contains", "abc", ""), Yes},
          {Fn("Contains", "abc", "B"), No},
          {Fn("Contains", "abc", NullText), "error"},
          {Fn("StartsWith", "abc", "ab"), Yes},
          {Fn("EndsWith", "abc", "ab"), No},
          {Fn("Upper", "éi"), "string ÉI"},
          {Fn("Lower", "ÉI"), "string éi"}});
  // Turkish writes the capital of i with a dot and uses a decimal comma. Upper must follow the
  // language of the device, and ParseDouble must not.
  phone.device.language = "tr";
  Expect({{Fn("Upper", "i"), "string İ"}, {Fn("ParseDouble", "1.5"), "double 1.5"}});
}

// Day counts within the year: 1 February is 31 + 1 = 32, and the leap year 2024 ends with 366.
// DayOfWeek begins with Sunday as 0. Epoch applies the offset, so 02:00+01:00 is 01:00 UTC, or
// 3600 seconds, and cuts fractions toward zero: 1.5 seconds before 1970 gives -1, not -2.
TEST_F(Formulas, FunctionsOfTime) {
  Expect({{At("Day", "2024-02-01"), "int 32"},
          {At("Day", "2024-12-31T23:59:59"), "int 366"},
          {At("DayOfWeek", "2024-03-03"), "int 0"},
          {At("Month", "2024-03-03"), "int 3"},
          {At("Year", "2024-03-03"), "int 2024"},
          {At("Epoch", "1970-01-01T00:00:01Z"), "int 1"},
          {At("Epoch", "1970-01-01T02:00+01:00"), "int 3600"},
          {At("Epoch", "1969-12-31T23:59:58.5Z"), "int -1"},
          {At("Epoch", "2040-01-01T00:00:00.9999999Z"), "int 2208988800"},
          {Fn("ParseTime", "2024-02-30"), "error"}});
  phone.ShiftClock(std::chrono::days(400));
  EXPECT_EQ(Calculator().EvaluateExpression(Read(Call("Now"))), GenericVariable{phone.Use().clock.ReliableLocalTime()});
}

// Two storages bear the name $flow, and only the first is asked: $flow.other is in the second and
// stays unknown. Int and Long read the same 64-bit variable, but Double does not convert it and
// gives an error.
TEST_F(Formulas, VariablesComeFromTheFirstStorageOfTheirGroupOrFromTraits) {
  const NamedValues flow("$flow", {{"count", {Int64Variable(2)}}, {"unset", {Int64Variable()}}}),
      second("$flow", {{"other", {Int64Variable(3)}}}), config("$config", {{"offer.moves", {Int64Variable(5)}}}),
      event("$event", {{"won", {BoolVariable(true)}}});
  const IVariablesStorage* storages[] = {&flow, &second, &config, &event};
  Expect({{Member("Test.Level"), "int 7"},
          {Member("Test.Unset"), "silence"},
          {Member("Test.Never"), "silence"},
          {Member("$flow.count"), "int 2"},
          {Member("$flow.unset"), "silence"},
          {Member("$flow.other"), "silence"},
          {Member("$flow.shadowed"), "silence"},
          {EventField("won"), Yes},
          {EventField("lost"), "silence"},
          {ConfigValue("Int", "offer.moves"), "int 5"},
          {ConfigValue("Long", "offer.moves"), "int 5"},
          {ConfigValue("Int", "offer.none"), "silence"},
          {ConfigValue("Double", "offer.moves"), "error"}},
         storages);
  // The list holds what the last entry of the table logged, so the entry with "Double" has to stay
  // the last one.
  EXPECT_THAT(errors.at(0), HasSubstr(R"("offer.moves" must have type Float64Variable. But it's Int64Variable)"));
}

// No storages are given here, and that makes a name in $event or $config an error; where a storage
// of the group exists and merely lacks the name, the result is silence.
TEST_F(Formulas, TheLogTellsWhatIsNotKnown) {
  const std::pair<std::string, const char*> cases[] = {
      {EventField("won"), R"(Can't find variable "$event.won".)"},
      {ConfigValue("Int", "a.b"), R"(Can't find variable "$config.a.b".)"},
      {Op("~", Member("Test.Never")), R"(Unary operator "~" does not support)"},
      {Of(1, "<<", 1), R"(Binary operator "<<" does not support)"},
      {Fn("Max", 1, 2), "Call expressions must be a known function. Max is unknown."},
      {Node("am", R"("name":"a","origin":"")"), "not implemented"}};
  for (const auto& [operand, message] : cases) {
    EXPECT_EQ(Outcome(operand), "error");
    EXPECT_THAT(errors.at(0), HasSubstr(message));
  }
}

// An unknown trait and a null text both count as false without a word. An integer makes
// EvaluatePredicateExpression throw and log nothing, so the single error counted at the end comes
// from IsTrue, which answers false instead of throwing.
TEST_F(Formulas, AConditionThatIsNoBooleanThrowsOrIsLogged) {
  EXPECT_FALSE(Calculator().EvaluatePredicateExpression(Read(Member("Test.Never"))));
  EXPECT_FALSE(Calculator().EvaluatePredicateExpression(Read(Literal(NullText))));
  EXPECT_THROW(Calculator().EvaluatePredicateExpression(Read(Literal(1))), InvalidTypeException);
  EXPECT_TRUE(errors.empty());
  EXPECT_FALSE(Calculator().IsTrue(Read(Literal(1))));
  EXPECT_EQ(errors.size(), 1u);
}

// The fixture sets the level to 7, and 7 > 7 is false; the same evaluator must see the 8 that is
// set later, so it may not keep its first answer.
TEST_F(Formulas, AnEvaluatorFollowsTheTraitsAndOutlivesTheSdk) {
  const QVFormulaEvaluator isPast7(std::make_shared<Formula>(Read(Op(Member("Test.Level"), ">", Literal(7)))),
                                   Calculator());
  EXPECT_FALSE(isPast7.Evaluate());
  phone.Use().Get<TraitsController>().SetIntTrait("Test.Level", 8, UpdateTraitType::OverrideIfExists);
  EXPECT_TRUE(isPast7.Evaluate());
  // The level was 8 at the end, so the false that follows comes from the stopped SDK and not from
  // the comparison.
  phone.Kill();
  EXPECT_FALSE(isPast7.Evaluate());
}

// Now prevents caching as the whole formula and also below a condition, a "!" or a comparison. As
// the argument of another call it does not count: Year(Now()) > 2000 may be cached.
TEST(FormulaTrees, TellWhatTheyDependOn) {
  const auto isCached = [](const std::string& operand) {
    return ExpressionsHelper::CachingResultIsPossible(Read(operand));
  };
  EXPECT_FALSE(isCached(Call("Now")));
  EXPECT_FALSE(isCached(If(Op("!", Op(Member("A.b"), "<", Call("Now"))), Literal(1), Literal(2))));
  EXPECT_TRUE(isCached(Op(Call("Year", Call("Now")), ">", Literal(2000))));

  std::vector<std::string> traits;
  ExpressionsHelper::GetExpressionTraits(
      Read(If(Op(Member("A.test"), "&&", EventField("x")), Call("Abs", Member("$flow.yes")), Op("-", Member("A.no")))),
      traits);
  // The order is part of what is checked: the alternate comes first, then the consequent, then the
  // test. A $flow member is listed like a trait, while the event field x is left out.
  EXPECT_EQ(traits, (std::vector<std::string>{"A.no", "$flow.yes", "A.test"}));
}

TEST(FormulaTables, TellTheKindsOfResults) {
  using enum VariableType;
  // GetFunction gives null for a name outside the table, so only known names may be passed here.
  const auto call = [](const char* name, std::vector<VariableType> kinds) {
    return ExpressionOperations::GetFunction(name)->ResultType(kinds);
  };
  EXPECT_EQ(ExpressionOperations::GetBinaryOperator("/")->ResultType(Int, Double), Double);
  EXPECT_EQ(ExpressionOperations::GetBinaryOperator("+")->ResultType(Int, String), std::nullopt);
  EXPECT_EQ(ExpressionOperations::GetUnaryOperator("!")->ResultType(Boolean), Boolean);
  EXPECT_EQ(call("ParseTime", {String}), VariableType::DateTime);
  EXPECT_EQ(call("Pow", {Double, Int}), std::nullopt);

  int known = 0;
  // Goes through the callees of the wire format and passes over those that have no entry in the
  // table.
  for (const auto callee : backend::pelagon::common::CalleeHelpers::GetAll()) {
    const FunctionInfo* function = ExpressionOperations::GetFunction(callee);
    if (!function) continue;
    ++known;
    // A count is taken if some single kind, repeated for every argument, gives a result.
    const auto takes = [&](size_t count) {
      return std::ranges::any_of(std::array{Int, String, Boolean, VariableType::DateTime}, [&](VariableType kind) {
        return function->ResultType(std::vector(count, kind)).has_value();
      });
    };
    // ArgumentCount must be the least count that works: it gives a result, and one fewer does not.
    // Zero is asked about first, since 0 - 1 would wrap around in size_t.
    EXPECT_TRUE(takes(function->ArgumentCount) &&
                (function->ArgumentCount == 0 || !takes(function->ArgumentCount - 1)));
  }
  // Has to be changed by hand whenever a callee gains or loses its entry in the table.
  EXPECT_EQ(known, 35);
}

}  // namespace
}  // namespace lumora::formula_json
