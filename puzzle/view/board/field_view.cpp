#include "puzzle/view/board/field_view.h"

#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "engine/time/tween.h"
#include "framework/views/ui_utils.h"

namespace lumora {

void Match3FieldView::Describe(Fields& fields) {
  fields("field", Field);
  fields("effectsLayer", EffectsLayer);
  fields("overlayLayer", OverlayLayer);
}

void Match3FieldView::Clear() {
  for (const Ref<Object>& layer : {Field, EffectsLayer}) {
    if (!layer) continue;
    GetWorld().Use<Tweens>().Kill(*layer);
    layer->ForEachChild([this](Object& child) { GetWorld().DestroyNow(child); });
  }
}

void ZudaDerViewSettings::Describe(Fields& fields) {
  fields("finalScale", FinalScale);
  fields("duration", Duration);
  fields("easeCurve", EaseCurve);
}

void FieldScaler::ScaleField() {
  if (viewSettings) Change(viewSettings->FinalScale, 0);
}

void FieldScaler::MoveInto(Object& frame) {
  this->frame = frame;
  if (viewSettings) Change(viewSettings->FinalScale, 1);
}

void FieldScaler::ResetScale() { Change(1, 0); }

void FieldScaler::Change(float scale, float way) {
  const ZudaDerViewSettings& settings = viewSettings ? *viewSettings : ZudaDerViewSettings();
  for (const Tween& change : {tween::Scale(Owner(), scale, settings.Duration),
                              tween::Field(*this, &FieldScaler::way, way, settings.Duration)})
    if (!settings.EaseCurve.keys.empty()) change.With(settings.EaseCurve);
}

void FieldScaler::LateUpdate() {
  const Camera* const camera = frame ? Camera::Main(GetWorld()) : nullptr;
  if (camera) middle = Owner().Parent()->ToLocal(camera->ScreenToWorld(UIUtils::RectOnScreen(*frame).Center())).XY();
  const Vec3 place(middle * way, Owner().LocalPosition().z);
  if (Owner().LocalPosition() != place) Owner().SetLocalPosition(place);
}

}  // namespace lumora
