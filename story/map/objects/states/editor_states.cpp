/*
 * While the world is not playing, these states redraw a map object after each edit and show
 * whether it is selected. The base state listens to both events, shows the current look first and
 * then lets OnEdited() do what its kind needs. A changed flip goes through ApplyFlip(), which
 * moves the footprint too.
 */
#include "story/map/objects/states/editor_states.h"

#include <algorithm>

#include "engine/geometry/collider.h"
#include "engine/objects/world.h"
#include "story/groundwork/event_dispatcher.h"
#include "story/groundwork/services.h"

namespace lumora {

void BaseEditorState::StartState() {
  AbstractObjectState::StartState();
  selection = object.AppServices()->Dispatcher->AddEventListener<UpgradableMapObject*>(
      EditorEventType::MapObjectEditorSelect, [this](UpgradableMapObject* selected) {
        // Each listening object hears of the selection, so picking one, or null, clears the effect
        // on the others.
        selected == &object ? view.PlaySelectionEffect() : view.StopSelectionEffect();
      });
  edits = object.OnUpdatedInEditor.On([this] {
    Show(object.CurrentLook());  // its list may have grown, and moved
    OnEdited();
  });
}

void BaseEditorState::ProcessState() { MarkExit(object.GetWorld().isPlaying); }

bool BaseEditorState::ApplyFlip() {
  if (object.model.flip == isObjectFlipped) return false;
  // The model already holds the new flip, but the place was taken with the old one. Placed with
  // false and now true, it goes back to false for LeavePlace(), then to true for FindPlace().
  object.model.Set(&MapObjectModel::flip, isObjectFlipped);
  object.LeavePlace();
  isObjectFlipped = !isObjectFlipped;
  object.model.Set(&MapObjectModel::flip, isObjectFlipped);
  object.FindPlace();
  return true;
}

void EditorObjectState::StartState() {
  BaseEditorState::StartState();
  view.StopSelectionEffect();
  // One hidden look in the list is enough to turn the obstacle off.
  EnableWalkAreaCollider(object.model.shouldGenerateObstacle &&
                         std::ranges::none_of(object.upgradeList, &BaseObjectUpgradeModel::isHidden));
  view.PlayEditorView();
  Redraw();
}

void EditorObjectState::OnEdited() {
  if (!ApplyFlip()) {
    object.FindPlace();
  } else if (auto* outline = object.Owner().Get<PolygonCollider>()) {
    // Mirrors the outline at x = 0, so (3, 1) becomes (-3, 1).
    for (auto& path : outline->paths)
      for (Vec2& point : path) point.x = -point.x;
  }
  Redraw();
}

void EditorObjectState::Redraw() {
  view.PlayDefaultView();
  object.UpdateToModel();
  RebuildHitArea();
}

void EditorObjectState::EndState() {
  EnableWalkAreaCollider(true);
  view.StopSelectionEffect();
}

void EditorModifierState::StartState() {
  BaseEditorState::StartState();
  view.PlayTileMap();
}

void EditorModifierState::OnEdited() {
  view.PlayTileMap();
  if (ApplyFlip()) object.UpdateToModel();
}

}  // namespace lumora
