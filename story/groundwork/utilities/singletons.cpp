/*
 * Provides the root objects that hold newly made singletons, one for those that outlive scenes and
 * one for the rest, each looked up by its fixed name before it is created.
 */
#include "story/groundwork/utilities/singletons.h"

#include "base/zembla_logger.h"

namespace lumora {

void detail::ReportSecondSingleton() {
  ZemblaLogger::LogError(
      "[Singleton] Something went really wrong  - there should never be more than 1 singleton! Reopening the scene "
      "might fix it.");
}

Object& detail::SingletonHolder(World& world, bool outlivesScenes) {
  const std::string name = outlivesScenes ? "[Singletones]" : "[SceneSingletones]";
  Object* const found = world.Find('/' + name);
  Object& holder = found ? *found : world.Create(name);
  // Done on each call, so a holder that was found is moved as well.
  if (outlivesScenes) world.MoveToScene(holder, world.PersistentScene());
  return holder;
}

}  // namespace lumora
