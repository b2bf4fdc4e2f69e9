#pragma once
#include <memory>
#include <optional>

#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/views.h"
#include "modules/level_map/map_configuration.h"
#include "modules/level_map/map_regions_manager.h"

namespace lumora {

struct RegionViewEntity {
  std::shared_ptr<lumora::MapRegionConfigEntity> MapRegionConfigEntity;
  lumora::RegionStatus RegionStatus = lumora::RegionStatus::None;
  std::optional<lumora::RegionStatus> AfterCelebration =
      {};  // what is saved once the player has seen it; none: nothing
};

// A region of the map. One whose last level was just won celebrates once.
class RegionView final : public Component {
 public:
  Ref<Text> label;  // gets the region's number behind its words
  Ref<Text> regionName;
  Ref<Image> picture;  // shows that of its index
  std::vector<std::shared_ptr<Sprite>> pictures;
  Ref<Object> lock;   // over a region that nobody has reached
  Ref<Object> check;  // over one that is finished and closed; may be missing
  Ref<Button> button;
  Ref<Object> levels;                             // the place of its levels, where they stand within it
  std::shared_ptr<Template> completionAnimation;  // with a text, which appears and fades
  Event<const RegionViewEntity&> Clicked;

  void Set(RegionViewEntity region);
  const RegionViewEntity& Entity() const { return entity; }
  void OnRegionCompleted();
  // What a button in the template calls, in this order: the map that the second asks for depends on the first.
  void ClickHandler() { Clicked.Fire(entity); }
  void RequestLevels();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Routine Celebrate();  // one after the other
  bool IsAnyCelebrating() const;

  RegionViewEntity entity;
  bool isCelebrating = false;
  std::shared_ptr<Container> container;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IPopupViewManager> popupManager;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<MapRegionsManager> regions;
};

// Scrolls a list of regions to the one that celebrates, or else to that which was played, or to the last one reached.
void ScrollToRegion(Object& list, int playedRegion);

}  // namespace lumora
