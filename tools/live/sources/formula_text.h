#pragma once
#include <functional>
#include <optional>
#include <string_view>

#include "base/json.h"
#include "tools/live/sources/vocabulary.h"

// Formulas as people write them, turned into the trees that the game computes:
//
//   Progress.HighestLevel_Player >= 5 && ($Device.Platform == 'Android' ? 2 : 1) * $flow.tries < Abs(-7.5)
//
// From loose to tight: ?:  ||  &&  ^  == !=  < <= > >=  + -  * / %  and then ! - + before a value.
namespace lumora::live {

// What a formula can read where it stands.
struct FormulaScope {
  const Kinds& traits;
  const Kinds* flow = nullptr;                                                 // $flow.NAME
  const Kinds* event = nullptr;                                                // $event.FIELD
  std::function<std::optional<VariableType>(std::string_view path)> config{};  // $config.PATH
  std::optional<int> edition{};                                                // $edition
};

// The backend's Formula. What the game could not compute is refused, and so is a result of another kind.
Json CompileFormula(const Json& text, const FormulaScope& scope, VariableType result = VariableType::Boolean);
// The condition under this key; without one, it always holds.
Json ConditionAt(const Json& object, std::string_view key, const FormulaScope& scope);

}  // namespace lumora::live
