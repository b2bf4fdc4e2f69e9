#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "framework/contracts/levels.h"
#include "modules/map_icons/map_icons_view.h"

namespace lumora {

enum class ActualIconSide { Left, Right };

struct InstantiatedIconEntity {
  Ref<Object> SceneObject;
  ActualIconSide Side;
  int Priority;
  std::string Id;
};

// Places the icons of all modules beside the map, the highest priority on top. Nothing can be placed before start-up
// has loaded the view.
class MapIconsViewManager : public IMapIconsManager {
 public:
  void Inject(Injector& needs) { needs(container); }
  void SetView(MapIconsView& loaded) { view = loaded; }
  void ShowIcons(bool show);

  Object* CreateIcon(const std::string& id, const std::shared_ptr<Template>& icon, IconSide side,
                     int priority) override;
  bool RemoveIcon(const std::string& id) override;
  bool IsIconExists(const std::string& id) override;

 private:
  ActualIconSide Resolve(IconSide side) const;
  Object& RailOf(ActualIconSide side) const {
    return side == ActualIconSide::Left ? *view->LeftSide : *view->RightSide;
  }

  std::shared_ptr<Container> container;
  Ref<MapIconsView> view;
  std::vector<InstantiatedIconEntity> icons;  // those of one side in the order of its rail
};

}  // namespace lumora
