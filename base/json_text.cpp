#include "base/json_text.h"

#include <algorithm>
#include <charconv>

#include "base/text.h"

namespace lumora {
namespace {

// A number without its sign, as 0.DIGITS times ten to the power of `point`.
struct Decimal {
  explicit Decimal(std::string_view number) {
    const size_t exponentAt = std::min(number.find_first_of("eE"), number.size());
    bool isFraction = false;
    for (const char c : number.substr(0, exponentAt)) {
      isFraction |= c == '.';
      if (c < '0') continue;  // sign and point
      if (c != '0' || !digits.empty()) {
        digits += c;
        point += !isFraction;
      } else {
        point -= isFraction;
      }
    }
    digits.erase(digits.find_last_not_of('0') + 1);

    constexpr int64_t LongerThanAnyText = int64_t{1} << 48;
    int64_t exponent = 0;
    for (const char c : number.substr(exponentAt)) {
      if (c >= '0' && c <= '9') exponent = std::min(exponent * 10 + (c - '0'), LongerThanAnyText);
    }
    point += number.find('-', exponentAt) == number.npos ? exponent : -exponent;
  }

  int Digit(int64_t place) const { return place >= 0 && place < std::ssize(digits) ? digits[place] - '0' : 0; }

  std::string digits;  // no zeros at either end; none at all for zero
  int64_t point = 0;
};

template <class T>
bool ReadReal(std::string_view number, T& value) {
  if (std::from_chars(number.data(), number.data() + number.size(), value).ec == std::errc()) return true;
  value = number.starts_with('-') ? -T() : T();
  return Decimal(number).point <= 0;
}

// How many bytes of a sequence that is no letter could have been the beginning of one; at least 1.
size_t BrokenLength(std::string_view text) {
  size_t length = 1;
  for (; length < std::min<size_t>(text.size(), 3); ++length) {
    const std::string completed = std::string(text.substr(0, length + 1)) + "\x80\x80";
    size_t end = 0;
    NextLetter(completed, end);
    if (end <= length) break;
  }
  return length;
}

}  // namespace

NearestInteger::NearestInteger(std::string_view number) : isNegative(number.starts_with('-')) {
  const Decimal decimal(number);
  if (decimal.digits.empty()) return;
  for (int64_t place = 0; place < decimal.point && !isHuge; ++place)
    isHuge = __builtin_mul_overflow(size, 10, &size) || __builtin_add_overflow(size, decimal.Digit(place), &size);

  const int64_t fractionLength = std::ssize(decimal.digits) - decimal.point;
  isRounded = fractionLength > 0;
  const int tenths = decimal.Digit(decimal.point);
  if (tenths > 5 || (tenths == 5 && (fractionLength > 1 || size % 2 == 1))) isHuge |= ++size == 0;
}

bool ReadJsonNumber(std::string_view number, float& value) { return ReadReal(number, value); }
bool ReadJsonNumber(std::string_view number, double& value) { return ReadReal(number, value); }

// IsUtf8 stands in json.cpp, the one file that includes the JSON library.

std::string MendUtf8(std::string_view text) {
  std::string mended;
  mended.reserve(text.size());
  for (size_t at = 0; at < text.size();) {
    const size_t start = at;
    const char32_t letter = NextLetter(text, at);
    if (letter == 0xfffd && at == start + 1) at = start + BrokenLength(text.substr(start));
    AppendLetter(mended, letter);
  }
  return mended;
}

}  // namespace lumora
