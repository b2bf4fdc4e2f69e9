#pragma once
#include "engine/assets/asset.h"
#include "engine/geometry/curve.h"
#include "engine/objects/object.h"

namespace lumora {

// The layers of the board in its scene.
class Match3FieldView final : public Component {
 public:
  Ref<Object> Field;         // holds all cells, centred on it
  Ref<Object> EffectsLayer;  // above the pieces
  Ref<Object> OverlayLayer;  // an image that darkens the board

  // The board ends, and with it all that stands on it or flies above it: nothing may call it any more.
  void Clear();
  void Describe(Fields& fields) override;
};

class ZudaDerViewSettings final : public Asset {
 public:
  float FinalScale = 0.8f;  // of the field while more moves are offered
  float Duration = 0.3f;    // seconds
  Curve EaseCurve;          // without keys: smoothly
  void Describe(Fields& fields) override;
};

// Makes room for the offer of more moves.
class FieldScaler final : public Component {
 public:
  void ScaleField();
  void MoveInto(Object& frame);  // also to the middle of this widget, and along with it when the screen turns
  void ResetScale();             // back to its size and its place
  void Describe(Fields& fields) override { fields("viewSettings", viewSettings); }
  void LateUpdate() override;

 private:
  void Change(float scale, float way);

  std::shared_ptr<ZudaDerViewSettings> viewSettings;
  Ref<Object> frame;
  Vec2 middle;    // of the frame; known even when that has gone
  float way = 0;  // there from its place, up to 1
};

}  // namespace lumora
