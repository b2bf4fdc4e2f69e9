#pragma once
#include <memory>

#include "engine/objects/object.h"
#include "puzzle/level/action_script.h"

namespace lumora {

namespace puzzle {
struct Match3Level;
}
class Animator;
class BehaviourPool;
class Camera;
class Container;
class Match3Controller;
class Match3FieldView;
class Template;
class Texture;

class TutorialHandView final : public Component {
 public:
  void Show();
  void Hide();
  void Click();
  void Describe(Fields& fields) override;

 private:
  Ref<Animator> animator;
  bool isVisible = false;
};

// A real board, far from the level's own, that plays a script again and again into a texture. It has a container of its
// own, in which nothing is heard and no signal leaves; its level cannot end. It goes with the scene, if not before.
class TutorialDemo final : public Component {
 public:
  static TutorialDemo& Begin(Container& parent, const Template& stage, std::shared_ptr<puzzle::Match3Level> level,
                             puzzle::Actions actions);

  const std::shared_ptr<Texture>& Picture() const;
  int Passes() const { return passes; }  // that are over; for tests
  bool isPlayingTutorial = true;         // switch it off, and it ends after the action under way

  void Describe(Fields& fields) override;
  void Destroyed() override;

 private:
  void CreateRenderTexture();
  Routine StartTutorialLoop();
  Routine PlayPass();
  Match3Controller& StartBoard();

  Ref<Match3FieldView> fieldView;
  Ref<Camera> innerCamera;
  Ref<TutorialHandView> handView;
  Ref<BehaviourPool> pool;
  std::shared_ptr<Template> puzzleCoreController_template;

  std::shared_ptr<Container> container, board;  // the board's is new for each pass
  std::shared_ptr<puzzle::Match3Level> fieldLevel;
  puzzle::Actions actions;
  int passes = 0;
};

}  // namespace lumora
