#include "story/map/objects/object_parts.h"

#include "engine/draw/particles.h"
#include "engine/geometry/collider.h"
#include "engine/objects/world.h"
#include "engine/rigs/rig_player.h"
#include "story/groundwork/game_config.h"
#include "story/map/objects/upgradable_map_object.h"

namespace lumora {

void MapObjectHitArea::RebuildCollider(const UpgradableMapObject& object, const BaseObjectUpgradeModel& look) {
  if (!collider) {
    Object* child = Owner().FindChild("HitArea");
    collider = (child ? *child : GetWorld().Create("HitArea", &Owner())).GetOrAdd<PolygonCollider>();
    collider->layer = GameConfigModel::HIT_AREA_LAYER_MASK_NAME;
  }
  collider->paths = look.paths;
  Vec3 scale = collider->Owner().LocalScale();
  scale.x = std::copysign(scale.x, object.model.flip ? -1.0f : 1.0f);
  collider->Owner().SetLocalScale(scale);
}

void MapObjectHitArea::DestroyHitArea() {
  if (collider) GetWorld().DestroyNow(collider->Owner());  // it may be built again within this frame
}

void ParticlesActivatorOnUpgrade::OnUpgradeComplete() {
  for (const auto& particles : particlesListToActivate)
    if (particles) particles->Play();
}

void ParticlesActivatorOnUpgrade::Describe(Fields& fields) {
  fields("particlesListToActivate", particlesListToActivate);
  fields.Operation("OnUpgradeComplete", &ParticlesActivatorOnUpgrade::OnUpgradeComplete);
}

void AnimationViewController::Initialize(RigPlayer& player, std::shared_ptr<RigEntry> entry) {
  animation = player;
  trackEntry = std::move(entry);
}

void AnimationViewController::ShowMesh(bool shown) {
  if (animation) animation->GetRenderer().SetEnabled(shown);
}

void AnimationViewController::Update() {
  if (trackEntry && trackEntry->delay <= 0) ShowMesh(true);
}

}  // namespace lumora
