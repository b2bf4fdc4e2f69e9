/*
 * Requests only queue up here; Step, run in the Input phase, carries them out, first the unloads
 * and then the loads in the order they were asked for. A load is prepared, read into a template
 * that stands apart from every scene, and activated; one that cannot go further yet returns to the
 * queue with its state in Pending and SceneLoad. Activate keeps the new scene's top object off
 * until bindings, eager services and injection are done, so that components wake with their
 * services in place.
 */
#include "engine/objects/scenes.h"

#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"

namespace lumora {
struct Scenes::Pending {
  std::shared_ptr<SceneLoad> load;
  Bindings extra;
  // Shared with the callback that LoadAsync gives to Prepare, so it stays valid while the entry
  // moves between lists.
  std::shared_ptr<bool> prepared;
  std::shared_ptr<Template> objects;  // read, and not yet in any scene
};

Scenes::Scenes(World& world)
    : project(Container::New()), world(world), step(world.On(Phase::Input, [this] { Step(); })) {}
Scenes::~Scenes() = default;

// Looks twice because a handler of missed may open the bundle in between. The result is null if
// the second look finds nothing either.
AssetBundle* Scenes::HolderOf(std::string_view name) const {
  const auto find = [&] { return world.Use<Assets>().FindHolder(std::string(SceneFolder).append(name)); };
  if (!find()) missed.Fire(name);
  return find();
}

bool Scenes::CanLoad(std::string_view name) const { return HolderOf(name); }

const std::string& Scenes::ActiveName() const { return world.ActiveScene().name; }

std::shared_ptr<SceneLoad> Scenes::Load(std::string name, LoadMode mode, Bindings extra) {
  return Add(std::move(name), mode, std::move(extra), std::make_shared<bool>(true));
}

std::shared_ptr<SceneLoad> Scenes::LoadAsync(std::string name, LoadMode mode, Bindings extra) {
  AssetBundle* const holder = HolderOf(name);
  // Without a holder there is nothing to wait for, so the flag starts as true and Read reports the
  // missing scene in the next step.
  const auto prepared = std::make_shared<bool>(!holder);
  if (holder) holder->Prepare(std::string(SceneFolder) + name, [prepared] { *prepared = true; });
  return Add(std::move(name), mode, std::move(extra), prepared);
}

std::shared_ptr<SceneLoad> Scenes::Add(std::string name, LoadMode mode, Bindings extra,
                                       std::shared_ptr<bool> prepared) {
  auto load = std::make_shared<SceneLoad>();
  load->name = std::move(name);
  load->mode = mode;
  pending.push_back({load, std::move(extra), std::move(prepared), nullptr});
  return load;
}

void Scenes::Unload(std::string name) { leaving.push_back(std::move(name)); }

void Scenes::Step() {
  // The list is emptied first, so an unload asked for while a scene is being removed waits for the
  // next step and does not disturb this loop.
  for (const std::string& name : std::exchange(leaving, {})) {
    Scene* scene = world.FindScene(name);
    // The count includes the persistent scene: with that and "Map" there are 2, and "Map" stays.
    if (!scene || scene == &world.PersistentScene() || world.Scenes().size() <= 2) {
      log::Warning("The scene " + name + " cannot be unloaded: " + (scene ? "no other is left" : "it is not loaded"));
      continue;
    }
    // Must be asked before the removal, after which the scene is gone.
    const bool wasActive = scene == &world.ActiveScene();
    world.RemoveScene(*scene);
    if (wasActive) world.SetActiveScene(*world.Scenes().back());
  }
  // New scenes may ask for others, which then wait for the next frame.
  std::vector<Pending> waiting;
  for (Pending& next : std::exchange(pending, {})) {
    SceneLoad& load = *next.load;
    if (!*next.prepared) {
      waiting.push_back(std::move(next));
    } else if (!load.isReady && !Read(next)) {
      load.isDone = load.failed = true;
    } else if (load.mayActivate) {
      Activate(next);
      load.isDone = true;
      loaded.FireEach([](const auto& call) { log::Guarded(call); }, load.name, load.mode);
    } else {
      waiting.push_back(std::move(next));
    }
  }
  // Older requests go in front of those made during this step, which keeps the order of asking.
  pending.insert(pending.begin(), std::make_move_iterator(waiting.begin()), std::make_move_iterator(waiting.end()));
}

bool Scenes::Read(Pending& next) {
  const std::string& name = next.load->name;
  try {
    AssetBundle* const holder = HolderOf(name);
    const TemplateSources sources = holder ? world.Use<Assets>().SourcesFor(*holder) : world.Use<Assets>().Sources();
    const Json* document = sources.document(std::string(SceneFolder) + name);
    if (!document) throw std::runtime_error("there is no such scene");
    next.objects = ReadScene(world, *document, sources);
    next.load->isReady = true;
    return true;
  } catch (const std::exception& error) {
    log::Error("Cannot load the scene " + name + ": " + error.what());
    return false;
  }
}

void Scenes::Activate(Pending& next) {
  if (next.load->mode == LoadMode::Single)
    while (world.Scenes().size() > 1) world.RemoveScene(*world.Scenes().back());
  Scene& scene = world.AddScene(next.load->name);
  if (next.load->mode == LoadMode::Single) world.SetActiveScene(scene);

  // Off before the roots move in, or they could wake on arrival, before their injection.
  scene.top->SetActive(false);
  next.objects->Top().ForEachChild([&](Object& root) { root.SetParent(scene.top.get()); });
  next.objects = nullptr;

  const auto guarded = [&](const std::string& what, const auto& work) {
    try {
      work();
      return true;
    } catch (const std::exception& error) {
      log::Error("Scene " + scene.name + ", " + what + ": " + error.what());
      return false;
    }
  };
  scene.container = project->Scope();
  Container& container = *scene.container;
  const auto inject = [&](Component& component) {
    if (guarded(component.Owner().name + ":" + component.Class().fullName, [&] { container.Inject(component); }))
      return true;
    world.DestroyNow(component);  // or it would wake without its services when somebody switches its object on
    return false;
  };
  // Before the installers, which are injected from this same container and may need these
  // bindings.
  if (next.extra) guarded("extra bindings", [&] { next.extra(container); });
  std::vector<Component*> waiting = scene.top->All<Component>(Include::Inactive);
  for (SceneInstaller* installer : scene.top->All<SceneInstaller>(Include::Inactive)) {
    // Erased before the injection, which destroys an installer on failure and would leave its
    // pointer in the list.
    std::erase(waiting, installer);
    if (inject(*installer)) guarded(installer->Class().fullName, [&] { installer->InstallBindings(container); });
  }
  container.BuildEager();
  for (Component* component : waiting)
    if (!inject(*component)) component->Owner().SetActive(false);  // it could only fail further
  // Wakes the components; the services start after that, so they find the scene's objects already
  // created.
  scene.top->SetActive(true);
  container.Start();
}

}  // namespace lumora
