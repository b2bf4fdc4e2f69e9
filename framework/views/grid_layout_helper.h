#pragma once
#include <cstddef>

#include "engine/objects/object.h"
#include "engine/widgets/layout.h"

namespace lumora {

// Lays a container and what is around it out at once when the number of its children changes, for those who measure
// them before the frame is drawn. Unused in this game.
class GridLayoutHelper final : public Component {
 public:
  Ref<Object> container;
  Ref<LayoutGroup> lg;              // of the container; only kept
  Ref<Object> parentContentFitter;  // the container's parent, unless the template names another
  bool refreshAfterEnable = false;
  bool updateNow = false;  // once, in the next frame
  bool autoUpdate = true;

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Update() override;

 private:
  void ReBuild(bool addedChild);

  size_t numChildren = 0;
};

}  // namespace lumora
