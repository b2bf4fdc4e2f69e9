#pragma once
#include <functional>
#include <memory>
#include <typeindex>
#include <vector>

#include "base/event.h"
#include "engine/time/tween.h"
#include "puzzle/core/board/grid.h"
#include "puzzle/view/animatable_view.h"

namespace lumora {

namespace puzzle {
class GameBoardCollectableTarget;
class GameBoardResults;
class Match3Slot;
class IAction;
struct DestroyDirectChipsAction;
struct Match3Level;
}  // namespace puzzle

class BoostOverlay;
class Camera;
class Container;
class Injector;
class Match3FieldView;
class ViewFactory;
struct IAnimationFactory;

struct CameraSettings {
  Ref<Camera> camera;
  float maxScale = 1.25f;  // how far small boards are magnified
};

// The board on the screen, as its controller sees it.
class IMatch3FieldMediator : public Interface {
 public:
  // Everything the player does on the board.
  Event<const std::shared_ptr<puzzle::IAction>&> ActionApplied;
  bool DrawDebugInfo = false;

  struct Setup {
    Match3FieldView& boardParent;
    CameraSettings cam;
    Object* fieldBounds = nullptr;  // the rectangle of the user interface that the board fills
    Object* gameBoardUI = nullptr;  // the panels around it
    BehaviourPool& behaviourPool;
    std::shared_ptr<const puzzle::Match3Level> levelInfo;
    bool shouldInitializePool = true;
  };
  virtual void Initialize(const Setup& setup) = 0;
  virtual void InitGrid(bool shouldCreateOutline) = 0;

  // Plays one batch of results; `finished` is called from a later frame or a later step of this one, whatever happens
  // to the animations.
  virtual void PlayActionResult(const puzzle::GameBoardResults& results, std::function<void()> finished) = 0;
  virtual bool IsAnimating() const = 0;

  // While there is a filter, only the kinds of action in it may be applied.
  virtual bool ActionsFiltered() const = 0;
  virtual bool ActionCanBeApplied(std::type_index action) const = 0;

  virtual void DoUpdate() = 0;      // input
  virtual void DoLateUpdate() = 0;  // camera
  virtual void OnDestroy() = 0;     // ends the board, with all that it shows

  // For tools, once a frame: a drag with the second mouse button becomes one action that hits the cells it has passed.
  virtual void HandleDestroyChipsInputCheat() = 0;
};

class Match3FieldMediator final : public IMatch3FieldMediator, public IAnimatableView {
 public:
  Match3FieldMediator();
  ~Match3FieldMediator() override;
  void Inject(Injector& needs);

  void Initialize(const Setup& setup) override;
  void InitGrid(bool shouldCreateOutline) override;
  void PlayActionResult(const puzzle::GameBoardResults& results, std::function<void()> finished) override;
  bool IsAnimating() const override { return batch.IsPlaying(); }
  void DoUpdate() override;
  void DoLateUpdate() override;
  void OnDestroy() override;
  void HandleDestroyChipsInputCheat() override;

  void InitBoosterButtons();  // lets the buttons of the star meter act

  void ApplyActionsFilter(std::vector<std::type_index> actions) { actionsFilter = std::move(actions); }
  void ClearActionsFilter() { actionsFilter.clear(); }  // both unused in this game
  bool ActionsFiltered() const override { return !actionsFilter.empty(); }
  bool ActionCanBeApplied(std::type_index action) const override;

  Vec2Int FieldSize() const override { return {viewSlots.Width(), viewSlots.Height()}; }
  Vec3 SlotPositionToWorldPosition(Vec2Int slot) const override;
  Match3SlotView* ScreenPositionToSlot(Vec2 screen) const;  // null outside the board
  Vec2 WorldLeftBotCorner() const override { return worldLeftBotCorner; }
  Vec2 WorldRightTopCorner() const override { return worldRightTopCorner; }
  Match3SlotView* GetSlotViewByCoord(int x, int y) const override;
  float CellWidth() const { return cellSize.x; }   // unused in this game
  float CellHeight() const { return cellSize.y; }  // unused in this game

  ChipViewContainer* CreateMatch3ChipView(const puzzle::Match3Chip* chip, Object& parent, Vec2Int slot) override;
  void DestroyMatch3ChipView(ChipViewContainer* chipView) override;
  void CreateSlotComponentView(puzzle::SlotComponent& component, Match3SlotView& slotView, Vec2Int slot) override;
  BehaviourPool& Pool() const override { return *pool; }

  Object& FieldLayer() const override;
  Object& EffectLayer() const override;
  Image* OverlayLayer() const override { return overlayLayer.Get(); }
  Object* UILayer() const override { return gameBoardUI.Get(); }
  ScoresPanel* GetScoresPanel() const override;
  Object* BoostsOverlay() override;
  BoostsButtons* GetBoostsButtons() override;
  World& GetWorld() const override;

 private:
  void AdjustCamera();
  void FindCellSize();
  void MakeAnimationFactory();
  Match3SlotView& CreateMatch3SlotView(puzzle::Match3Slot* slot, Vec2Int place);
  void DrawOutline(Match3SlotView& slot);
  void FinishBatch();
  void WatchBatch();

  std::shared_ptr<Container> container;
  std::shared_ptr<IAnimationFactory> animationFactory;
  std::shared_ptr<const puzzle::Match3Level> levelInfo;
  std::vector<const puzzle::GameBoardCollectableTarget*> targets;
  std::unique_ptr<ViewFactory> viewFactory;

  // --- the scene
  Ref<Match3FieldView> boardParent;
  Ref<BehaviourPool> pool;
  Ref<Camera> camera;
  Ref<Object> fieldBounds, gameBoardUI;
  Ref<Image> overlayLayer;
  Ref<BoostOverlay> boostOverlay;
  Ref<BoostsButtons> boostsButtons;
  float maxScale = 1.25f;
  float camPrevAspect = 0;

  // --- the grid
  Vec2 cellSize;
  Vec2 worldLeftBotCorner, worldRightTopCorner;
  puzzle::Grid<Ref<Match3SlotView>> viewSlots;
  bool inited = false, gridInited = false;

  std::vector<std::type_index> actionsFilter;
  std::shared_ptr<puzzle::DestroyDirectChipsAction> directDestroy;  // while it is being dragged
  Vec2 draggedTo;
  Tween batch;
  std::function<void()> batchFinished;
  double batchEnds = 0;  // as the rules have planned it
};

}  // namespace lumora
