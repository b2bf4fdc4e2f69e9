/*
 * Scrolls a texture or a number of a material from `uStart` to `uEnd`, once or in a loop.
 * Enabled() settles which material `runTimeMat` is, a copy or `mat` itself. LateUpdate() then
 * takes up a request in `startSheen`, counts down the delays, and lets Show() write the value for
 * the time passed. While `runTimeMat` is null, as after Disabled(), LateUpdate() does nothing.
 */
#include "story/ui/decorations/sheen.h"

#include "engine/draw/drawing.h"
#include "engine/draw/mesh.h"
#include "engine/objects/world.h"
#include "engine/widgets/image.h"

namespace lumora {

void scrollMaterialSheen::Describe(Fields& fields) {
  fields("mat", mat);
  fields("useClonedMaterial", useClonedMaterial);
  fields("image", image);
  fields("sprite", sprite);
  fields("textureName", textureName);
  fields("scrollName", scrollName);
  fields("useScrollNameIfMasked", useScrollNameIfMasked);
  fields("uStart", uStart);
  fields("uEnd", uEnd);
  fields("xScrollTime", xScrollTime);
  fields("startScrollDelay", startScrollDelay);
  fields("loopScrollDelay", loopScrollDelay);
  fields("loop", loop);
  fields("startSheen", startSheen);
  fields("anim", anim);
  fields("sendWorldX", sendWorldX);
  fields("sendWorldY", sendWorldY);
  fields("sendOrthoCamRelativeX", sendOrthoCamRelativeX);
  fields("sendOrthoCamRelativeY", sendOrthoCamRelativeY);
  fields("propertyWorldXname", propertyWorldXname);
  fields("propertyWorldYname", propertyWorldYname);
  fields.Operation("ActivateSheenTrigger", &scrollMaterialSheen::ActivateSheenTrigger);
}

// `anim` and `currTime` are not reset, so a pass that disabling broke off goes on from where it
// was, unless `startSheen` is set and begins it anew.
void scrollMaterialSheen::Enabled() {
  oldSheen = false;
  loopDelay = loopScrollDelay;
  auto* const mesh = Owner().InChildren<MeshRenderer>();
  // Kept in `mat`, so that enabling again copies this material and not the copy the mesh wears by
  // then.
  if (!mat && mesh && !mesh->materials.empty()) mat = mesh->materials[0];
  runTimeMat = mat;
  if (!mat || !useClonedMaterial) return;
  if (!mesh && !image) image = Owner().InChildren<Image>();
  if (mesh ? mesh->materials.size() > 1 : !image && !sprite) return;

  runTimeMat = mat->Copy();
  runTimeMat->name += "_cloned";
  if (mesh) {
    mesh->SetMaterial(runTimeMat);
  } else if (image) {
    image->material = runTimeMat;
  } else {
    sprite->SetMaterial(runTimeMat);
  }
}

void scrollMaterialSheen::ActivateSheenTrigger() {
  resetSheen();
  anim = true;
}

void scrollMaterialSheen::resetSheen() {
  currTime = 0;
  loopDelay = loopScrollDelay;
  anim = oldSheen = false;
  if (runTimeMat) SetOffset(uStart);
}

void scrollMaterialSheen::LateUpdate() {
  if (!runTimeMat || (!anim && !startSheen)) return;
  // A request during a pass restarts it once, since `oldSheen` then remembers it. Without a pass
  // the request is used up here and `anim` carries on alone.
  if (startSheen && (!anim || !oldSheen)) {
    if (!anim) startSheen = false;
    ActivateSheenTrigger();
  }
  const auto seconds = static_cast<float>(GetWorld().clock.delta);
  // Counts down the field itself, so the wait is spent once and later passes of the loop skip it.
  if (startScrollDelay > 0) return void(startScrollDelay -= seconds);
  oldSheen = startSheen;
  // From -1 to 1 in 1 second, 0.25 seconds give -0.5. A time of 0 goes straight to `uEnd`.
  Show(Lerp(uStart, uEnd, xScrollTime > 0 ? Clamp01(currTime / xScrollTime) : 1));

  currTime += seconds;
  if (currTime <= xScrollTime) return;
  if (!loop) {
    startSheen = anim = false;
  } else if (loopDelay > 0) {
    loopDelay -= seconds;
  } else {
    resetSheen();
    startSheen = true;
  }
}

void scrollMaterialSheen::Show(float scroll) {
  useScrollNameIfMasked ? SetNumber(scrollName, scroll) : SetOffset(scroll);
  if (image) {
    // Without a copy Enabled() hands nothing over, so the image gets the material here.
    image->material = runTimeMat;
  } else if (sprite && !useScrollNameIfMasked) {
    sprite->SetMaterial(runTimeMat);
  }
  const Vec2 place = Owner().Position().XY(), middle = GetWorld().Use<Drawing>().ScreenSize() / 2;
  if (sendWorldX || sendOrthoCamRelativeX) SetNumber(propertyWorldXname, sendWorldX ? place.x : place.x - middle.x);
  if (sendWorldY || sendOrthoCamRelativeY) SetNumber(propertyWorldYname, sendWorldY ? place.y : place.y - middle.y);
}

void scrollMaterialSheen::SetOffset(float scroll) const {
  Properties& values = runTimeMat->properties;
  if (values.textures.Contains(textureName)) values.vectors[textureName + "Offset"] = {scroll};
}

void scrollMaterialSheen::SetNumber(const std::string& name, float value) const {
  if (float* const number = runTimeMat->properties.numbers.Find(name)) *number = value;
}

}  // namespace lumora
