#pragma once
#include <filesystem>
#include <functional>
#include <map>

#include "base/json.h"
#include "tools/art/painting/painter.h"

namespace lumora::art {

// What is to be made for one asset bundle.
struct Product {
  struct Picture {
    std::string name;
    std::string recipe;  // all that it depends on: the same recipe is never painted twice
    std::function<Painting()> paint;
    float pixelsPerUnit = MapPixelsPerUnit;
    std::string pages = "painted";  // as those of a DrawnSprite
  };
  std::vector<Picture> pictures;
  std::map<std::string, std::string> files;  // by their paths
};
using Products = std::map<std::string, Product>;  // by the bundle's name
// What is called "things/NAME" goes into the built-in resources, where scenes find it.
inline constexpr const char* ThingsFolder = "things/";

// Writes `out`/bundles/NAME for each product that differs from the last time, and removes all other bundles. Paintings
// are kept in `out`/.painted. Answers how many were new.
int WriteProducts(const Products& products, const std::filesystem::path& out);

}  // namespace lumora::art
