/*
 * Puts the rows that a tab takes from the shared pool under its root, and hands them back when it
 * closes. Connect has to come before any spawning, as it sets the pool.
 */
#include "sdk/monitoring/window/monitoring_tab.h"

#include <utility>

namespace lumora {

void MonitoringTab::Connect(SdkRuntime& itsSdk, SceneObjectsPool& itsPool) {
  sdk = &itsSdk;
  pool = &itsPool;
  for (PoolObject* const sample : Owner().All<PoolObject>(Include::Inactive)) pool->InitPool(*sample, *root);
}

void MonitoringTab::Place(PoolObject& spawned) {
  Object& object = spawned.Owner();
  object.SetParent(root.Get());
  object.SetSiblingIndex(root->ChildCount());
  spawnedObjects.emplace_back(spawned);
}

TextSceneObject& MonitoringTab::CreateText(std::string text) {
  TextSceneObject& made = Spawn<TextSceneObject>();
  made.SetValue(std::move(text));
  return made;
}

void MonitoringTab::Close() {
  // The member list is emptied before the first row goes back; rows that have become null since
  // are skipped.
  for (const Ref<PoolObject>& object : std::exchange(spawnedObjects, {}))
    if (object) pool->ReturnObject(*object);
}

}  // namespace lumora
