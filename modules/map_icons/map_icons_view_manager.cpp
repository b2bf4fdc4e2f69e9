#include "modules/map_icons/map_icons_view_manager.h"

#include <algorithm>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "engine/widgets/layout.h"

namespace lumora {

void MapIconsViewManager::ShowIcons(bool show) {
  if (view) view->Owner().SetActive(show);
}

bool MapIconsViewManager::IsIconExists(const std::string& id) {
  return std::ranges::count(icons, id, &InstantiatedIconEntity::Id) > 0;
}

Object* MapIconsViewManager::CreateIcon(const std::string& id, const std::shared_ptr<Template>& icon, IconSide side,
                                        int priority) {
  if (IsIconExists(id)) {
    ZemblaLogger::LogError("Instance of icon with identifier \"{0}\" already exists. ", {id});
    return nullptr;
  }
  if (!view || !icon) return nullptr;
  const ActualIconSide actual = Resolve(side);
  Object& rail = RailOf(actual);
  Object& instance = Instantiate(*container, *icon, &rail);
  instance.name = id;

  const auto below = std::ranges::find_if(
      icons, [=](const auto& other) { return other.Side == actual && other.Priority <= priority; });
  if (below != icons.end()) instance.SetSiblingIndex(below->SceneObject->SiblingIndex());
  icons.insert(below, {instance, actual, priority, id});
  RebuildLayout(rail);
  return &instance;
}

bool MapIconsViewManager::RemoveIcon(const std::string& id) {
  const auto found = std::ranges::find(icons, id, &InstantiatedIconEntity::Id);
  if (found == icons.end()) return false;
  const InstantiatedIconEntity icon = *found;
  icons.erase(found);
  icon.SceneObject->GetWorld().DestroyNow(*icon.SceneObject);
  RebuildLayout(RailOf(icon.Side));
  return true;
}

ActualIconSide MapIconsViewManager::Resolve(IconSide side) const {
  switch (side) {
    case IconSide::Right:
      return ActualIconSide::Right;
    case IconSide::Left:
      return ActualIconSide::Left;
    case IconSide::Any:
      return view->LeftSide->GetRect().height < view->RightSide->GetRect().height ? ActualIconSide::Left
                                                                                  : ActualIconSide::Right;
  }
  throw std::out_of_range("side");
}

}  // namespace lumora
