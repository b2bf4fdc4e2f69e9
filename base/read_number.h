#pragma once
#include <charconv>
#include <limits>
#include <optional>
#include <string_view>

namespace lumora {

// The number that the whole text is, if it lies within the bounds. It has a point in every language.
template <class Number>
std::optional<Number> ReadNumber(std::string_view text, Number least = std::numeric_limits<Number>::lowest(),
                                 Number most = std::numeric_limits<Number>::max()) {
  Number number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  const bool isRight = error == std::errc() && end == text.data() + text.size() && number >= least && number <= most;
  return isRight ? std::optional(number) : std::nullopt;
}

// Puts what was read into its place. False, and nothing has changed, when there is nothing.
template <class Read, class Place>
bool Take(const std::optional<Read>& read, Place& place) {
  if (read) place = *read;
  return read.has_value();
}

}  // namespace lumora
