#include "puzzle/pieces/builders.h"

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/draw/renderers.h"
#include "engine/objects/world.h"

namespace lumora {

std::shared_ptr<Sprite> GoalPicture(const IAnimatableView& view, const char* atlas, const std::string& name) {
  const auto found = view.GetWorld().Use<Assets>().Load<SpriteAtlas>(atlas);
  auto picture = found ? found->Find(name) : nullptr;
  if (found && !picture) ZemblaLogger::LogError(std::string(atlas) + " has no picture \"" + name + "\" of a goal");
  return picture;
}

std::shared_ptr<Sprite> GoalPicture(const IAnimatableView& view, IPoolable* sample) {
  if (!sample) return nullptr;
  const auto* picture = sample->Owner().InChildren<SpriteRenderer>();
  auto sprite = picture ? picture->sprite : nullptr;
  view.Pool().PushToPool(sample);
  return sprite;
}

}  // namespace lumora
