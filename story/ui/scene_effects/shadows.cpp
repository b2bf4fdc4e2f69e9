/*
 * Darkens and tints things according to a shadow map laid over the world. In Start a ShadowManager
 * enters itself into a slot kept with the world, and its Update publishes the map and its numbers
 * as global shader properties. A ShadowObject finds the manager through that slot, asks
 * GetShadowMapColor for the colour at its own place and blends it into its materials. Without a
 * manager the objects tint nothing and look again in the next Update.
 */
#include "story/ui/scene_effects/shadows.h"

#include <cmath>

#include "base/log.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "story/map/people/npc_view.h"

namespace lumora {
namespace {

struct SharedShadows {
  explicit SharedShadows(World&) {}
  Ref<ShadowManager> manager;
};

float Fraction(float value) { return value - std::floor(value); }

}  // namespace

// --- the map

ShadowManager* ShadowManager::Instance(World& world) { return world.Use<SharedShadows>().manager.Get(); }

void ShadowManager::Describe(Fields& fields) {
  fields("shadowMapTexture", shadowMapTexture);
  fields("ShadowStrengthNPC", ShadowStrengthNPC);
  fields("ShadowStrengthBackground", ShadowStrengthBackground);
  fields("ShadowStrengthObjects", ShadowStrengthObjects);
  fields("NPCandObjectTintSaturation", NPCandObjectTintSaturation);
  fields("scrollingEnabled", scrollingEnabled);
  fields("scrollXspeed", scrollXspeed);
  fields("scrollYspeed", scrollYspeed);
  fields("UVanimationEnabled", UVanimationEnabled);
  fields("_wobbleFreq", _wobbleFreq);
  fields("_wobbleUVmaxX", _wobbleUVmaxX);
  fields("_wobbleUVmaxY", _wobbleUVmaxY);
  fields("_UVtimeScaler", _UVtimeScaler);
  fields("ShadowShaderTexProperty", ShadowShaderTexProperty);
}

void ShadowManager::Start() {
  // A manager that starts later takes the slot over.
  GetWorld().Use<SharedShadows>().manager = *this;
  if (shadowMapTexture) shadowMapTexture->repeats = true;
}

void ShadowManager::Update() {
  const auto seconds = static_cast<float>(GetWorld().clock.delta);
  out_ShadowScrollX = scrollingEnabled ? out_ShadowScrollX + seconds * scrollXspeed : 0;
  out_ShadowScrollY = scrollingEnabled ? out_ShadowScrollY + seconds * scrollYspeed : 0;

  const Vec3 place = Owner().Position();
  // Only the x scale counts, for both axes. It must not be 0, since it is a divisor here and in
  // GetShadowMapColor.
  const float size = Owner().LocalScale().x;
  Properties& globals = GetWorld().Use<Drawing>().globals;
  globals.textures[ShadowShaderTexProperty] = shadowMapTexture;
  globals.vectors["_wobbleParams"] =
      UVanimationEnabled ? Vec4{_wobbleFreq, _wobbleUVmaxX, _wobbleUVmaxY, _UVtimeScaler} : Vec4();
  const std::pair<const char*, float> numbers[] = {{"_ShadowMapPosX", place.x},
                                                   {"_ShadowMapPosY", place.y},
                                                   {"_ShadowFloorPower", ShadowStrengthBackground},
                                                   {"_ShadowPowerObjects", ShadowStrengthObjects},
                                                   {"_ShadowScaleUv", 1 / size},
                                                   {"_ShadowOffsetU", place.x / (size * 0.5f)},
                                                   {"_ShadowOffsetV", place.y / (size * 0.5f)},
                                                   {"_ShadowScrollU", out_ShadowScrollX},
                                                   {"_ShadowScrollV", out_ShadowScrollY}};
  for (const auto& [name, value] : numbers) globals.numbers[name] = value;
}

void ShadowManager::Disabled() { GetWorld().Use<Drawing>().globals.textures.Remove(ShadowShaderTexProperty); }

// The alpha returned is the strength that the colour has already been multiplied by, where 1
// leaves the brightness alone. A missing map gives the default colour and an error at each call.
Color ShadowManager::GetShadowMapColor(Vec3 position, bool useShadow, bool useTint, bool desaturate) {
  if (!shadowMapTexture) {
    log::Error("shadowMap texture is not assigned/ please fix: sceneObject= " + Owner().name);
    return {};
  }
  const Vec2 at = (position - Owner().Position()).XY() / Owner().LocalScale().x + Vec2(0.5f, 0.5f);
  const auto read = [this](Vec2 at) { return shadowMapTexture->GetColor({Fraction(at.x), Fraction(at.y)}); };
  Color color = read(at);
  // Only the shadow drifts; the tint is still read at the place without the scroll.
  if (scrollingEnabled) color.a = read(at + Vec2(out_ShadowScrollX, out_ShadowScrollY)).a;

  ShadowStrengthNPC = Clamp01(ShadowStrengthNPC);
  // 0.5 is the neutral middle, and a lower strength pulls the values towards it: alpha 0 at
  // strength 0.5 becomes 0.25, doubled below to 0.5. At strength 0 all four become 0.5, which
  // means no shadow and no tint.
  for (float* const part : {&color.r, &color.g, &color.b, &color.a})
    *part = Clamp01((*part - 0.5f) * ShadowStrengthNPC + 0.5f);
  const float strength = useShadow ? 2 * color.a : 1;
  if (useTint) {
    color = {2 * color.r, 2 * color.g, 2 * color.b};
    const float grey = (color.r + color.g + color.b) * 0.33f;
    if (desaturate) color = Lerp({grey, grey, grey}, color, NPCandObjectTintSaturation);
  } else {
    color = {};
  }
  return {color.r * strength, color.g * strength, color.b * strength, strength};
}

// --- what it falls on

namespace {

// The shadow's alpha is its strength; how much of the thing is there stays as it was.
void Tint(Material& material, const Color& shadow, float share) {
  const Color color = material.GetColor();
  // share is the part of the remaining way that one call covers: at 0.5 a value of 1 on its way to
  // 0 goes to 0.5, then 0.25. At 1 it arrives at once.
  material.SetColor(Lerp(color, shadow.WithAlpha(color.a), share));
}

}  // namespace

void ShadowObject::Describe(Fields& fields) {
  fields("ParentRootTransform", ParentRootTransform);
  fields("manual_setup", manual_setup);
  fields("cloneMaterialsIfAuto", cloneMaterialsIfAuto);
  fields("ignoreMatName", ignoreMatName);
  fields("tintMaterials", tintMaterials);
  fields("featureEnabled", featureEnabled);
  fields("useShadow", useShadow);
  fields("useTint", useTint);
  fields("damping", damping);
}

void ShadowObject::Start() {
  setupOk = gotRenderers = materialsReady = false;
  renderers.clear();
  materials.clear();
}

// Automatic mode spreads its work over separate frames: SetUp, then TakeRenderers, then
// CollectMaterials with the first tint. The last two wait until there is a manager and
// featureEnabled is set.
void ShadowObject::Update() {
  if (!std::exchange(setupOk, true)) return SetUp();
  ShadowManager* const shadows = ShadowManager::Instance(GetWorld());
  if (!featureEnabled || !shadows) return;
  const Color color = shadows->GetShadowMapColor(Owner().Position(), useShadow, useTint, true);
  // Manual mode tints the listed materials themselves, without copies, and takes on the full
  // colour in each frame whatever damping says.
  if (manual_setup) {
    for (const auto& material : tintMaterials)
      if (material) Tint(*material, color, 1);
  } else if (!std::exchange(gotRenderers, true)) {
    TakeRenderers();
  } else {
    if (!std::exchange(materialsReady, true)) CollectMaterials();
    for (const auto& material : materials) Tint(*material, color, damping);
  }
}

void ShadowObject::SetUp() {
  if (!manual_setup || !tintMaterials.empty()) return;
  log::Error("object : " + Owner().name +
             " is set to manual material tint, but no materials are listed. please fix!. defaulting to AUTO mode");
  manual_setup = false;
}

void ShadowObject::TakeRenderers() {
  const auto* const npc = Owner().InParents<NpcView>();
  // An explicit root goes first, then the object of an NpcView found by InParents, and the object
  // itself comes last.
  const Object& root = ParentRootTransform ? *ParentRootTransform : npc ? npc->Owner() : Owner();
  // Without cloning the list stays empty, and the component switches itself off below instead of
  // tinting materials that others share.
  if (cloneMaterialsIfAuto)
    for (Renderer* const renderer : root.All<Renderer>()) renderers.push_back(*renderer);
  if (renderers.empty()) {
    featureEnabled = false;
    return SetEnabled(false);
  }
  for (const Ref<Renderer>& renderer : renderers) {
    std::shared_ptr<Material> last;
    for (auto& material : renderer->materials) {
      if (!material) continue;
      // Compared by name with the copy in the slot before, so only neighbouring slots can share
      // one. last starts empty for each renderer, so no copy is carried over to the next.
      material = last && last->name == material->name ? last : material->Copy();
      last = material;
    }
  }
}

void ShadowObject::CollectMaterials() {
  for (const Ref<Renderer>& renderer : renderers) {
    if (!renderer || !renderer->receivesShadows) continue;
    for (const auto& material : renderer->materials)
      if (material && material->name != ignoreMatName && material->properties.Has("_Color"))
        materials.push_back(material);
  }
}

}  // namespace lumora
