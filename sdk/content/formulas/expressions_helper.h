#pragma once
#include <cstdint>
#include <stdexcept>
#include <string>
#include <vector>

#include "sdk/content/formulas/formula_calculator.h"

namespace lumora {

struct InvalidTypeException : std::runtime_error {
  using runtime_error::runtime_error;
};

struct TraitNullException : std::runtime_error {
  using runtime_error::runtime_error;
};

struct ExpressionsHelper {
  static constexpr double DOUBLE_TOLERANCE = 1e-13;

  // These throw InvalidTypeException for another kind, and std::runtime_error for a variable without a value.
  static int64_t GetInt64(const GenericVariable& variable);
  static bool GetBool(const GenericVariable& variable);
  static DateTime GetDateTime(const GenericVariable& variable);
  static const StringVariable& GetString(const GenericVariable& variable);  // may be null
  // These take both kinds of number, and throw std::out_of_range for anything else.
  static double GetFloat64(const GenericVariable& variable);
  static bool IsZeroNumber(const GenericVariable& variable);

  // False when time alone can change the value. Now() within another call is not seen.
  static bool CachingResultIsPossible(const Formula& formula);
  // Appends "group.entry" of every member, also of those that a storage answers, and as often as it comes.
  static void GetExpressionTraits(const Formula& formula, std::vector<std::string>& traits);
};

}  // namespace lumora
