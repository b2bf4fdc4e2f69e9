/*
 * Late updates tell working renderers to leave painting to others; Draw then paints them here,
 * with the shade set only meanwhile.
 */
#include "engine/widgets/body_view.h"

#include <algorithm>

#include "engine/draw/renderers.h"

namespace lumora {

void BodyView::LateUpdate() {
  for (Renderer* const renderer : Owner().All<Renderer>())
    if (renderer->IsWorking()) renderer->LeaveToOthers();
}

void BodyView::Draw(DrawList& list, const Color& shade, float) {
  std::vector<Renderer*> renderers = Owner().All<Renderer>();
  std::erase_if(renderers, [](const Renderer* renderer) { return !renderer->IsWorking(); });
  // Stable, so renderers of equal order keep the order found.
  std::ranges::stable_sort(renderers, {}, &Renderer::sortingOrder);
  list.bodyShade = shade;
  for (Renderer* const renderer : renderers) renderer->Draw(list);
  list.bodyShade = {};
}

}  // namespace lumora
