#pragma once
#include <filesystem>
#include <functional>
#include <span>

#include "engine/draw/texture.h"

// What the tools that draw have in common. Whatever cannot be written throws std::runtime_error.
namespace lumora {

struct DrawnSprite {
  std::filesystem::path name;
  std::shared_ptr<Texture> texture;
  float pixelsPerUnit = 100;
  std::vector<float> pivot, border;  // two shares and four widths in pixels, or none
  std::string pages;                 // it shares them with all that name the same; without, it has a PNG of its own
  bool repeats = false;
};

// Writes a document for each sprite into the folder. Large pictures get a PNG of their own whatever they say.
// `prefix` is the folder's own path in its bundle.
void WriteSprites(const std::filesystem::path& folder, std::span<const DrawnSprite> sprites,
                  const std::string& prefix = "");
void WriteMade(const std::filesystem::path& file, std::string_view content);

// Sixteen digits that tell texts apart, to name what was made of them.
std::string MarkOf(std::string_view text);
// Calls `work` with each number below the count, on half of the processors. Throws what it throws.
void SideBySide(size_t count, const std::function<void(size_t)>& work);

}  // namespace lumora
