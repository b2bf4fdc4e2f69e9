#pragma once
#include <filesystem>
#include <string_view>

namespace lumora {

// Draws an SVG text into a PNG file, in one step, with `scale` pixels for each unit. Throws std::runtime_error.
void Rasterize(std::string_view drawing, float scale, const std::filesystem::path& png);
}  // namespace lumora
