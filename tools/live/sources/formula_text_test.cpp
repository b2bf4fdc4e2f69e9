/*
 * Puts formula text through CompileFormula and judges the result from both sides. The first test
 * writes the compiled JSON out, reads it back as a Formula and lets the SDK's FormulaCalculator
 * evaluate it on a TestDevice, so the text is compared by its value and not by its JSON. The
 * second test expects a JsonError whose reason contains a given phrase.
 */
#include "tools/live/sources/formula_text.h"

#include <gmock/gmock.h>

#include "backend/api/pelagon_common.h"
#include "backend/wire/codec.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/testing.h"

namespace lumora::live {
namespace {

using enum VariableType;

// The SDK computes what was compiled, so a wrong rank or direction shows in the value.
TEST(FormulaText, MeansWhatItSays) {
  TestDevice phone;
  phone.Start();
  // The last case reads this trait: 6 >= 5 holds, so its value hangs on both sides of the "&&".
  QVTraitsGenerated::Progress::HighestLevel_Player.Set(6);
  const Vocabulary vocabulary = Vocabulary::Of("content");
  const struct {
    const char* text;
    GenericVariable value;
  } cases[] = {
      {"2 + 3 * 4", {Int64Variable(14)}},
      {"(2 + 3) * 4", {Int64Variable(20)}},
      {"10 - 4 - 3", {Int64Variable(3)}},
      {"7 / 2 % 2 - -1", {Int64Variable(2)}},
      {"7 / 2.0", {Float64Variable(3.5)}},
      {"1e3", {Float64Variable(1000)}},
      {"5000000000 + 1", {Int64Variable(5'000'000'001)}},
      {"6 ^ 3 + 1", {Int64Variable(2)}},
      {"true || false && false", {BoolVariable(true)}},
      {"!true == false != 1 >= 2", {BoolVariable(true)}},
      {"false ? 1 : true ? 2 : 3", {Int64Variable(2)}},
      {"Upper('it''s') + ' ' + ''", {StringVariable("IT'S ")}},
      {"Fmod(7.5, Abs(-2))", {Float64Variable(1.5)}},
      {"Year(ParseTime('2027-06-01T00:00:00Z'))", {Int64Variable(2027)}},
      {"Progress.HighestLevel_Player>=5&&$Payments.PaymentCount<1", {BoolVariable(true)}},
  };
  // Cases are picked so that a wrong rank gives another value. In "6 ^ 3 + 1" the sum comes first,
  // 6 ^ 4 = 2, where the other order gives 6. "7 / 2 % 2 - -1" goes from the left: 3, then 1, then
  // 2.
  for (const auto& [text, value] : cases) {
    const auto formula = backend::FromJson<Formula>(CompileFormula(text, {vocabulary.traits}, value.Type()).Write());
    EXPECT_EQ(phone.Use().Get<FormulaCalculator>().EvaluateExpression(formula), value) << text;
  }
}

TEST(FormulaText, RefusesWhatTheGameCouldNotCompute) {
  const Kinds traits{{"Progress.Level", Int}, {"$Device.Model", String}};
  // The texts are std::string because the last one, 100,000 opening brackets, is built at run
  // time.
  const std::pair<std::string, const char*> cases[] = {
      {"Progress.Levle > 1", R"(there is no trait "Progress.Levle")"},
      {"Progress.Level", "gives a whole number, not a Boolean"},
      {"Max(1, 2) > 1", R"(there is no function "Max")"},
      {"Pow(1.5, 2) > 1", "Pow does not take a number and a whole number"},
      {"Year() > 1", "Year does not take nothing"},
      {"$Device.Model == 3", R"("==" does not take a text and a whole number)"},
      {"!3", R"("!" does not take a whole number)"},
      {"1 ? true : false", R"(before "?" stands a whole number)"},
      {"(true ? 1 : 'a') == 1", "chooses between"},
      {"$flow.tries > 1", R"("$flow" cannot be read here)"},
      {"$config.a.b > 1", "only by the nodes of a flow"},
      {"Progress.Level = 1", R"(expected an operator before "= 1")"},
      {"(true", R"*(expected ")" at the formula's end)*"},
      {"", "expected a value"},
      {"'open == 1", "closing"},
      {"99999999999999999999 > 1", "a smaller number"},
      {std::string(100'000, '('), "too long"},
  };
  for (const auto& [text, complaint] : cases) {
    try {
      // No wanted kind is passed here, and then a formula has to give a Boolean: "Progress.Level"
      // alone is refused for that.
      CompileFormula(text, {traits});
      ADD_FAILURE() << text;
    } catch (const JsonError& error) {
      EXPECT_THAT(error.reason, testing::HasSubstr(complaint));
    }
  }
}

}  // namespace
}  // namespace lumora::live
