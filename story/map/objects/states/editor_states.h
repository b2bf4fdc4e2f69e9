#pragma once
#include "story/map/objects/states/object_state.h"

// The states of a map object while the engine is not playing. They follow the editor's selection, which is the event
// MapObjectEditorSelect with an UpgradableMapObject* that may be null, and the edits that the object tells of.
namespace lumora {

class BaseEditorState : public AbstractObjectState {
 public:
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
  void ProcessState() override;

 protected:
  virtual void OnEdited() = 0;
  bool ApplyFlip();  // moves its footprint; false when the flip is as it was

 private:
  bool isObjectFlipped = object.model.flip;
  Subscription selection, edits;
};

class EditorObjectState final : public BaseEditorState {
 public:
  using BaseEditorState::BaseEditorState;
  void StartState() override;
  void EndState() override;

 private:
  void OnEdited() override;
  void Redraw();
};

class EditorModifierState final : public BaseEditorState {
 public:
  using BaseEditorState::BaseEditorState;
  void StartState() override;

 private:
  void OnEdited() override;
};

}  // namespace lumora
