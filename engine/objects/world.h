#pragma once
#include <array>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/event.h"
#include "engine/objects/object.h"
#include "engine/time/routine.h"

namespace lumora {

class Container;

// A group of objects that come and go together, with the services that live as long. Once started, the container gets
// its ticks from the frame loop.
struct Scene {
  std::string name;
  std::unique_ptr<Object> top;  // owns the scene's roots
  std::shared_ptr<Container> container;
};

// One frame runs through these phases, always in this order. Services of the engine hook themselves in with World::On.
enum class Phase {
  Input,  // what the device and other threads report: pointer, focus, finished loads
  Start,  // components that were not started yet; one that comes later starts right before its first update
  Fixed,  // fixed steps of 0.02 s, as many as the frame holds
  Particles,
  Update,  // components in the order of their creation, then the ticks of containers
  Tweens,
  Routines,
  Animators,
  Late,  // late updates, then the late ticks of containers; what was destroyed goes away behind them
  Layout,
  Draw,
  End,  // routines that wait for the end of the frame, and what they destroy goes, too
  Count
};

// All scenes and the frame loop. Nothing else advances the game; tests step it by hand, without a window.
class World {
 public:
  static constexpr double LongestStep = 0.1;  // of game time: a long load does not make animations jump
  static constexpr double Absence = 60;       // real seconds; no frame takes as long, unless the machine has slept

  World();
  ~World();

  Clock clock;
  Routines routines{clock};

  // Runs one frame that lasted this many real seconds.
  void Step(double seconds);
  // Runs after the engine's own work of that phase, in the order of subscription.
  [[nodiscard]] Subscription On(Phase phase, std::function<void()> work);
  // For what also changes in a game that is left open for days.
  [[nodiscard]] Subscription EachSecond(std::function<void()> work);
  // From any thread: runs the work on the main thread, in the input phase of the next frame.
  void Post(std::function<void()> work);
  void RunPosted();  // at once, for who cannot wait until then
  // The world's one T, such as its input, tweens or user interface. It is made from the world on first use, and ends
  // after all scenes.
  template <class T>
  T& Use() {
    return *static_cast<T*>(Use(
        typeid(T), [](World& world) -> void* { return new T(world); },
        [](void* made) { delete static_cast<T*>(made); }));
  }

  // --- objects
  Object& Create(std::string name, Object* parent = nullptr);
  // Copies a live object or a stored template with everything below it. Fields set by the template are copied, state of
  // the running game is not; references within the tree point into the copy. `prepare` runs for every component,
  // parents before children, before the copy becomes active: inject there. When it throws, the copy is gone again.
  Object& Clone(const Object& source, Object* parent = nullptr, const std::function<void(Component&)>& prepare = {});
  void Destroy(Object& object);  // before the next picture
  void Destroy(Component& component);
  void DestroyNow(Object& object);
  void DestroyNow(Component& component);  // not from a hook of its own object

  // "Canvas/Popup" among active objects; a leading "/" means that the first name is a root's.
  Object* Find(std::string_view path) const;
  template <class T>
  std::vector<T*> All(Include include = Include::Active) const {
    std::vector<T*> all;
    for (const auto& scene : scenes)
      for (T* found : scene->top->All<T>(include)) all.push_back(found);
    return all;
  }
  template <class T>
  T* First(Include include = Include::Active) const {
    for (const auto& scene : scenes)
      if (T* found = scene->top->InChildren<T>(include)) return found;
    return nullptr;
  }

  // --- scenes: the persistent one always stands first and stays; templates are in none of them
  Scene& AddScene(std::string name);
  void RemoveScene(Scene& scene);  // destroys its objects at once, then ends its container
  Scene& ActiveScene() const { return *activeScene; }
  void SetActiveScene(Scene& scene) { activeScene = &scene; }
  Scene& PersistentScene() const { return *scenes.front(); }
  Scene& Templates() const { return *templates; }
  Scene* FindScene(std::string_view name) const;
  const std::vector<std::unique_ptr<Scene>>& Scenes() const { return scenes; }
  void MoveToScene(Object& root, Scene& scene);

  // --- the application
  // False for tools that show and arrange a scene instead of playing it. It is for components to heed: frames run as
  // ever.
  bool isPlaying = true;
  void SetFocus(bool focused);
  bool HasFocus() const { return focused; }
  void AskToQuit() { quitting = true; }
  void AskToStartAnew() { quitting = startingAnew = true; }  // quits, and the program makes a new world at once
  bool IsQuitting() const { return quitting; }
  bool IsStartingAnew() const { return startingAnew; }
  void Quit();  // tells every component; the program ends after it
  // True stands for each return of the player: also when the program has stood still for long, and never lost the
  // focus.
  Event<bool> focusChanged;
  Event<> lowMemory;  // the system asks for memory back

 private:
  friend class Component;
  friend class Object;

  void* Use(std::type_index type, void* (*make)(World&), void (*destroy)(void*));

  // The working components that override one hook, in the order of creation. Those that start to work meanwhile are
  // called from the next round on.
  struct Calls {
    const unsigned hook;
    std::vector<Component*> list{}, added{};
    bool gaps = false;  // some do not work any more
    void Add(Component& component);
    void Tidy();
    void Run(void (Component::*call)());  // starts each first; null: nothing else
  };
  void Listen(Component& component);
  std::unique_ptr<Scene> MakeScene(std::string name);
  Object& Copy(const Object& source, Object& parent, Copies& copies,
               std::vector<std::pair<const Component*, Component*>>& pairs);
  void Bury(Object& object);
  void Bury(Component& component);
  void BuryDestroyed();
  void TellFocus();
  template <class Call>
  void ForEachContainer(Call call);

  std::array<Event<>, static_cast<size_t>(Phase::Count)> phases;
  std::vector<std::shared_ptr<void>> services;
  std::unordered_map<std::type_index, void*> serviceOf;
  std::unique_ptr<Scene> templates;
  std::vector<std::unique_ptr<Scene>> scenes;
  Scene* activeScene = nullptr;
  Calls starting{hooks::Start}, updating{hooks::Update}, fixedUpdating{hooks::FixedUpdate},
      lateUpdating{hooks::LateUpdate};
  std::vector<Ref<Object>> dyingObjects;
  std::vector<Ref<Component>> dyingComponents;
  std::vector<std::unique_ptr<Alive>> graves;  // destroyed, but perhaps still on the call stack
  std::mutex postMutex;
  std::vector<std::function<void()>> posted;
  double fixedRest = 0;
  long nextOrder = 0;
  int nextId = 0;
  bool focused = true, quitting = false, startingAnew = false;
};

}  // namespace lumora
