#include "ui/popups/fader_view.h"

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"

namespace lumora {

void FaderView::Describe(Fields& fields) {
  fields("image", image);
  fields("maxAlpha", maxAlpha);
  fields("fadeInDuration", fadeInDuration);
  fields("fadeOutDuration", fadeOutDuration);
}

void FaderView::Created() {
  if (!image) ZemblaLogger::LogError("Image is not set!");
}

bool FaderView::Cover() {
  const Canvas* const canvas = Canvas::Topmost(Owner());
  if (!canvas) return false;
  const Object& screen = canvas->Owner();
  const Rect rect = screen.GetRect();
  RectPlace place;
  place.anchorMin = place.anchorMax = place.pivot = {0, 0};
  place.size = {rect.width, rect.height};
  place.position = Owner().GetPlace().position;
  if (Owner().GetPlace() != place) Owner().SetPlace(place);
  const Vec3 corner = screen.WorldCorners().bottomLeft;
  if (!(Owner().Position() == corner)) Owner().SetPosition(corner);
  return true;
}

void FaderView::PlayIntro() {
  if (!Cover()) return ZemblaLogger::LogError("Fader view does not have a parent canvas");
  if (!image) return;
  image->takesTouches = true;
  if (std::exchange(isOpen, true)) {
    image->color.a = maxAlpha;
  } else {
    image->color.a = 0;
    fading = tween::Fade(*image, maxAlpha, fadeInDuration).Opening();
  }
}

void FaderView::Init(BasePopup& popup) { basePopup = popup; }

void FaderView::Dim(float share) {
  fading.Kill();
  if (image) image->color.a *= share;
}

void FaderView::Close(std::function<void()> onFinish) {
  fading.Kill();
  if (!image) return onFinish();
  image->takesTouches = false;  // the game goes on behind it
  // The next popup's shade may come meanwhile. Both begin together and this one goes evenly, so it stays dark.
  fading = tween::Fade(*image, 0, fadeOutDuration).With(Ease::Linear).Opening().OnComplete(std::move(onFinish));
}

void FaderView::Free() {
  fading.Kill();
  isOpen = false;
  basePopup = nullptr;
}

void FaderView::PointerClick(const Pointer&) {
  if (basePopup && basePopup->CloseOnBackgroundClick()) basePopup->Hide();
}

}  // namespace lumora
