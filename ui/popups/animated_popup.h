#pragma once
#include "framework/contracts/popups.h"

namespace lumora {

// A popup whose window springs up when it opens and shrinks away when it closes. It can be used as soon as it appears;
// once it closes, nothing on it can be pressed any more.
class AnimatedPopup : public BasePopup {
 public:
  Ref<Object> window;
  float openSeconds = 0.3f, closeSeconds = 0.14f;

  void Describe(Fields& fields) override;
  void Open() override;
  void Close() override;

 private:
  bool isClosing = false;
};

}  // namespace lumora
