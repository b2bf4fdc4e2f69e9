/*
 * Tests the first component of each class against the widget types and answers for later ones of
 * that class from a table.
 */
#include "engine/widgets/kinds.h"

#include <optional>
#include <vector>

#include "engine/widgets/canvas.h"
#include "engine/widgets/layout.h"

namespace lumora {

unsigned KindsOf(const Component& component) {
  static std::vector<std::optional<unsigned>> known;  // by the class's number
  const size_t number = component.Class().number;
  if (number >= known.size()) known.resize(number + 1);
  // Taken only after the resize, which may move the elements.
  std::optional<unsigned>& kinds = known[number];
  // Empty means not yet tested. A class without any of the kinds is remembered as 0.
  if (!kinds) {
    kinds = 0;
    // The null pointers only carry the type T to the lambda.
    const auto is = [&]<class T>(const T*, unsigned kind) {
      if (dynamic_cast<const T*>(&component)) *kinds |= kind;
    };
    is(static_cast<Graphic*>(nullptr), IsGraphic);
    is(static_cast<Canvas*>(nullptr), IsCanvas);
    is(static_cast<CanvasGroup*>(nullptr), IsCanvasGroup);
    is(static_cast<ClipArea*>(nullptr), IsClipArea);
    is(static_cast<LayoutGroup*>(nullptr), IsLayoutGroup);
    is(static_cast<SizeFitter*>(nullptr), IsSizeFitter);
    is(static_cast<AspectFitter*>(nullptr), IsAspectFitter);
    is(static_cast<LayoutItem*>(nullptr), IsLayoutItem);
    is(static_cast<ILayoutSize*>(nullptr), HasLayoutSize);
  }
  return *kinds;
}

}  // namespace lumora
