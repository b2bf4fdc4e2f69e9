#include "puzzle/view/board/field_view.h"

#include "engine/objects/world.h"
#include "engine/time/tween.h"

namespace lumora {

void Match3FieldView::Describe(Fields& fields) {
  fields("field", Field);
  fields("effectsLayer", EffectsLayer);
  fields("overlayLayer", OverlayLayer);
}

void Match3FieldView::Clear() {
  if (Field) Field->ForEachChild([this](Object& child) { GetWorld().Destroy(child); });
}

void ZudaDerViewSettings::Describe(Fields& fields) {
  fields("finalScale", FinalScale);
  fields("duration", Duration);
  fields("easeCurve", EaseCurve);
}

void FieldScaler::ScaleField() {
  if (viewSettings) ScaleTo(viewSettings->FinalScale);
}
void FieldScaler::ResetScale() { ScaleTo(1); }

void FieldScaler::ScaleTo(float scale) {
  const ZudaDerViewSettings& settings = viewSettings ? *viewSettings : ZudaDerViewSettings();
  const Tween growing = tween::Scale(Owner(), scale, settings.Duration);
  if (!settings.EaseCurve.keys.empty()) growing.With(settings.EaseCurve);
}

}  // namespace lumora
