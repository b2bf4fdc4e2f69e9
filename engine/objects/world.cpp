#include "engine/objects/world.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "engine/services/container.h"

namespace lumora {

World::World() {
  templates = MakeScene("Templates");
  scenes.push_back(MakeScene("Persistent"));
  activeScene = &AddScene("");
}

World::~World() {
  // Later scenes may use what the persistent one holds.
  while (!scenes.empty()) RemoveScene(*scenes.back());
  DestroyNow(*templates->top);
  graves.clear();
  while (!services.empty()) services.pop_back();  // later ones may use earlier ones
}

void* World::Use(std::type_index type, void* (*make)(World&), void (*destroy)(void*)) {
  const auto found = serviceOf.find(type);
  if (found != serviceOf.end()) return found->second;
  const std::shared_ptr<void> made(make(*this), destroy);
  services.push_back(made);
  return serviceOf[type] = made.get();
}

// --- frame

void World::Step(double seconds) {
  ++clock.begun;
  clock.realDelta = seconds;
  clock.real += seconds;
  clock.seen += std::min(seconds, LongestStep);
  clock.delta = std::min(seconds * clock.scale, LongestStep);
  clock.now += clock.delta;
  if (focused && seconds >= Absence) TellFocus();
  const auto fire = [this](Phase phase) { phases[static_cast<size_t>(phase)].Fire(); };

  RunPosted();
  fire(Phase::Input);

  starting.Run(nullptr);
  fire(Phase::Start);

  for (fixedRest += clock.delta; fixedRest >= clock.fixedStep - 1e-9; fixedRest -= clock.fixedStep) {
    fixedUpdating.Run(&Component::FixedUpdate);
    ForEachContainer([](Container& container) { container.FixedTick(); });
    fire(Phase::Fixed);
  }
  fire(Phase::Particles);

  updating.Run(&Component::Update);
  ForEachContainer([](Container& container) { container.Tick(); });
  fire(Phase::Update);
  fire(Phase::Tweens);
  routines.Step();
  fire(Phase::Routines);
  fire(Phase::Animators);
  lateUpdating.Run(&Component::LateUpdate);
  ForEachContainer([](Container& container) { container.LateTick(); });
  fire(Phase::Late);
  BuryDestroyed();  // it takes no room any more, and nobody sees it
  fire(Phase::Layout);
  fire(Phase::Draw);
  routines.Step(true);
  fire(Phase::End);
  BuryDestroyed();
  ++clock.frame;
}

template <class Call>
void World::ForEachContainer(Call call) {
  for (size_t i = 0; i < scenes.size(); ++i)
    if (const std::shared_ptr<Container> container = scenes[i]->container) call(*container);
}

Subscription World::On(Phase phase, std::function<void()> work) {
  return phases[static_cast<size_t>(phase)].On([work = std::move(work)] { log::Guarded(work); });
}

Subscription World::EachSecond(std::function<void()> work) {
  return On(Phase::Update, [this, work = std::move(work), last = static_cast<long>(clock.real)]() mutable {
    const auto now = static_cast<long>(clock.real);
    if (std::exchange(last, now) != now) work();
  });
}

void World::Post(std::function<void()> work) {
  const std::lock_guard lock(postMutex);
  posted.push_back(std::move(work));
}

void World::RunPosted() {
  std::vector<std::function<void()>> finished;
  {
    const std::lock_guard lock(postMutex);
    finished.swap(posted);
  }
  for (const auto& work : finished) log::Guarded(work);
}

void World::Calls::Add(Component& component) {
  if (component.listed & hook) return;  // it stopped working in this very frame
  component.listed |= hook;
  added.push_back(&component);
}

void World::Calls::Tidy() {
  if (!std::exchange(gaps, false)) return;
  const auto idle = [this](Component* component) {
    if (component->working) return false;
    component->listed &= ~hook;
    return true;
  };
  std::erase_if(list, idle);
  std::erase_if(added, idle);
}

void World::Calls::Run(void (Component::*call)()) {
  if (!added.empty()) {
    const auto order = [](const Component* component) { return component->order; };
    std::ranges::sort(added, {}, order);
    const size_t old = list.size();
    list.insert(list.end(), added.begin(), added.end());
    added.clear();
    std::ranges::inplace_merge(list, list.begin() + old, {}, order);
  }
  for (Component* component : list) {
    if (component->working && !component->started) {
      component->started = true;
      log::Guarded([&] { component->Start(); });
    }
    if (call && component->working) log::Guarded([&] { (component->*call)(); });
  }
}

void World::Listen(Component& component) {
  for (Calls* calls : {&starting, &updating, &fixedUpdating, &lateUpdating}) {
    if (!(component.info->hooks & calls->hook)) continue;
    if (!component.working) {
      calls->gaps = true;
    } else if (calls != &starting || !component.started) {
      calls->Add(component);
    }
  }
}

// --- objects

Object& World::Create(std::string name, Object* parent) {
  Object* object = new Object(*this, std::move(name), ++nextId);
  Object& above = parent ? *parent : *activeScene->top;
  object->scene = above.scene;
  object->Place(&above, above.children.size());
  object->UpdateActive();
  return *object;
}

Object& World::Copy(const Object& source, Object& parent, Copies& copies,
                    std::vector<std::pair<const Component*, Component*>>& pairs) {
  std::unique_ptr<Object> object(new Object(*this, source.name, ++nextId));
  object->scene = parent.scene;
  object->activeSelf = source.activeSelf;
  object->position = source.position;
  object->rotation = source.rotation;
  object->scale = source.scale;
  if (source.place) object->place = std::make_unique<RectPlace>(*source.place);
  copies.Add(&source, object.get());
  for (const auto& component : source.components) {
    if (!component->IsAlive()) continue;
    std::unique_ptr<Component> twin = object->MakeComponent(*component->info);
    twin->enabled = component->enabled;
    copies.Add(component.get(), twin.get());
    pairs.emplace_back(component.get(), twin.get());
    object->components.push_back(std::move(twin));
  }
  for (const auto& child : source.children)
    if (!child->dying) Copy(*child, *object, copies, pairs);
  // Only now, since the parent may be a part of what is copied.
  Object& copy = *object.release();
  copy.Place(&parent, parent.children.size());
  return copy;
}

Object& World::Clone(const Object& source, Object* parent, const std::function<void(Component&)>& prepare) {
  Copies copies;
  std::vector<std::pair<const Component*, Component*>> pairs;
  // Nothing below an object that was never told to be active has any hook called.
  Object& copy = Copy(source, parent ? *parent : *activeScene->top, copies, pairs);
  copy.name += "(Clone)";
  try {
    for (const auto& [from, to] : pairs)
      to->info->layout().Copy(static_cast<Described*>(to), static_cast<const Described*>(from), copies);
    if (prepare)
      for (const auto& [from, to] : pairs) prepare(*to);
  } catch (...) {
    DestroyNow(copy);
    throw;
  }
  copy.UpdateActive();
  return copy;
}

void World::Destroy(Object& object) {
  if (!object.dying) dyingObjects.emplace_back(object);
}
void World::Destroy(Component& component) { dyingComponents.emplace_back(component); }

void World::DestroyNow(Object& object) {
  if (!object.IsAlive() || object.dying) return;
  object.dying = true;
  object.UpdateActive();
  Bury(object);
  Object* above = object.parent;
  if (!above) return;  // a scene's top is owned by its scene
  const auto found = above->children.begin() + object.SiblingIndex();
  graves.push_back(std::move(*found));
  above->children.erase(found);
  object.parent = nullptr;
}

void World::DestroyNow(Component& component) {
  Bury(component);
  auto& list = component.owner->components;
  const auto found = std::ranges::find(list, &component, &std::unique_ptr<Component>::get);
  if (found == list.end()) return;
  graves.push_back(std::move(*found));
  list.erase(found);
}

// Says good-bye to everything below, the object itself first.
void World::Bury(Object& object) {
  for (size_t i = 0; i < object.components.size(); ++i) Bury(*object.components[i]);  // a hook may add more
  for (size_t i = 0; i < object.children.size(); ++i) {
    object.children[i]->dying = true;
    Bury(*object.children[i]);
  }
  object.MarkDestroyed();
}

void World::Bury(Component& component) {
  if (component.working) component.SetEnabled(false);
  if (!component.IsAlive()) return;
  if (component.created) log::Guarded([&] { component.Destroyed(); });
  component.StopRoutines();
  component.kept.clear();
  component.MarkDestroyed();
}

void World::BuryDestroyed() {
  // What ends may send others after it.
  while (!dyingObjects.empty() || !dyingComponents.empty()) {
    for (const Ref<Component>& component : std::exchange(dyingComponents, {}))
      if (component) DestroyNow(*component);
    for (const Ref<Object>& object : std::exchange(dyingObjects, {}))
      if (object) DestroyNow(*object);
  }
  for (Calls* calls : {&starting, &updating, &fixedUpdating, &lateUpdating}) calls->Tidy();
  // A template goes with the last component that held it, and sends its objects here.
  for (std::vector<std::unique_ptr<Alive>> dead; !graves.empty(); dead.clear()) dead.swap(graves);
}

Object* World::Find(std::string_view path) const {
  const bool fromRoot = path.starts_with('/');
  if (fromRoot) path.remove_prefix(1);
  const std::string_view first = path.substr(0, path.find('/'));
  const std::string_view rest = first.size() < path.size() ? path.substr(first.size() + 1) : std::string_view();
  const auto search = [&](const auto& self, const Object& above) -> Object* {
    for (const auto& child : above.children) {
      if (!child->active) continue;
      if (child->name == first) {
        Object* found = rest.empty() ? child.get() : child->FindChild(rest);
        if (found && found->active) return found;
      }
      if (fromRoot) continue;
      if (Object* found = self(self, *child)) return found;
    }
    return nullptr;
  };
  for (const auto& scene : scenes)
    if (Object* found = search(search, *scene->top)) return found;
  return nullptr;
}

// --- scenes

std::unique_ptr<Scene> World::MakeScene(std::string name) {
  auto scene = std::make_unique<Scene>();
  scene->top.reset(new Object(*this, name, ++nextId));
  scene->top->scene = scene.get();
  scene->top->active = true;
  scene->name = std::move(name);
  return scene;
}

Scene& World::AddScene(std::string name) { return *scenes.emplace_back(MakeScene(std::move(name))); }

void World::RemoveScene(Scene& scene) {
  const auto found = std::ranges::find_if(scenes, [&](const auto& other) { return other.get() == &scene; });
  if (found == scenes.end()) return;
  // Nobody in there hears any more what the others say on their way out.
  for (Component* component : scene.top->All<Component>(Include::Inactive)) {
    component->StopRoutines();
    component->kept.clear();
  }
  DestroyNow(*scene.top);
  if (scene.container) scene.container->Dispose();
  graves.push_back(std::move((*found)->top));
  if (activeScene == &scene) activeScene = scenes.front().get();
  scenes.erase(std::ranges::find_if(scenes, [&](const auto& other) { return other.get() == &scene; }));
}

Scene* World::FindScene(std::string_view name) const {
  const auto found = std::ranges::find_if(scenes, [&](const auto& scene) { return scene->name == name; });
  return found == scenes.end() ? nullptr : found->get();
}

void World::MoveToScene(Object& root, Scene& scene) { root.SetParent(scene.top.get()); }

// --- application

void World::SetFocus(bool now) {
  if (focused == now) return;
  focused = now;
  TellFocus();
}

void World::TellFocus() {
  for (Component* component : All<Component>()) log::Guarded([&] { component->Focus(focused); });
  focusChanged.FireEach([](const auto& call) { log::Guarded(call); }, focused);
}

void World::Quit() {
  for (Component* component : All<Component>()) log::Guarded([&] { component->Quit(); });
}

}  // namespace lumora
