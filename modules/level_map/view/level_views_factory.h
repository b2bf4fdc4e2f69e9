#pragma once
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>

#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "modules/level_map/map_levels_manager.h"
#include "modules/level_map/view/level_view.h"

namespace lumora {

// The component of a template that a configuration has named. Throws when it has none, and takes the copy away again.
template <class View>
View& ViewOn(Object& copy) {
  if (View* const view = copy.Get<View>()) return *view;
  const std::string name = copy.name;
  copy.GetWorld().DestroyNow(copy);
  throw std::runtime_error("the template \"" + name + "\" has no " + std::string(ShortTypeName<View>()));
}

// Puts the buttons of levels into their places. Where templates come from is the view's own affair.
class LevelViewsFactory {
 public:
  using Instantiation = std::function<Object&(const std::string& templatePath, Object& parent)>;

  void Inject(Injector& needs) { needs(levels); }

  // Null, and logged, for a level that cannot be played or has no template for its status.
  LevelView* Create(const std::shared_ptr<MapLevelConfigEntity>& level, Object& parent,
                    const Instantiation& instantiate) const;

 private:
  std::shared_ptr<MapLevelsManager> levels;
};

}  // namespace lumora
