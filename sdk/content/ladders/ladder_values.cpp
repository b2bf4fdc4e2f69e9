// The player's ladder data as text, and back.
#include <charconv>
#include <cmath>
#include <limits>

#include "base/text.h"
#include "sdk/content/ladders/qv_base_ladder.h"
#include "sdk/core/time/time_utils.h"

namespace lumora {
namespace {

// Reads a number in any style: "1,200", " 12- ", "(12)", "¤1.2e3". What is none gives 0.
template <class Number>
Number NumberInAnyStyle(const std::optional<std::string>& given) {
  // Currency signs and commas go wherever they stand, with no check of the grouping, so "1,2,00"
  // reads as 1200.
  const std::string bare = Replace(Replace(given.value_or(""), "¤", ""), ",", "");
  std::string_view text = Trim(bare);
  bool isNegative = false;
  // At most one mark of sign is taken: brackets, a leading sign or a trailing one. "(12)" gives
  // -12.
  if (text.starts_with('(') && text.ends_with(')')) {
    isNegative = true;
    text = text.substr(1, text.size() - 2);
  } else if (text.starts_with('-') || text.starts_with('+')) {
    isNegative = text.front() == '-';
    text.remove_prefix(1);
  } else if (text.ends_with('-') || text.ends_with('+')) {
    isNegative = text.back() == '-';
    text.remove_suffix(1);
  }
  // Trimmed again, for blanks between the sign and the digits, as in "- 12".
  text = Trim(text);
  Number number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // Empty text, an overflow and leftover characters all end as 0. from_chars takes a minus of its
  // own, so a second one, as in "--5", has to be refused here.
  if (error != std::errc() || end != text.data() + text.size() || text.starts_with('-')) return 0;
  return isNegative ? -number : number;
}

// An exact 0 may also mean a failed read, so it is tried again as a double. "-2147483648" needs
// this as an int32_t: without its sign it overflows, but the double fits.
template <class Integer>
Integer IntegerInAnyStyle(const std::optional<std::string>& text) {
  if (const auto exact = NumberInAnyStyle<Integer>(text)) return exact;
  const double number = NumberInAnyStyle<double>(text), lowest = std::numeric_limits<Integer>::min();  // "1.2e3"
  // -lowest is a power of two, which a double holds exactly, unlike the greatest int64_t; hence
  // the strict upper bound. Fractions, infinities and NaN give 0.
  const bool fits = number == std::trunc(number) && number >= lowest && number < -lowest;
  return fits ? static_cast<Integer>(number) : 0;
}

}  // namespace

// Without this overload a string literal would turn into a bool rather than a std::string, and the
// bool overload, which passes literals, would call itself forever.
void QVBaseLadder::SetUserData(const std::string& key, const char* value, EventId eventId) const {
  SetUserData(key, std::string(value), eventId);
}
void QVBaseLadder::SetUserData(const std::string& key, int32_t value, EventId eventId) const {
  SetUserData(key, std::to_string(value), eventId);
}
void QVBaseLadder::SetUserData(const std::string& key, int64_t value, EventId eventId) const {
  SetUserData(key, std::to_string(value), eventId);
}
void QVBaseLadder::SetUserData(const std::string& key, double value, EventId eventId) const {
  char text[32];
  // The shortest text that reads back as the same double, whatever the locale; it fits in the 32
  // characters.
  SetUserData(key, std::string(text, std::to_chars(text, std::end(text), value).ptr), eventId);
}
void QVBaseLadder::SetUserData(const std::string& key, bool value, EventId eventId) const {
  SetUserData(key, value ? "True" : "False", eventId);
}
void QVBaseLadder::SetUserData(const std::string& key, DateTime value, EventId eventId) const {
  SetUserData(key, value.Text(Tools::TimeUtils::TIMEZONE_WITH_MS_FORMAT), eventId);
}

// A missing key reads as 0, like a stored zero; only GetUserDataString tells them apart.
int32_t QVBaseLadder::GetUserDataInt(const LadderValues& data, const std::string& key) {
  return IntegerInAnyStyle<int32_t>(GetUserDataString(data, key));
}
int64_t QVBaseLadder::GetUserDataLong(const LadderValues& data, const std::string& key) {
  return IntegerInAnyStyle<int64_t>(GetUserDataString(data, key));
}
double QVBaseLadder::GetUserDataDouble(const LadderValues& data, const std::string& key) {
  return NumberInAnyStyle<double>(GetUserDataString(data, key));
}
bool QVBaseLadder::GetUserDataBool(const LadderValues& data, const std::string& key) {
  // Whatever is not "true" in some case, with or without blanks around it, is false, even "1".
  return EqualsIgnoreCase(Trim(GetUserDataString(data, key).value_or("")), "true");
}
DateTime QVBaseLadder::GetUserDataDateTime(const LadderValues& data, const std::string& key) {
  return DateTime::ParseWire(GetUserDataString(data, key).value_or(""), DateTime::Kind::Local).value_or(DateTime());
}
std::optional<std::string> QVBaseLadder::GetUserDataString(const LadderValues& data, const std::string& key) {
  const auto found = data.find(key);
  return found == data.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace lumora
