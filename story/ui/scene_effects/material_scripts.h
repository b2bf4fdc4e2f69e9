#pragma once
#include <memory>
#include <string>

#include "engine/draw/renderers.h"

// Scripts that give a material its values while the game runs. Scenes set them up; no code calls them.
namespace lumora {

class Camera;
class Image;

// Base of those that drive one material. Before its first change the material may be copied, so that others who use it
// keep theirs.
class MaterialScript : public Component {
 public:
  void Describe(Fields& fields) override;

 protected:
  // Puts the copy onto the first of these that there is. False: there is none.
  bool CopyMaterial();
  static bool IsName(const std::string& name) { return !name.empty() && name != "none"; }

  std::shared_ptr<Material> mat;
  bool cloneMaterialToImage = true;
  Ref<Image> img;
  Ref<SpriteRenderer> sprRend;
  Ref<Renderer> rendr;
};

// Drives the shader "Flow": two pictures of the same drift, half a loop apart, fade into each other.
class FlowMapControlScript final : public MaterialScript {
 public:
  void DoPresets();
  void SetShaderColor(const std::string& name, const Color& color);
  void SetShaderTex(const std::string& name, std::shared_ptr<Texture> texture);

  void Describe(Fields& fields) override;
  void Start() override;
  void Update() override;

 private:
  void InjectTexture();

  bool doInjectTexture = false;  // takes over the texture of another sprite once it has one
  std::string shaderParamInjectTexture = "_BaseTex";
  Ref<SpriteRenderer> injectFromSprRend;
  std::shared_ptr<Texture> injectTex;
  float timeLoop = 5, timeScale = 1, speedMul = 1;  // seconds, and a factor on what the shader gets
  bool sendWaveTime = false;
  std::string shaderWaveTimeName = "_waveTime";
  float waveTimeMultiply = 1;
  float timer1 = 0, timer2 = 0, lerp1 = 0, waveTime = 0;
};

// Sends a colour and a number, once or in each frame.
class SetShaderProperty final : public MaterialScript {
 public:
  void DoPresets();

  void Describe(Fields& fields) override;
  void Start() override;
  void Update() override;

 private:
  void SetFloat(float value);
  void SetColor();

  std::string propertyColorName = "none", propertyFloatName = "none";
  Color propertyColor;
  float propertyFloatValue = 0;
  bool setValueOnStart = false, setColorOnStart = false;  // what the presets are
  bool updateOnce = false;                                // applies them in the next frame
  bool sendFloatEveryFrame = false, setColorContinuously = false;
  bool isFloatTime = false;  // the number counts seconds
  float timeMul = 1, speedMul = 1, timer = 0;
  // The number is the object's place, in the world or from the upper right corner of what the camera shows.
  bool sendWorldX = false, sendWorldY = false, sendOrthoCamRelativeX = false, sendOrthoCamRelativeY = false;
  Ref<Camera> cam;
};

// Gives whole trees of objects other shaders: to each renderer a copy of its materials.
class ShaderSwapper final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override;
  void Start() override;
  void Update() override;

 private:
  void Swap() const;
  const std::string* FindReplacement(const std::string& shader) const;

  bool featureEnabled = false, cloneMaterials = true, swapOnEnable = true;
  Ref<Object> tempEnable;  // shown while this is at work
  std::vector<Ref<Object>> searchRoots;
  std::vector<std::string> swapFromShaders,
      swapToShaders;              // parts of names, in any case, and what comes in their place
  Ref<Object> WatchObjectEnable;  // swaps whenever this appears
  bool watchEnabled = false, hasStarted = false;
};

// Keeps an effect on the whole screen below the main camera.
class GrabPassHelper final : public Component {
 public:
  void Describe(Fields& fields) override { fields("GrabPassRenderer", GrabPassRenderer); }
  void Start() override;
  void LateUpdate() override;

 private:
  Ref<Renderer> GrabPassRenderer;
};

}  // namespace lumora
