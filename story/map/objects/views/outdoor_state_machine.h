#pragma once
#include <array>
#include <vector>

#include "story/groundwork/state_machine_manager.h"
#include "story/map/objects/views/render_models.h"

namespace lumora {

class UpgradableMapObject;
struct IServices;

// Crossfades an object between its look from inside and its look from outside; in an editor it shows one of them.
// Render models are entered by what they belong to:
//
//   Indoor          fades out as the outside comes, and then takes its outside picture
//   Outdoor         fades in
//   Default         is there from inside, and fades in anew with its outside picture
//   IndoorOutdoor   is always there
class OutdoorStateMachine final : public IStateMachine {
 public:
  void Initialize(IServices& services, UpgradableMapObject& object);

  // A model must stay until it is removed, or as long as the object.
  void AddRenderer(ObjectViewState state, IViewRenderModel& model);  // once
  void RemoveRenderer(ObjectViewState state, const IViewRenderModel& model);
  void Refresh();  // shows now what the view has changed
  void SkipCrossfade();

  std::string Group() const override { return "OutdoorStateMachine"; }
  void Process() override;
  ObjectViewState State() const { return currentStateType; }
  Event<ObjectViewState> OnStateChangedAction;

 private:
  void Enter(ObjectViewState state);
  bool Crossfade();  // false once nothing of the outside is left
  void UpdateOutsideValue();
  void Show(ObjectViewState entered, ObjectViewState as);
  void SetAlpha(ObjectViewState entered, float alpha);
  std::vector<IViewRenderModel*>& Under(ObjectViewState state) { return renderers[static_cast<size_t>(state)]; }

  IServices* appServices = nullptr;
  Ref<UpgradableMapObject> uObject;
  Subscription updates;
  std::array<std::vector<IViewRenderModel*>, 6> renderers;
  ObjectViewState currentStateType = ObjectViewState::Default;
  bool isShownFromOutside = false, outdoorPreviewModeLast = false, isIndoorRendererVisible = true;
  float transitionTime = 0, outsideProgressValue = 0, outsideAlpha = 0;
};
}  // namespace lumora
