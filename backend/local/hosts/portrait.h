#pragma once
#include <string>
#include <string_view>

namespace lumora::backend::social {

// A round head before a plain colour, both chosen by the name, as a PNG file.
std::string DrawPortrait(std::string_view name, int width, int height);

}  // namespace lumora::backend::social
