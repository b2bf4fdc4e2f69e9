#pragma once
#include "engine/objects/object.h"
#include "engine/widgets/text.h"
#include "framework/contracts/levels.h"

namespace lumora {

// The place of one level on the road.
class MapStop final : public Component {
 public:
  void Show(int level, LevelStatus status);

  void Describe(Fields& fields) override;

 private:
  Ref<Text> number;
  Ref<Object> passed, active, locked;  // one of them shows
};

}  // namespace lumora
