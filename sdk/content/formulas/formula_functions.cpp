#include <unicode/bytestream.h>
#include <unicode/casemap.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "backend/api/pelagon_common.h"
#include "base/text.h"
#include "sdk/content/formulas/expression_operations.h"
#include "sdk/content/formulas/formula_values.h"

namespace lumora::formulas {
namespace {

using backend::pelagon::common::Callee;
using Call = const FunctionCall&;

const std::string& Words(const Value& value) {
  const StringVariable& text = NullableText(value);
  return text ? *text : throw std::invalid_argument("A string argument is null.");
}

[[noreturn]] void FailToParse(const Value& text, const char* kind) {
  throw std::invalid_argument("String \"" + Words(text) + "\" was not recognized as a valid " + kind + '.');
}

template <class Number>
std::optional<Number> WholeTextAs(std::string_view text) {
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  Number number;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

Value ParseFlag(Call call) {
  const std::string text = ToLower(Trim(Words(call[0])));
  if (text != "true" && text != "false") FailToParse(call[0], "Boolean");
  return OfFlag(text == "true");
}

Value ParseInt(Call call) {
  if (const auto number = WholeTextAs<int64_t>(Trim(Words(call[0])))) return OfInt(*number);
  FailToParse(call[0], "integer");
}

// Commas may group the digits before the point.
Value ParseReal(Call call) {
  const std::string_view text = Trim(Words(call[0]));
  const size_t firstDigit = std::min(text.find_first_not_of("+-,"), text.size());
  const size_t wholeEnd = std::min(text.find_first_not_of("0123456789,", firstDigit), text.size());
  std::string plain(text);
  plain.replace(firstDigit, wholeEnd - firstDigit, Replace(text.substr(firstDigit, wholeEnd - firstDigit), ",", ""));
  if (const auto number = WholeTextAs<double>(plain)) return OfReal(*number);
  FailToParse(call[0], "number");
}

// ISO 8601, also with a space for the T or without seconds.
Value ParseDate(Call call) {
  std::string text = Replace(Trim(Words(call[0])), " ", "T");
  constexpr size_t minutesEnd = std::string_view("2024-03-05T14:07").size();
  if (text.size() >= minutesEnd && text[minutesEnd] != ':') text.insert(minutesEnd, ":00");
  const auto date = DateTime::ParseIso(text);
  if (!date) FailToParse(call[0], "DateTime");
  return OfDate(date->GetKind() == DateTime::Kind::Utc ? date->ToLocal() : *date);
}

Value DayOfYear(Call call) {
  const DateTime date = Date(call[0]);
  return OfInt((date - DateTime(date.Split().year, 1, 1)) / std::chrono::days(1) + 1);
}

Value SecondsSince1970(Call call) {
  const DateTime theBeginningOfTime(1970, 1, 1);
  return OfInt((Date(call[0]).ToUtc() - theBeginningOfTime) / std::chrono::seconds(1));
}

Value Magnitude(Call call) {
  if (!IsInt(call[0])) return OfReal(std::abs(Real(call[0])));
  return OfInt(Int(call[0]) < 0 ? Negated(Int(call[0])) : Int(call[0]));
}

double RoundToEven(double number) {
  double whole;
  if (std::abs(std::modf(number, &whole)) == 0.5) return whole + std::fmod(whole, 2);
  return number >= 0 ? std::floor(number + 0.5) : std::ceil(number - 0.5);
}

template <double (*Function)(double)>
Value RealOf(Call call) {
  return OfReal(Function(Real(call[0])));
}

template <double (*Function)(double)>
Value IntOf(Call call) {
  using Limits = std::numeric_limits<int64_t>;
  const double whole = Function(Real(call[0]));
  if (std::isnan(whole)) return OfInt(0);
  return OfInt(whole >= 0x1p63 ? Limits::max() : whole < -0x1p63 ? Limits::min() : static_cast<int64_t>(whole));
}

template <bool IsUpper>
Value InCase(Call call) {
  std::string mapped;
  icu::StringByteSink sink(&mapped);
  UErrorCode status = U_ZERO_ERROR;
  if (IsUpper) icu::CaseMap::utf8ToUpper(call.Language, 0, Words(call[0]), sink, nullptr, status);
  if (!IsUpper) icu::CaseMap::utf8ToLower(call.Language, 0, Words(call[0]), sink, nullptr, status);
  return OfText(std::move(mapped));
}

constexpr FunctionInfo calleeFunctions[] = {
    {Callee::BoolToInt, 1, [](Call call) { return OfInt(Flag(call[0])); }},
    {Callee::ParseBool, 1, ParseFlag},
    {Callee::ParseDouble, 1, ParseReal},
    {Callee::ParseLong, 1, ParseInt},
    {Callee::ParseTime, 1, ParseDate},

    {Callee::Now, 0, [](Call call) { return OfDate(call.LocalNow); }},
    {Callee::Day, 1, DayOfYear},
    {Callee::DayOfWeek, 1, [](Call call) { return OfInt(Date(call[0]).Split().weekday); }},
    {Callee::Month, 1, [](Call call) { return OfInt(Date(call[0]).Split().month); }},
    {Callee::Year, 1, [](Call call) { return OfInt(Date(call[0]).Split().year); }},
    {Callee::Epoch, 1, SecondsSince1970},

    {Callee::Abs, 1, Magnitude},
    {Callee::Ceil, 1, IntOf<std::ceil>},
    {Callee::Floor, 1, IntOf<std::floor>},
    {Callee::Round, 1, IntOf<RoundToEven>},
    {Callee::Trunc, 1, IntOf<std::trunc>},
    {Callee::Acos, 1, RealOf<std::acos>},
    {Callee::Asin, 1, RealOf<std::asin>},
    {Callee::Atan, 1, RealOf<std::atan>},
    {Callee::Cos, 1, RealOf<std::cos>},
    {Callee::Sin, 1, RealOf<std::sin>},
    {Callee::Tan, 1, RealOf<std::tan>},
    {Callee::Exp, 1, RealOf<std::exp>},
    {Callee::Fabs, 1, RealOf<std::fabs>},
    {Callee::Ln, 1, RealOf<std::log>},
    {Callee::Log, 1, RealOf<std::log10>},
    {Callee::Sqrt, 1, RealOf<std::sqrt>},
    {Callee::Fmod, 2, [](Call call) { return OfReal(std::fmod(Real(call[0]), Real(call[1]))); }},
    {Callee::Pow, 2, [](Call call) { return OfReal(std::pow(static_cast<double>(Int(call[0])), Real(call[1]))); }},
    {Callee::Powf, 2, [](Call call) { return OfReal(std::pow(Real(call[0]), Real(call[1]))); }},

    {Callee::Contains, 2, [](Call call) { return OfFlag(Words(call[0]).find(Words(call[1])) != std::string::npos); }},
    {Callee::StartsWith, 2, [](Call call) { return OfFlag(Words(call[0]).starts_with(Words(call[1]))); }},
    {Callee::EndsWith, 2, [](Call call) { return OfFlag(Words(call[0]).ends_with(Words(call[1]))); }},
    {Callee::Lower, 1, InCase<false>},
    {Callee::Upper, 1, InCase<true>},
};

}  // namespace
}  // namespace lumora::formulas

namespace lumora {

const GenericVariable& FunctionCall::operator[](size_t position) const {
  if (position < Arguments.size()) return Arguments[position];
  throw std::out_of_range("The call lacks argument " + std::to_string(position + 1) + '.');
}

const FunctionInfo* ExpressionOperations::GetFunction(formulas::Callee callee) {
  const FunctionInfo* found = std::ranges::find(formulas::calleeFunctions, callee, &FunctionInfo::Callee);
  return found == std::end(formulas::calleeFunctions) ? nullptr : found;
}

const FunctionInfo* ExpressionOperations::GetFunction(std::string_view callee) {
  using Names = backend::pelagon::common::CalleeHelpers;
  return Names::IsValid(callee) ? GetFunction(Names::From(callee)) : nullptr;
}

}  // namespace lumora
