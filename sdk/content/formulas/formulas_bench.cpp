/*
 * Times a single evaluation of a two-sided condition; the device, the trait and the parsed formula
 * are made before the loop and are not counted.
 */
#include <benchmark/benchmark.h>

#include "backend/api/pelagon_common.h"
#include "backend/wire/codec.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/content/formulas/testing.h"
#include "sdk/session/analytics/qv_traits.h"
#include "sdk/testing.h"

namespace lumora::formula_json {
namespace {

// As the game asks it. Both sides hold, so both are computed.
void TypicalCondition(benchmark::State& state) {
  TestDevice phone;
  phone.Start();
  // 7 >= 5 holds, so "&&" has to go on to its right side; a level below 5 would end the work
  // early.
  QVTraitsGenerated::Progress::HighestLevel_Player.Set(7);
  const std::string tree = Op(Op(Member("Progress.HighestLevel_Player"), ">=", Literal(5)), "&&",
                              Op(Member("Engagement.TotalGamesPlayed"), "<", Literal(100)));
  const QVFormulaEvaluator condition(std::make_shared<Formula>(backend::FromJson<Formula>(FormulaJson(tree))),
                                     phone.Use().Get<FormulaCalculator>());
  // A false result could come from the left side alone, so such a run is marked as failed.
  for (auto _ : state)
    if (!condition.Evaluate()) state.SkipWithError("The condition does not hold");
}
BENCHMARK(TypicalCondition)->Name("config/evaluate_condition");

}  // namespace
}  // namespace lumora::formula_json
