/*
 * Unwraps a GenericVariable to a C++ value by short aliases, and wraps a C++ value in one again by
 * small makers, so that a table entry can be one expression.
 */
#pragma once
#include "sdk/content/formulas/expressions_helper.h"

// Short words for the tables of operators and functions.
namespace lumora::formulas {

using Value = GenericVariable;

inline constexpr auto Int = ExpressionsHelper::GetInt64;
inline constexpr auto Real = ExpressionsHelper::GetFloat64;
inline constexpr auto Flag = ExpressionsHelper::GetBool;
inline constexpr auto Date = ExpressionsHelper::GetDateTime;
inline constexpr auto NullableText = ExpressionsHelper::GetString;

inline Value OfInt(int64_t number) { return {Int64Variable(number)}; }
inline Value OfReal(double number) { return {Float64Variable(number)}; }
inline Value OfFlag(bool flag) { return {BoolVariable(flag)}; }
inline Value OfDate(DateTime date) { return {DateTimeVariable(date)}; }
inline Value OfText(std::string text) { return {StringVariable(std::move(text))}; }

inline bool IsInt(const Value& value) { return value.Type() == VariableType::Int; }
// Subtracts as unsigned, where overflow is defined: the least int64 gives itself back, while a
// plain minus would be undefined behaviour there.
inline int64_t Negated(int64_t number) { return static_cast<int64_t>(0 - static_cast<uint64_t>(number)); }

}  // namespace lumora::formulas
