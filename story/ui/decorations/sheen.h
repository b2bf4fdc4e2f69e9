#pragma once
#include <memory>
#include <string>

#include "engine/objects/object.h"

namespace lumora {

class Image;
class Material;
class SpriteRenderer;

// Moves a sheen across a material with the shader "Sheen". It waits for `startSheen` or its trigger. What the material
// does not have, a texture or a number, is not written.
class scrollMaterialSheen final : public Component {
 public:
  // --- what it animates: the first mesh at or below its object, else the image, else the sprite
  std::shared_ptr<Material> mat;  // none: that mesh's
  bool useClonedMaterial = true;  // a mesh with several materials gets no copy
  Ref<Image> image;               // none: the first at or below its object
  Ref<SpriteRenderer> sprite;
  std::string textureName = "_AddTex";  // its offset is the vector of this name with "Offset" after it
  std::string scrollName = "_ScrollX";
  bool useScrollNameIfMasked = false;  // writes that number instead of the offset

  // --- a pass, in seconds of the game
  float uStart = -1, uEnd = 1, xScrollTime = 1, startScrollDelay = 0, loopScrollDelay = 0;
  bool loop = true, startSheen = false;
  void ActivateSheenTrigger();  // begins one now

  // --- tells the material where its object is: in the world, or else from the middle of the screen
  bool sendWorldX = false, sendWorldY = false, sendOrthoCamRelativeX = false, sendOrthoCamRelativeY = false;
  std::string propertyWorldXname = "_ImageWorldX", propertyWorldYname = "_ImageWorldY";

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override { runTimeMat = nullptr; }
  void LateUpdate() override;

 private:
  void resetSheen();
  void Show(float scroll);
  void SetOffset(float scroll) const;
  void SetNumber(const std::string& name, float value) const;

  std::shared_ptr<Material> runTimeMat;
  float currTime = 0, loopDelay = 0;
  bool anim = false, oldSheen = false;  // a pass runs; it has seen `startSheen`
};

}  // namespace lumora
