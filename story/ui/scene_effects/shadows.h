#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/draw/renderers.h"

// Shadows of clouds, from one map that is laid over the ground: a square as wide as the manager's object is scaled,
// again and again in all directions. Half its alpha leaves things as they are; less darkens them, more lights them up.
namespace lumora {

// Tells all shaders where the map lies and how it moves.
class ShadowManager final : public Component {
 public:
  static ShadowManager* Instance(World& world);  // the one that started last; null when there is none

  // How the map colours what stands at this point: with its strength as the alpha.
  Color GetShadowMapColor(Vec3 position, bool useShadow, bool useTint, bool desaturate);

  void Describe(Fields& fields) override;
  void Start() override;
  void Update() override;
  void Disabled() override;

 private:
  std::shared_ptr<Texture> shadowMapTexture;
  std::string ShadowShaderTexProperty = "_ShadowTex";
  // How much of the map's contrast shows, from 0 to 1.
  float ShadowStrengthNPC = 0.35f, ShadowStrengthBackground = 0.35f, ShadowStrengthObjects = 0.35f;
  float NPCandObjectTintSaturation = 1;
  bool scrollingEnabled = false;
  float scrollXspeed = 0.1f, scrollYspeed = 0.15f;  // maps a second
  bool UVanimationEnabled = false;                  // for pictures that wobble
  float _wobbleFreq = 50, _wobbleUVmaxX = 0.1f, _wobbleUVmaxY = 0.1f, _UVtimeScaler = 3.5f;

  float out_ShadowScrollX = 0, out_ShadowScrollY = 0;
};

// Tints what stands below its object, or its materials, as the shadows pass over it.
class ShadowObject final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Start() override;
  void Update() override;

 private:
  void SetUp();
  void TakeRenderers();
  void CollectMaterials();

  Ref<Object> ParentRootTransform;  // none: the person above it, or else its own object
  bool manual_setup = false;        // then it tints these
  std::vector<std::shared_ptr<Material>> tintMaterials;
  bool cloneMaterialsIfAuto = true;
  std::string ignoreMatName = "FakeShadowMaterial";
  bool featureEnabled = true, useShadow = true, useTint = false;
  float damping = 0.25f;  // the share of the way to its new colour that it goes in a frame

  bool setupOk = false, gotRenderers = false, materialsReady = false;
  std::vector<Ref<Renderer>> renderers;
  std::vector<std::shared_ptr<Material>> materials;
};

}  // namespace lumora
