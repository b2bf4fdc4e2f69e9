#pragma once
#include <string>
#include <vector>

#include "sdk/monitoring/window/scene_objects_pool.h"

namespace lumora {

class SdkRuntime;

// One page of the console. Each has a template monitoring/tabs/NAME among the built-in resources, which takes its frame
// from monitoring/Column (texts and rows below each other) or monitoring/List (an InfiniteScrollView). The rows that it
// has its pool copy lie below an inactive child, "Rows".
class MonitoringTab : public Component {
 public:
  static constexpr const char *MUTATION_COLOR = "#008000ff", *EXPERIMENT_COLOR = "#800080ff";

  Ref<Object> root;  // takes what Spawn makes

  void Connect(SdkRuntime& sdk, SceneObjectsPool& pool);  // by the window, before anything else
  virtual void Initialize() {}                            // once, when the window is made
  virtual void Open() = 0;                                // shows what the SDK says now
  virtual void Close();                                   // gives back what was spawned

  void Describe(Fields& fields) override { fields("root", root); }

 protected:
  SdkRuntime& Sdk() const { return *sdk; }
  SceneObjectsPool& Pool() const { return *pool; }

  // From the pool, as the last child of the root. It goes back when the tab closes.
  template <std::derived_from<PoolObject> T>
  T& Spawn() {
    const Ref<T> spawned = pool->GetObject<T>();
    Place(*spawned);
    return *spawned;
  }
  TextSceneObject& CreateText(std::string text);  // may have tags

 private:
  void Place(PoolObject& spawned);

  SdkRuntime* sdk = nullptr;
  SceneObjectsPool* pool = nullptr;
  std::vector<Ref<PoolObject>> spawnedObjects;
};

}  // namespace lumora
