#pragma once
#include <functional>

#include "engine/time/tween.h"
#include "engine/widgets/image.h"
#include "engine/widgets/pointer.h"
#include "framework/contracts/popups.h"

namespace lumora {

// Dims the whole screen behind a popup, and hides the popup when it is tapped.
class FaderView final : public Component, public IPointerClick {
 public:
  Ref<Image> image;
  float maxAlpha = 0.7f;
  float fadeInDuration = 0.2f, fadeOutDuration = 0.2f;  // seconds

  void Describe(Fields& fields) override;
  void Created() override;
  void LateUpdate() override { Cover(); }

  void PlayIntro();
  void Init(BasePopup& popup);
  void Dim(float share);                       // only this much of it stays to be seen
  void Close(std::function<void()> onFinish);  // called when nothing of it is left to see
  void Free();                                 // as if new
  void PointerClick(const Pointer&) override;

 private:
  bool Cover();  // false: it lies on no canvas

  Ref<BasePopup> basePopup;
  bool isOpen = false;
  Tween fading;
};

}  // namespace lumora
