#pragma once
#include <memory>

#include "engine/objects/object.h"

namespace lumora {

class LevelTools;

// The picker: a button for each built-in level, the last one first.
class LevelSelectController final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;

 private:
  Ref<Object> buttonTemplate;        // with a Button, and a Text below it
  Ref<Object> contentRectTransform;  // what scrolls
  Ref<Object> layout;                // gets the buttons
  std::shared_ptr<LevelTools> tools;
};

}  // namespace lumora
