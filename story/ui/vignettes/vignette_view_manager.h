#pragma once
#include <map>
#include <memory>
#include <string>

#include "engine/objects/object.h"
#include "framework/contracts/story.h"

namespace lumora {

class Container;

// Keeps one copy of each vignette that shows, by the name of its template. The top of a template may have an IShowable
// and an IHideable that start its animations. The states of its first animator tell when they end (vignette_views.h);
// without such a state those two do, and the copy then stays after it was hidden.
class VignetteViewManager : public IVignetteViewManager {
 public:
  static constexpr const char* CanvasId = "VignetteCanvas";

  void Inject(Injector& needs);

  void Show(const Template& vignette, Callback onShown, std::shared_ptr<VignetteViewData> data) override;
  void Hide(const Template& vignette, Callback onHidden) override;
  bool IsOpened(const Template& vignette) override;

  static bool CallsBack(const Template& vignette);  // both after Show and after Hide

 private:
  std::shared_ptr<Container> container;
  Ref<Object> canvas;
  std::map<std::string, Ref<Object>> vignettes;
};

}  // namespace lumora
