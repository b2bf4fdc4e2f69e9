#pragma once
// For tests of the board on the screen.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/draw/drawing.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/signals.h"
#include "framework/silent_audio.h"
#include "puzzle/core/board/level.h"
#include "puzzle/pieces/pieces.h"
#include "puzzle/view/animation_factory.h"
#include "puzzle/view/board/slot_view.h"
#include "puzzle/view/match3_controller.h"

namespace lumora {

// Every change shows at once.
struct NoAnimations : IAnimationFactory {
  BaseAnimation* Create(const puzzle::ViewResult&) override { return nullptr; }
};

// A level on a screen that nobody sees. Frames are stepped by hand:
//
//   TestBoard board(puzzle::GenerateTestLevel("PlainLevel_5x5"));
//   board.Tap({2, 3});
//   board.Rest();
class TestBoard {
 public:
  static constexpr double Frame = 1.0 / 60;
  static constexpr const char* Slot = R"({"name": "Slot", "components": [{"class": "Match3SlotView"}]})";
  using Bindings = std::function<void(Container& scene)>;
  static void GameAnimations(Container& scene);  // such a binding

  // Pieces and cells look as plain as can be; `bind` may add services, such as the animations.
  explicit TestBoard(std::shared_ptr<puzzle::Match3Level> level, const Bindings& bind = {},
                     const char* slotTemplate = Slot)
      : TestBoard(std::move(level), bind, std::make_shared<World>(), false) {
    AddPlainViews(slotTemplate);
  }
  // The same with the views and the panels of the game, whose content must have been built. As in the game, levels may
  // follow each other in one world, which need not load everything again; each must be left first.
  static TestBoard WithContent(std::shared_ptr<puzzle::Match3Level> level, const Bindings& bind = {},
                               std::shared_ptr<World> world = WorldWithContent()) {
    return TestBoard(std::move(level), bind, std::move(world), true);
  }
  static std::shared_ptr<World> WorldWithContent();

  void Register(const std::string& view);
  void RegisterView(const std::string& className, const std::string& fields = R"("enabled": true)");

  void Step(double seconds = Frame) { world.Step(seconds); }
  // Until the board takes the next tap. False when it does not within a minute of game time.
  bool Rest();
  // Touches a cell for one frame.
  void Tap(Vec2Int slot);
  void Leave();  // as when the scene is unloaded; only the world stays
  void End();    // as in a tutorial, which plays the next one on the same stage
  Match3FieldMediator& Field() { return static_cast<Match3FieldMediator&>(*controller->FieldMediator()); }
  puzzle::Match3GameBoard& Board() { return controller->GetCore().GameBoard(); }

 private:
  const std::shared_ptr<World> sharedWorld;

 public:
  World& world = *sharedWorld;
  std::shared_ptr<Container> container = Container::New();
  Match3Controller* controller = nullptr;
  BehaviourPool* pool = nullptr;

 private:
  TestBoard(std::shared_ptr<puzzle::Match3Level> level, const Bindings& bind, std::shared_ptr<World> place,
            bool withContent);
  void AddPlainViews(const char* slotTemplate);

  static constexpr const char* Scene = R"({
    "name": "Board",
    "children": [
      {"name": "Camera", "components": [{"class": "Camera", "isMain": true}]},
      {"name": "Field", "components": [{"class": "Match3FieldView", "field": "Field/Cells", "effectsLayer": "Field/Effects"}],
       "children": [{"name": "Cells"}, {"name": "Effects"}]},
      {"name": "Pool", "components": [{"class": "BehaviourPool"}]},
      {"name": "Canvas", "components": [{"class": "Canvas", "mode": "Camera", "referenceSize": [1080, 1920]}],
       "children": [{"name": "Bounds", "rect": {"anchors": [0, 0, 1, 1], "position": [0, -100], "size": [-80, -600]}},
                    {"name": "Goals", "rect": {"anchors": [0.5, 1, 0.5, 1], "position": [0, -100]},
                     "components": [{"class": "ScoresPanel", "originalItemSceneObject": "Canvas/Goals/Item"}],
                     "children": [{"name": "Item", "rect": {}, "components": [{"class": "ScoreItemZudaDer"}]}]}]},
      {"name": "Player", "components": [{
        "class": "Match3Controller", "boardParent": "Field", "cam": "Camera", "fieldBounds": "Canvas/Bounds",
        "gameBoardUI": "Canvas", "behaviourPool": "Pool"}]}
    ]})";
  static constexpr const char* GameScene = R"({
    "name": "Board",
    "children": [
      {"name": "Camera", "components": [{"class": "Camera", "isMain": true, "background": "#6b9ec7"}]},
      {"name": "Field", "components": [{
        "class": "Match3FieldView", "field": "Field/Cells", "effectsLayer": "Field/Effects", "overlayLayer": "Shade/Image"}],
       "children": [{"name": "Cells", "components": [{
          "class": "FieldScaler", "viewSettings": "UI/GameScreen/FieldSettings"}]}, {"name": "Effects"}]},
      {"name": "Shade", "template": "UI/GameScreen/Shade"},
      {"name": "Pool", "components": [{"class": "BehaviourPool"}]},
      {"name": "Canvas", "template": "UI/GameScreen/Panels"},
      {"name": "Player", "components": [{
        "class": "Match3Controller", "boardParent": "Field", "cam": "Camera", "fieldBounds": "Canvas/Bounds",
        "gameBoardUI": "Canvas", "behaviourPool": "Pool"},
        {"class": "HintGiver"}, {"class": "OverlayKeeper"}]}
    ]})";
  static constexpr const char* Chip = R"({
    "name": "Chip", "components": [{"class": "ChipViewContainer", "container": "Visual"}],
    "children": [{"name": "Visual"}]})";
};

}  // namespace lumora
