#pragma once
#include "base/interface.h"
#include "engine/geometry/math.h"
#include "puzzle/core/board/vec2int.h"

namespace lumora {

namespace puzzle {
class Match3Chip;
class SlotComponent;
}  // namespace puzzle

class BehaviourPool;
class BoostsButtons;
class ChipViewContainer;
class Image;
class Match3SlotView;
class Object;
class ScoresPanel;
class World;
using puzzle::Vec2Int;

// The board on the screen, as its animations and the builders of its views see it.
class IAnimatableView : public Interface {
 public:
  // --- places: cell (0, 0) lies at the bottom left
  virtual Vec2Int FieldSize() const = 0;
  virtual Vec3 SlotPositionToWorldPosition(Vec2Int slot) const = 0;
  virtual Vec2 WorldLeftBotCorner() const = 0;
  virtual Vec2 WorldRightTopCorner() const = 0;

  // --- cells; null outside the board. Holes have a view as well, see IsEmpty.
  virtual Match3SlotView* GetSlotViewByCoord(int x, int y) const = 0;
  Match3SlotView* GetSlotViewBySlot(Vec2Int slot) const { return GetSlotViewByCoord(slot.X, slot.Y); }

  // --- views
  // What shows this piece, at the place of the given cell. Null without a piece.
  virtual ChipViewContainer* CreateMatch3ChipView(const puzzle::Match3Chip* chip, Object& parent, Vec2Int slot) = 0;
  // Gives the container and all that is active in it back to the pool.
  virtual void DestroyMatch3ChipView(ChipViewContainer* chipView) = 0;
  virtual void CreateSlotComponentView(puzzle::SlotComponent& component, Match3SlotView& slotView, Vec2Int slot) = 0;
  virtual BehaviourPool& Pool() const = 0;

  // --- layers
  virtual Object& FieldLayer() const = 0;           // the cells and pieces
  virtual Object& EffectLayer() const = 0;          // above them
  virtual Image* OverlayLayer() const = 0;          // darkens the board while chosen cells are lifted above it
  virtual Object* UILayer() const = 0;              // the panels around the board
  virtual ScoresPanel* GetScoresPanel() const = 0;  // the goals; null when the scene has none
  virtual Object* BoostsOverlay() = 0;              // where the effects of the star meter's boosters show
  virtual BoostsButtons* GetBoostsButtons() = 0;

  virtual World& GetWorld() const = 0;
};

}  // namespace lumora
