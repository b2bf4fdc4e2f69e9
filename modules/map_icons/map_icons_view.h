#pragma once
#include "engine/objects/object.h"

namespace lumora {

// Two rails for icons, at the sides of the map.
class MapIconsView final : public Component {
 public:
  Ref<Object> LeftSide, RightSide;  // as high as their icons

  void Describe(Fields& fields) override;
};

}  // namespace lumora
