#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/drawable.h"
#include "story/map/objects/object_models.h"

namespace lumora {

class GameConfigModel;
class Material;
class OutdoorStateMachine;

const GameConfigModel& GameConfigOf(const IServices* services);  // an empty one until the map has its own

// Shows a map object. The object's states drive it through these operations only; each begins with Initialize().
class BaseObjectView : public Component {
 public:
  void Activate(IServices& services, const MapObjectModel& model, OutdoorStateMachine& outdoors);  // may be repeated
  // Makes this the look that it shows. The object owns both.
  virtual void Initialize(const BaseObjectUpgradeModel& look, const MapObjectModel& model);
  virtual void UpdateToModel(const MapObjectModel&) {}  // flip and sorting
  virtual void ProcessView() {}                         // once a frame

  // --- what the object is doing
  virtual void PlayDefaultView() {}
  virtual void PlayTileMap() {}  // a modifier at rest
  virtual void PlayEditorView() {}
  virtual void PlayChangeSkinView() { PlayDefaultView(); }
  virtual void StopChangeSkinView() { PlayDefaultView(); }
  virtual void PlayUpgradeAnimatedView(bool /*beginAnimation*/) {}  // a 3D object has a second half
  virtual void StopUpgradeAnimatedView() {}
  virtual void PlayInteractionStartView() {}  // of a 3D object
  virtual void PlayInteractionEndView() {}
  virtual void PlayOutsideView() {}
  virtual void DestroyOutsideView() {}
  virtual void PlayMask() {}  // while it is used
  virtual void StopMask() {}
  virtual void HideView(bool /*hidden*/) {}
  virtual bool IsViewHidden() const { return false; }

  // --- animations
  virtual void PlayAnimation(int /*trackIndex*/, const std::string& /*name*/, bool /*isLoop*/) {}
  virtual void StopAnimation() {}
  // Asked for in every frame until it calls back, from within, near the start of the animation that runs.
  virtual void PlayReversedAnimation(const std::function<void()>& /*completeAction*/, float /*newTime*/) {}
  virtual std::optional<ObjectAnimationState> GetAnimationState() const { return std::nullopt; }
  virtual void SetAnimationState(const ObjectAnimationState&) {}
  virtual std::vector<std::string> GetAnimationNames() const { return {}; }
  Event<> OnAnimationCompleteAction;  // of what was started last; never of a loop
  Event<> OnAnimationCompleteLoopAction;

  // --- effects
  void PlayFadeEffect(float fadeValue);  // 0 to 1
  void StopFadeEffect();
  void PlaySelectionEffect();
  void StopSelectionEffect() { StopEffectMaterial(); }

  // --- sorting
  virtual void SetSortingLayer(SortingLayer layer, int order);
  SortingLayer GetSortingLayerID() const { return currentSortingLayerID; }
  int GetSortingOrderOnLayer() const { return currentSortingOrder; }
  Event<SortingLayer, int> OnSetSortLayer;

 protected:
  const GameConfigModel& Config() const { return GameConfigOf(appServices); }
  Object& CreateChildSceneObject(std::string name) const;
  virtual void SetupEffectMaterial(const std::shared_ptr<Material>&) {}
  virtual void StopEffectMaterial() {}
  virtual void SetupEffectProperty(std::string_view /*name*/, float /*value*/) {}
  virtual void StopEffectProperty(std::string_view /*name*/) {}

  IServices* appServices = nullptr;
  OutdoorStateMachine* outdoorController = nullptr;
  const MapObjectModel* targetModel = nullptr;
  const BaseObjectUpgradeModel* upgradeModel = nullptr;
  std::string updateId, prevUpdateId;  // of the looks of the last two calls of Initialize()

 private:
  SortingLayer currentSortingLayerID;
  int currentSortingOrder = 0;
};

}  // namespace lumora
