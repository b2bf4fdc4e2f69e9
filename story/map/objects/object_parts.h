#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"

// Small components of map objects.
namespace lumora {

class ParticleSystem;
class PolygonCollider;
class RigPlayer;
class UpgradableMapObject;
struct BaseObjectUpgradeModel;
struct RigEntry;

// Keeps the child "HitArea", where the object can be tapped. The object's states add it.
class MapObjectHitArea final : public Component {
 public:
  void RebuildCollider(const UpgradableMapObject& object, const BaseObjectUpgradeModel& look);
  void DestroyHitArea();

 private:
  Ref<PolygonCollider> collider;
};

// A template binds one of its object's upgrade events to OnUpgradeComplete.
struct ParticlesActivatorOnUpgrade final : Component {
  std::vector<Ref<ParticleSystem>> particlesListToActivate;

  void OnUpgradeComplete();
  void Describe(Fields& fields) override;
};

// Shows a rig once its delayed animation has begun.
class AnimationViewController final : public Component {
 public:
  void Initialize(RigPlayer& player, std::shared_ptr<RigEntry> entry);
  void ShowMesh(bool shown);
  void Update() override;

 private:
  Ref<RigPlayer> animation;
  std::shared_ptr<RigEntry> trackEntry;
};

}  // namespace lumora
