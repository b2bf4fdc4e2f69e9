#include "tools/pictures/atlas.h"

#include <algorithm>
#include <numeric>

namespace lumora {

namespace {
// The outline of what is on a page already: for each stretch of its width, how high it is filled.
class Skyline {
 public:
  explicit Skyline(int width) : width(width), steps{{0, 0}} {}

  // The lowest place for a picture, of several the leftmost.
  AtlasPlace Find(int wide) const {
    AtlasPlace best{0, -1, 0};
    for (size_t i = 0; i < steps.size() && steps[i].x + wide <= width; ++i) {
      int y = 0;
      for (size_t j = i; j < steps.size() && steps[j].x < steps[i].x + wide; ++j) y = std::max(y, steps[j].y);
      if (best.x < 0 || y < best.y) best = {0, steps[i].x, y};
    }
    return best;
  }
  void Fill(int x, int wide, int height) {
    const auto after = std::ranges::find_if(steps, [&](const Step& step) { return step.x > x + wide; });
    const int next = std::prev(after)->y;  // how high it is where the picture ends
    const auto first = std::ranges::find_if(steps, [&](const Step& step) { return step.x >= x; });
    const bool ends = x + wide < width;
    auto at = steps.erase(first, after);
    at = steps.insert(at, {x, height});
    if (ends) steps.insert(at + 1, {x + wide, next});
  }

 private:
  struct Step {
    int x, y;
  };
  const int width;
  std::vector<Step> steps;
};

// The smaller versions of a page make one pixel of 4 x 4. Each picture begins with one of its own, so that it looks the
// same wherever it lies.
int WithGap(int length) { return (length + Atlas::Gap + 3) / 4 * 4; }
}  // namespace

Atlas Atlas::Pack(std::span<const AtlasSize> pictures) {
  Atlas atlas;
  atlas.places.resize(pictures.size());
  std::vector<size_t> order(pictures.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, std::greater(), [&](size_t i) { return pictures[i].height; });

  // A page about as wide as high, unless there is more than one page holds.
  long area = 0;
  int widest = 0;
  for (const AtlasSize& size : pictures) {
    area += static_cast<long>(WithGap(size.width)) * WithGap(size.height);
    widest = std::max(widest, WithGap(size.width));
  }
  int width = 64;
  while (width < LargestPage && (static_cast<long>(width) * width < area || width < widest)) width *= 2;

  std::vector<Skyline> skylines;
  for (const size_t i : order) {
    const int wide = std::min(WithGap(pictures[i].width), width), high = WithGap(pictures[i].height);
    int page = 0;
    AtlasPlace place;
    for (;; ++page) {
      if (page == static_cast<int>(skylines.size())) {
        skylines.emplace_back(width);
        atlas.pages.push_back({width, 0});
      }
      place = skylines[page].Find(wide);
      if (place.x >= 0 && place.y + high <= LargestPage + Gap) break;
    }
    skylines[page].Fill(place.x, wide, place.y + high);
    atlas.places[i] = {page, place.x, place.y};
    atlas.pages[page].height = std::max(atlas.pages[page].height, place.y + pictures[i].height);
  }
  for (AtlasSize& page : atlas.pages) page.height = (page.height + 3) / 4 * 4;
  return atlas;
}

}  // namespace lumora
