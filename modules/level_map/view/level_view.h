#pragma once
#include <memory>
#include <string>

#include "engine/services/container.h"
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"
#include "modules/level_map/map_configuration.h"

namespace lumora {

// A level as a view of the map shows it.
struct MapLevelViewEntity {
  std::shared_ptr<MapLevelConfigEntity> LevelConfigEntity;
  LevelStatus Status = LevelStatus::Locked;
  std::string RewardId;
  Level PlayableLevel;
};

// The button of a level. Which template it stands on tells the level's status. A template in the world needs a
// SimpleButton on its top; one of the user interface binds its button to OnClick.
class LevelView final : public Component {
 public:
  Ref<Text> label;                           // the level's number
  std::string popupId;                       // what a press opens, unless the level is locked
  std::string cameraName;                    // goes to the newest level; empty where the view has none to move
  Event<const MapLevelViewEntity&> Clicked;  // comes first, also for a locked one

  void SetLevel(MapLevelViewEntity level);
  const MapLevelViewEntity& Entity() const { return entity; }
  void OnClick();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Refuse();
  void PlaceCamera() const;
  Routine GlideOnce();

  MapLevelViewEntity entity;
  PopupOpener popups;
  std::shared_ptr<IPopupViewManager> popupManager;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<ICameraViewManager> cameraManager;
};

}  // namespace lumora
