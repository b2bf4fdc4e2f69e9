/*
 * Holds the bodies of small helpers for text, paths, time, object placement and colliders, which
 * share no state and can each be called alone.
 */
#include "story/groundwork/utilities/helpers.h"

#include "engine/device/device.h"
#include "engine/geometry/collider.h"
#include "engine/objects/world.h"
#include "story/groundwork/path_helper.h"

namespace lumora {

std::string CollectionExtensions::GetAsSingleString(const std::vector<std::string>& all, std::string_view separator) {
  std::string text = '[' + std::to_string(all.size()) + "]: (";
  // The separator follows the last item too; an empty list gives "[0]: ()".
  for (const std::string& item : all) text.append(item).append(separator);
  return text + ')';
}

std::string PathExtensions::AssetPathToResourcePath(std::string_view assetPath) {
  // Only the last extension goes: "X.a.asset" would become "X.a".
  return std::filesystem::path(PathHelper::CleanPathByPattern(assetPath, PathHelper::RESOURCES_FOLDER_NAME))
      .replace_extension();
}

int Utils::TimeUtils::CurrentTimeSec() { return static_cast<int>(Device::Current().utcNow().UnixSeconds()); }

Component& SceneObjectUtils::CreateUndestroyableObject(World& world, const ClassInfo& component) {
  return world.Create(component.fullName).Add(component);
}

void TransformExtensions::Synchronize(Object& slave, const Object& master) {
  SynchronizePosition(slave, master);
  SynchronizeRotation(slave, master);
}

void TransformExtensions::Reparent(Object& slave, Object& master) {
  // Placement::World keeps the object where it is; under the right parent already, it is left
  // alone.
  if (slave.Parent() != &master) slave.SetParent(&master, Placement::World);
}

void LayerMaskUtils::SetLayerMask(Object& object, const std::string& layer) {
  // The layer is set on the colliders, switched-off ones included, and not on their objects.
  for (Collider* collider : object.All<Collider>(Include::Inactive)) collider->layer = layer;
}

}  // namespace lumora
