// Any text, read as a formula: it is refused, or it is computed without a crash, and the same way twice.
// formulas_fuzz_corpus, given as the second folder, has formulas to begin with. Run it at the top of the source tree.
#include <cstdlib>

#include "backend/api/pelagon_common.h"
#include "backend/wire/codec.h"
#include "base/log.h"
#include "sdk/content/formulas/expressions_helper.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

// The first letter of a name chooses among values at the ends of their kinds.
struct ExtremeValues : IVariablesStorage {
  explicit ExtremeValues(std::string_view name) : name(name) {}
  std::string_view GetGroupName() const override { return name; }
  std::optional<GenericVariable> TryGetVariable(std::string_view entry) const override {
    static const GenericVariable values[] = {{Int64Variable(INT64_MIN)},
                                             {Int64Variable(INT64_MAX)},
                                             {Int64Variable()},
                                             {Float64Variable(-1e308)},
                                             {StringVariable("\xF0\x9F broken")},
                                             {BoolVariable(true)},
                                             {DateTimeVariable(DateTime())},
                                             {DateTimeVariable(DateTime(9999, 12, 31, 23, 59, 59))}};
    return entry.empty() ? std::nullopt : std::optional(values[uint8_t(entry[0] - 'a') % std::size(values)]);
  }
  std::string_view name;
};

void Try(const Formula& formula) {
  static TestDevice phone;
  static const FormulaCalculator& calculator =
      (log::SetPrinting(false), phone.Start(), phone.Use().Get<FormulaCalculator>());
  static const ExtremeValues flow("$flow"), config("$config"), event("$event");
  const IVariablesStorage* storages[] = {&flow, &config, &event};

  const auto value = calculator.EvaluateExpression(formula, storages);
  if (calculator.IsTrue(formula, storages) != (value == GenericVariable{BoolVariable(true)})) std::abort();
  std::vector<std::string> traits;
  ExpressionsHelper::GetExpressionTraits(formula, traits);
  ExpressionsHelper::CachingResultIsPossible(formula);
}

}  // namespace
}  // namespace lumora

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  try {
    lumora::Try(lumora::backend::FromJson<lumora::Formula>({reinterpret_cast<const char*>(data), size}));
  } catch (const lumora::backend::WireError&) {
  }
  return 0;
}
