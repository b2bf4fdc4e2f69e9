#include "framework/commands/add_built_in_objects_to_pool_command.h"

#include <optional>
#include <stdexcept>

#include "engine/objects/template.h"
#include "engine/objects/world.h"

namespace lumora {

void AddBuiltInObjectsToPoolCommand::Inject(Injector& needs) {
  needs(assetsManagerAsync);
  needs(cache);
  needs(container);
}

Routine AddBuiltInObjectsToPoolCommand::Execute() {
  struct Progress {
    size_t waiting = 0;
    std::optional<std::runtime_error> error;  // the last one
  };
  const auto progress = std::make_shared<Progress>();
  const std::vector<ObjectInBundle> objects = Objects();
  progress->waiting = objects.size();
  for (const ObjectInBundle& object : objects) {
    if (auto* const bundle = dynamic_cast<ISetable<std::string>*>(assetsManagerAsync.get()))
      bundle->Set(object.assetBundleId);
    assetsManagerAsync->LoadAsync<Template>(
        object.objectId,
        [this, progress, id = object.objectId](std::shared_ptr<Template> loaded) {
          --progress->waiting;
          if (loaded) {
            cache->Set(id, Instantiate(*container, *loaded));
          } else {
            progress->error = std::runtime_error("There is no template \"" + id + '"');
          }
        },
        [progress](const std::exception& error) {
          --progress->waiting;
          progress->error = std::runtime_error(error.what());
        });
  }
  const auto isOver = [progress] { return progress->waiting == 0; };
  co_await Done(isOver);
  if (progress->error) {
    FireOnFailEvent(*progress->error);
  } else {
    FireOnCompleteEvent();
  }
}

Object& InstantiateCached(Container& module, const std::string& objectId, Object* parent) {
  const Ref<Object> cached = module.Get<ISceneObjectsCache>()->Get(objectId);
  if (!cached) throw std::runtime_error("Start-up has not built \"" + objectId + '"');
  Object& copy = Instantiate(module, *cached, parent);
  if (!parent) copy.GetWorld().MoveToScene(copy, copy.GetWorld().PersistentScene());
  copy.SetActive(true);
  return copy;
}

}  // namespace lumora
