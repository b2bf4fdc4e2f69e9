#include "tools/pictures/palette.h"

#include <algorithm>
#include <cctype>
#include <stdexcept>

namespace lumora {

std::string FillColors(std::string_view text, const Json& palette) {
  std::string filled;
  filled.reserve(text.size());
  for (size_t i = 0; i < text.size();) {
    if (text[i] != '$') {
      filled += text[i++];
      continue;
    }
    size_t end = ++i;
    while (end < text.size() && std::isalnum(static_cast<unsigned char>(text[end]))) ++end;
    const std::string_view name = text.substr(i, end - i);
    const Json* color = palette.Find(name);
    if (!color)
      throw std::runtime_error("line " + std::to_string(std::ranges::count(text.substr(0, i), '\n') + 1) +
                               ": the palette has no colour \"" + std::string(name) + '"');
    filled += color->Text();
    i = end;
  }
  return filled;
}

}  // namespace lumora
