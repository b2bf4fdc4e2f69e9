#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "story/map/save_lock.h"

namespace lumora {

class IPlayerProfileManager;
class WorldInitializer;
struct IServices;

// The root of a map's floors, rooms, objects and people. While it works, what stands lower on the screen is drawn in
// front.
class IsometricWorld final : public Component, public IWorldSaveLock {
 public:
  // Each activates all that lies below, and then completes the services' injection.
  void StartWorldWithProgress(IServices& services);
  void StartEditorPlayWorld(IServices& services);  // without bundles: placeholders stand in the scene
  void StartEditorWorld(IServices& services);      // without progress
  WorldInitializer* GetWorldInitializer() const { return initializer.get(); }  // null before

  void SetSaveLocked(bool locked) override;
  void ClearRequestedSaves() override;

  void Enabled() override;
  void Disabled() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void LockRooms(IServices& services) const;
  void StartWorld(IServices& services, std::shared_ptr<WorldInitializer> chosen);

  std::shared_ptr<WorldInitializer> initializer;
  Vec3 otherSortAxis;
};

// Beside the world: the rooms that are locked until the story opens them. All others begin open.
//
//   {"class": "LockedRooms", "rooms": ["r01_attic"]}
class LockedRooms final : public Component {
 public:
  std::vector<std::string> rooms;
  void EnterInto(IPlayerProfileManager& profile) const;  // those that have no entry yet

  void Describe(Fields& fields) override { fields("rooms", rooms); }
  void CheckContent(ContentCheck& check) const override;
};

}  // namespace lumora
