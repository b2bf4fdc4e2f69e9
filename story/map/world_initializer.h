#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"
#include "story/map/objects/object_models.h"
#include "story/map/rooms/group_model.h"

// Three ways to bring a map's scene to life.
namespace lumora {

class MapGroup;
class UpgradableMapObject;

// Also saves the progress of rooms and objects, or holds that back while it is locked.
class WorldInitializer : public Alive {
 public:
  WorldInitializer(IServices& services, Component& host) : services(services), host(host) {}
  virtual void Initialize() = 0;

  bool SaveLocked() const { return saveLocked; }
  void SetSaveLocked(bool locked);  // unlocking writes what was held back, the rooms first
  void ClearRequestedSaves() { requestedGroups = requestedObjects = false; }

 protected:
  template <class T>
  void DefaultActivate();  // all that lie below the host
  void SaveGroups();
  void SaveObjects();

  IServices& services;
  Component& host;
  std::vector<Ref<MapGroup>> groupsOnScene;
  std::vector<Ref<UpgradableMapObject>> mapObjectsOnScene;

 private:
  bool saveLocked = false, requestedGroups = false, requestedObjects = false;
};

// The game's. A locked room with a "placeholderPath" shows that template until its objects show; they are activated in
// the frame after it has been opened. An object outside every room never is. Every change of progress is saved.
class BundleWorldInitializer : public WorldInitializer {
 public:
  using WorldInitializer::WorldInitializer;
  void Initialize() override;

 protected:
  virtual void ShowPlaceholder(MapGroup& group);
  virtual void AddObject(UpgradableMapObject& object);
  virtual bool IsObjectOf(const UpgradableMapObject& object, const MapGroup& opened) const;
  virtual Wait BeforeObjectsCome() const { return NextFrame(); }

 private:
  void AddGroup(MapGroup& group, std::shared_ptr<MapGroupProgressModel> progress);
  void OnGroupChanged(MapGroup& group);
  Routine AddObjectsOf(Ref<MapGroup> group);
  MapGroup* GroupUnder(const UpgradableMapObject& object) const;

  ObjectProgressMap objectProgress;
  std::map<const ISerializableModel*, Subscription> saving;
  bool initializationIsActive = false;
};

// For a scene that is played without bundles: it holds its placeholders, and the objects of a locked room are hidden.
class EditorPlayWorldInitializer final : public BundleWorldInitializer {
 public:
  using BundleWorldInitializer::BundleWorldInitializer;

 private:
  void ShowPlaceholder(MapGroup& group) override;
  void AddObject(UpgradableMapObject& object) override;
  bool IsObjectOf(const UpgradableMapObject& object, const MapGroup& opened) const override;
  Wait BeforeObjectsCome() const override { return EndOfFrame(); }
};

// Activates everything, without progress.
class EditorWorldInitializer final : public WorldInitializer {
 public:
  using WorldInitializer::WorldInitializer;
  void Initialize() override;
};

}  // namespace lumora
