#include "engine/widgets/kinds.h"

#include <unordered_map>

#include "engine/widgets/canvas.h"
#include "engine/widgets/layout.h"

namespace lumora {

unsigned KindsOf(const Component& component) {
  static std::unordered_map<const ClassInfo*, unsigned> known;
  const auto [found, isNew] = known.try_emplace(&component.Class(), 0);
  if (isNew) {
    const auto is = [&]<class T>(const T*, unsigned kind) {
      if (dynamic_cast<const T*>(&component)) found->second |= kind;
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
  return found->second;
}

}  // namespace lumora
