/*
 * Feeds colours, numbers, textures and shader names into materials while a scene runs.
 * FlowMapControlScript and SetShaderProperty go through CopyMaterial before they write a property,
 * so with cloning on the first write already lands on a private copy that an image or renderer
 * shows. ShaderSwapper takes no part in this: it walks object trees and rewrites shader names on
 * materials it gets from OwnMaterial. GrabPassHelper changes no material; it takes x and y from
 * the main camera and keeps its own z.
 */
#include "story/ui/scene_effects/material_scripts.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "engine/widgets/image.h"

namespace lumora {

// --- one material

void MaterialScript::Describe(Fields& fields) {
  fields("mat", mat);
  fields("cloneMaterialToImage", cloneMaterialToImage);
  fields("img", img);
  fields("sprRend", sprRend);
}

// The flag is cleared by the very call that reads it, so the copy is made once and a missing
// target is reported once; later calls return true at once. While mat is null the flag stays set,
// because || stops before the exchange, and a material that arrives later can still be copied.
bool MaterialScript::CopyMaterial() {
  if (!mat || !std::exchange(cloneMaterialToImage, false)) return true;
  Renderer* const renderer = sprRend ? sprRend.Get() : rendr.Get();
  if (!img && !renderer) return false;
  mat = mat->Copy();
  if (img) {
    img->material = mat;
  } else {
    renderer->SetMaterial(mat);
  }
  return true;
}

// --- flowing

void FlowMapControlScript::Describe(Fields& fields) {
  MaterialScript::Describe(fields);
  fields("doInjectTexture", doInjectTexture);
  fields("shaderParamInjectTexture", shaderParamInjectTexture);
  fields("injectFromSprRend", injectFromSprRend);
  fields("timeLoop", timeLoop);
  fields("timeScale", timeScale);
  fields("speedMul", speedMul);
  fields("sendWaveTime", sendWaveTime);
  fields("shaderWaveTimeName", shaderWaveTimeName);
  fields("waveTimeMultiply", waveTimeMultiply);
  fields.Operation("DoPresets", &FlowMapControlScript::DoPresets);
}

void FlowMapControlScript::Start() {
  if (!mat) return ZemblaLogger::LogError("ERROR ! flowMapScript() material is null");
  timer1 = lerp1 = 0;
  timer2 = timeLoop / 2;
  if (!doInjectTexture || !injectFromSprRend) DoPresets();
}

void FlowMapControlScript::InjectTexture() {
  // injectTex doubles as the done mark: as long as the sprite or its texture is missing, each
  // Update tries again, and after the first success the source is not looked at any more.
  if (!doInjectTexture || injectTex || !injectFromSprRend || !injectFromSprRend->sprite) return;
  injectTex = injectFromSprRend->sprite->texture;
  if (injectTex) SetShaderTex(shaderParamInjectTexture, injectTex);
}

void FlowMapControlScript::Update() {
  if (!mat || timeLoop <= 0) return;
  InjectTexture();
  const auto seconds = static_cast<float>(GetWorld().clock.delta);
  for (float* const timer : {&timer1, &timer2}) {
    *timer += seconds * speedMul;
    if (*timer >= timeLoop) *timer -= timeLoop;
  }
  // lerp1 climbs from 0 to 1 in the first half of the loop and falls back in the second. With
  // timeLoop 4, timer1 = 3 gives there = 1.5 and lerp1 = 0.5. The shader gets 1 - lerp1, which is
  // 1 when timer1 wraps and 0 when timer2 does, half a loop later.
  const float there = 2 * Clamp01(timer1 / timeLoop);
  lerp1 = there < 1 ? there : 2 - there;
  // Has to come before the writes below, which would otherwise reach the shared material.
  DoPresets();
  if (sendWaveTime) {
    waveTime += seconds * waveTimeMultiply;
    if (IsName(shaderWaveTimeName)) mat->properties.numbers[shaderWaveTimeName] = waveTime;
  }
  mat->properties.vectors["_parameters"] = {timer1 * timeScale, timer2 * timeScale, 1 - lerp1, 0};
}

void FlowMapControlScript::DoPresets() {
  if (!CopyMaterial()) ZemblaLogger::LogError("setShaderProperty() img is null");
}
void FlowMapControlScript::SetShaderColor(const std::string& name, const Color& color) {
  if (!mat || !IsName(name)) return;
  DoPresets();
  mat->properties.colors[name] = color;
}
void FlowMapControlScript::SetShaderTex(const std::string& name, std::shared_ptr<Texture> texture) {
  if (!mat || !IsName(name)) return;
  DoPresets();
  mat->properties.textures[name] = std::move(texture);
}

// --- any property

void SetShaderProperty::Describe(Fields& fields) {
  MaterialScript::Describe(fields);
  fields("rendr", rendr);
  fields("propertyColorName", propertyColorName);
  fields("propertyColor", propertyColor);
  fields("propertyFloatName", propertyFloatName);
  fields("propertyFloatValue", propertyFloatValue);
  fields("setValueOnStart", setValueOnStart);
  fields("setColorOnStart", setColorOnStart);
  fields("updateOnce", updateOnce);
  fields("sendFloatEveryFrame", sendFloatEveryFrame);
  fields("isFloatTime", isFloatTime);
  fields("timeMul", timeMul);
  fields("setColorContinuously", setColorContinuously);
  fields("sendWorldX", sendWorldX);
  fields("sendWorldY", sendWorldY);
  fields("sendOrthoCamRelativeX", sendOrthoCamRelativeX);
  fields("sendOrthoCamRelativeY", sendOrthoCamRelativeY);
  fields("cam", cam);
  fields("speedMul", speedMul);
  fields.Operation("DoPresets", &SetShaderProperty::DoPresets);
}

void SetShaderProperty::Start() {
  if (!cam) cam = Camera::Main(GetWorld());
  if (!mat) return ZemblaLogger::LogError("setShaderProperty() material is null !  object =" + Owner().name);
  CopyMaterial();
}

// The number always goes to the one property propertyFloatName, so the last step that applies
// wins: X, then Y, then the presets, then sendFloatEveryFrame. On each axis the world place goes
// before the one relative to the camera.
void SetShaderProperty::Update() {
  if (isFloatTime) {
    timer += static_cast<float>(GetWorld().clock.delta) * timeMul * speedMul;
    propertyFloatValue = timer;
  }
  const Vec3 place = Owner().Position(), corner = cam ? cam->ViewportToWorld({1, 1}) : Vec3();
  if (sendWorldX) {
    SetFloat(place.x);
  } else if (sendOrthoCamRelativeX) {
    SetFloat(place.x - corner.x);
  }
  if (sendWorldY) {
    SetFloat(place.y);
  } else if (sendOrthoCamRelativeY) {
    SetFloat(place.y - corner.y);
  }
  if (std::exchange(updateOnce, false)) DoPresets();
  if (sendFloatEveryFrame) SetFloat(propertyFloatValue);
  if (setColorContinuously) SetColor();
}

// Start only makes the copy. The presets are applied when updateOnce is set, or when this is
// called as an operation or from code.
void SetShaderProperty::DoPresets() {
  CopyMaterial();
  if (setValueOnStart) SetFloat(propertyFloatValue);
  if (setColorOnStart) SetColor();
}

// Both leave a material alone that does not have the property.
void SetShaderProperty::SetFloat(float value) {
  if (!mat || !IsName(propertyFloatName) || !mat->properties.Has(propertyFloatName)) return;
  CopyMaterial();
  mat->properties.numbers[propertyFloatName] = value;
}
void SetShaderProperty::SetColor() {
  if (!mat || !IsName(propertyColorName) || !mat->properties.Has(propertyColorName)) return;
  CopyMaterial();
  mat->properties.colors[propertyColorName] = propertyColor;
}

// --- whole trees

void ShaderSwapper::Describe(Fields& fields) {
  fields("featureEnabled", featureEnabled);
  fields("tempEnable", tempEnable);
  fields("searchRoots", searchRoots);
  fields("cloneMaterials", cloneMaterials);
  fields("swapFromShaders", swapFromShaders);
  fields("swapToShaders", swapToShaders);
  fields("swapOnEnable", swapOnEnable);
  fields("WatchObjectEnable", WatchObjectEnable);
}

void ShaderSwapper::Start() {
  hasStarted = true;
  if (!featureEnabled) {
    Owner().SetActive(false);
    return SetEnabled(false);
  }
  if (tempEnable) tempEnable->SetActive(true);
  if (swapOnEnable) Swap();
}

void ShaderSwapper::Enabled() {
  // Start does the first swap itself, so an Enabled that comes before it must do nothing.
  if (!hasStarted || !featureEnabled) return;
  if (tempEnable) tempEnable->SetActive(true);
  if (swapOnEnable) Swap();
}
void ShaderSwapper::Disabled() {
  if (tempEnable) tempEnable->SetActive(false);
}

void ShaderSwapper::Update() {
  if (!featureEnabled || !WatchObjectEnable) return;
  const bool isActive = WatchObjectEnable->IsActive();
  // Swaps only on the step from inactive to active. watchEnabled begins as false, so an object
  // that is already active at the first Update counts as having appeared.
  if (!std::exchange(watchEnabled, isActive) && isActive) Swap();
}

// Compares in lower case and takes the first pair whose fragment occurs: "Old Sprite" passes over
// "stone" and matches "sPRITE". Entries beyond the end of the shorter list are ignored. The result
// points into swapToShaders, so it holds only while that list is unchanged.
const std::string* ShaderSwapper::FindReplacement(const std::string& shader) const {
  for (size_t i = 0; i < std::min(swapFromShaders.size(), swapToShaders.size()); ++i)
    if (ToLower(shader).find(ToLower(swapFromShaders[i])) != std::string::npos) return &swapToShaders[i];
  return nullptr;
}

void ShaderSwapper::Swap() const {
  if (!featureEnabled || !cloneMaterials) return;
  for (const Ref<Object>& root : searchRoots) {
    if (!root) continue;
    for (Renderer* const renderer : root->All<Renderer>()) {
      for (size_t i = 0; i < std::max<size_t>(renderer->materials.size(), 1); ++i) {
        Material& material = renderer->OwnMaterial(i);
        // The whole shader name is replaced, not just the fragment that matched.
        if (const std::string* const shader = FindReplacement(material.shader)) material.shader = *shader;
      }
    }
  }
}

// --- the whole screen

void GrabPassHelper::Start() {
  if (GrabPassRenderer) return;
  log::Error(
      "GrabPassHelper has null GrabPassRenderer, assign it please, it should use GrabPassTex material "
      "(mobile/Particles/GrabPass shader)");
  Owner().SetActive(false);
}

void GrabPassHelper::LateUpdate() {
  if (const Camera* const camera = Camera::Main(GetWorld())) {
    const Vec3 eye = camera->Owner().Position();
    Owner().SetPosition({eye.x, eye.y, Owner().Position().z});
  }
}

}  // namespace lumora
