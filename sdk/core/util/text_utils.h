#pragma once
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/objects/describe.h"

// What the SDK does with texts beyond base/text.h.
namespace lumora {

namespace Tools {

struct StringUtils {
  static std::string CombineUrl(const std::vector<std::string>& parts);  // with one "/" between two, none at the ends

  // --- unused in this game
  static std::string AppendLines(const std::vector<std::string>& lines);
  static std::string GetValidJsonDataPath(std::string_view path);  // "root['a'][0]" becomes "root.a[0]"
  static std::string ColorToHex(Color color);                      // "#ff0000"
  static Color HexToColor(std::string_view text);                  // throws std::invalid_argument
};

}  // namespace Tools

// Unused in this game.
struct QueryExtensions {
  static std::string UrlEncode(std::string_view text);
  // The values of a name that comes more than once are joined by commas.
  static std::string ToQueryString(const std::vector<std::pair<std::string, std::string>>& pairs);
};

// Unused in this game.
struct EmailValidator {
  static bool Validate(std::string_view address);
};

// For enumerations with EnumNames. A text that names no member throws std::invalid_argument. Unused in this game.
struct EnumUtils {
  template <class E>
  static E Parse(std::string_view nameOrNumber, bool ignoreCase) {
    return static_cast<E>(Find(EnumNames<E>, nameOrNumber, ignoreCase));
  }
  // Descriptions stand in the order of the members; an empty one means that the name serves.
  template <class E>
  static std::string_view ToDescription(E value, std::span<const std::string_view> descriptions) {
    const auto at = static_cast<size_t>(value);
    return at < descriptions.size() && !descriptions[at].empty() ? descriptions[at] : EnumNames<E>[at];
  }
  template <class E>
  static E FromDescription(std::string_view text, std::span<const std::string_view> descriptions) {
    for (size_t at = 0; at < descriptions.size(); ++at)
      if (!text.empty() && descriptions[at] == text) return static_cast<E>(at);
    return Parse<E>(text, true);
  }

 private:
  static int Find(std::span<const std::string_view> names, std::string_view text, bool ignoreCase);
};

}  // namespace lumora
