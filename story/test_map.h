#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/json.h"
#include "framework/testing.h"
#include "story/map/isometric_world.h"
#include "story/map/map_navigation.h"
#include "story/map/objects/map_object.h"
#include "story/map/rooms/map_group.h"
#include "story/map/world_service.h"
#include "story/shell/app_services.h"

namespace lumora {

class GameInputController;
struct IStoryService;

// For tests: a small map that plays, without a story. It is test_map/Cottage.json; x runs to the right here.
//
//   16  ......            the "loft", on the second floor
//   15  .k....            k "chest"
//   13  ....^.            ^ and v: the ends of the "stairs" s
//   10  ....s.::::::
//    9  ....s.::::::      the "hall", and the locked "pantry" : with its "barrel" b
//    8  .cr.v.:::b::      c "chair", r "rug"
//    7  .rr...::::::
//    5  ##D###::::::      D "door", # "wall" and "long wall"
//    3  .....p.p....      the "garden", out of doors; "left pot" and "right pot" share the tag "pots"
//    2  .........m..
//    0  .........mmm      the modifier "bed"
//
// Most objects come from the template "Thing", with the look "worn" and its children "green" and "brown".
class TestMapScene {
 public:
  TestMapScene();
  ~TestMapScene();

  // --- before it is loaded
  std::vector<ZipFile> files;  // the built-in resources; the sprites are "grass" and "planks"
  ModuleLibraries modules;
  Json scene;
  void Add(const std::string& document);  // one more object below the world
  // A "Thing" with this id, and more of its model:  AddThing("stool", R"("cellPosition": [3, 7])")
  void AddThing(const std::string& id, const std::string& model);
  void AddEntryPoint();  // for those who load the scene as the game does

  // Ends the game that runs, without a word, and starts the map with what was saved.
  void Load(void (IsometricWorld::*start)(IServices&) = &IsometricWorld::StartWorldWithProgress);
  void Launch();           // the same, without loading the scene
  std::string Mistakes();  // what the content check says, a line for each

  // --- then
  static constexpr double Frame = 1.0 / 32;
  void Wait(double seconds = Frame);
  MapGroup& Room(const std::string& id) const;
  template <class T = MapObject>
  T& Thing(const std::string& id) const {  // activated or not
    return dynamic_cast<T&>(FindThing(id));
  }
  MapNavigationService& Navigation() const { return *services->MapNavigation; }
  Vec3 Middle(Vec3Int cell) const { return Navigation().CellToWorldInterpolated(cell.ToVec3() + Vec3(0.5f, 0.5f)); }

  std::unique_ptr<TestProject> game;
  std::shared_ptr<AppServices> services;
  Ref<IsometricWorld> map;
  std::shared_ptr<GameInputController> input;
  std::shared_ptr<IStoryService> storyService;  // without people's templates
  int saves = 0;                                // of the profile, so far

 private:
  struct Profile;
  UpgradableMapObject& FindThing(const std::string& id) const;

  std::shared_ptr<Profile> profile;
};

}  // namespace lumora
