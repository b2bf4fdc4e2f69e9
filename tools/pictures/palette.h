#pragma once
#include <string>
#include <string_view>

#include "base/json.h"

namespace lumora {

// Puts the colours of content/palette.json in place of their names in any text file: "$honey" becomes "#f6b44b". Throws
// std::runtime_error with the line of a name that the palette lacks.
std::string FillColors(std::string_view text, const Json& palette);

}  // namespace lumora
