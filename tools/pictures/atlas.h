#pragma once
#include <span>
#include <vector>

namespace lumora {

// Where a picture lies: on which page, and its lower left corner in pixels.
struct AtlasPlace {
  int page = 0, x = 0, y = 0;
};
struct AtlasSize {
  int width = 0, height = 0;
};

// Packs pictures onto as few pages as it can, with a clear gap around each. Every picture must fit a page by itself.
struct Atlas {
  std::vector<AtlasPlace> places;  // in the order of the pictures
  std::vector<AtlasSize> pages;    // no larger than needed

  static constexpr int LargestPage = 2048, Gap = 4;
  static Atlas Pack(std::span<const AtlasSize> pictures);
};

}  // namespace lumora
