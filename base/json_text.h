// The numbers and letters of a JSON text, for all that read or write one.
#pragma once
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

namespace lumora {

// Length of the number at the start of the text, 0 when there is none.
inline size_t JsonNumberLength(std::string_view text) {
  const char *at = text.data(), *const end = at + text.size();
  const auto take = [&](char one, char other) { return at != end && (*at == one || *at == other) && ++at; };
  const auto digits = [&] {
    const char* const start = at;
    while (at != end && *at >= '0' && *at <= '9') ++at;
    return at != start;
  };
  take('-', '-');
  if (!take('0', '0') && !digits()) return 0;
  if (take('.', '.') && !digits()) return 0;
  if (take('e', 'E') && (take('+', '-'), !digits())) return 0;
  return at - text.data();
}

// The integer nearest to a decimal number, the even one of two; exact however the number is written.
class NearestInteger {
 public:
  explicit NearestInteger(std::string_view number);  // as in JSON; zeros may lead

  bool IsRounded() const { return isRounded; }
  // Nothing when it is outside the range of T.
  template <class T>
  std::optional<T> As() const {
    constexpr uint64_t most = std::numeric_limits<T>::max(), mostBelowZero = std::is_signed_v<T> ? most + 1 : 0;
    if (isHuge || size > (isNegative ? mostBelowZero : most)) return std::nullopt;
    return static_cast<T>(isNegative ? 0 - size : size);
  }

 private:
  uint64_t size = 0;
  bool isNegative = false, isHuge = false, isRounded = false;
};

// Read a JSON number; false when it is too large for the type. One that is too small is zero.
bool ReadJsonNumber(std::string_view number, float& value);
bool ReadJsonNumber(std::string_view number, double& value);

bool IsUtf8(std::string_view text);
// With U+FFFD for each letter that is cut short, and for each byte that belongs to no letter.
std::string MendUtf8(std::string_view text);

}  // namespace lumora
