// The states in which a person has to do with a map object.
#include <algorithm>
#include <tuple>

#include "story/map/map_navigation.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_states.h"
#include "story/map/people/npc_view.h"

namespace lumora {
namespace {

class NpcObjectState : public NpcBaseState {
 public:
  explicit NpcObjectState(NpcContext& npc)
      : NpcBaseState(npc), object(data.targetObject), depth(object->Owner().Position().z) {}

 protected:
  // The object's mask cuts only those who use it.
  void PutBehindMask() {
    isMasked = object->model.stencilMaskRefValue != 0;
    if (isMasked) npc.parts.SetStencil(object->model.stencilMaskRefValue);
  }
  void Release() override {
    if (isMasked) npc.parts.SetStencil(0);
    if (object) object->StopInteract();
  }
  Vec2 Side() const {
    const Vec3Int side = MapNavigationService::ConvertInteractionPointToCellOffset(object->model.GetInteractionPoint());
    return Vec2(side.x, side.y);
  }
  void LookAlong(Vec2 direction) const {
    const Vec2 here = npc.view.GetCurrentCellPositonInterpolated().XY();
    const Vec3Int cell = object->model.cellPosition;
    npc.body->RotateToCell(direction == Vec2() ? Vec2(cell.x, cell.y) : here + direction * 10, {});
  }
  bool Shows(AnimatorId state) const { return npc.animator->State().Is(state); }

  const Ref<MapObject> object;
  const float depth;
  bool isMasked = false;
};

// Doors and stairs are passed in one go: the machine holds orders back meanwhile.
class NpcPassageState : public NpcObjectState {
 public:
  using NpcObjectState::NpcObjectState;

  bool ProcessState() override { return !npc.body->IsMoving(); }
  void EndState() override {
    npc.animator->SetFloat(NpcAnimator::Speed, 0);
    npc.SetDepth(0);
    data.ShiftPathPoint();
  }

 protected:
  void SetOff() {
    npc.body->moveMultiplier = 1;
    npc.animator->SetFloat(NpcAnimator::Speed, 1);
    PutBehindMask();
  }
};

struct NpcOpenDoorState final : NpcPassageState {
  using NpcPassageState::NpcPassageState;

  void StartState() override {
    if (!object->TryInteract()) return data.SetPath({});
    SetOff();
    npc.body->MoveToPoint(*data.targetPosition);
  }
  void PositionUpdateHandler(Vec3 world) override { NpcBaseState::PositionUpdateHandler({world.XY(), depth}); }
};

class NpcClimbStairsState final : public NpcPassageState {
 public:
  explicit NpcClimbStairsState(NpcContext& npc)
      : NpcPassageState(npc),
        ownLevel(object->model.floorLevel),
        farLevel(object->model.teleportationLevel),
        targetLevel(npc.model.floorLevel) {}

  void StartState() override {
    const auto* stairs = dynamic_cast<const StairsObject*>(object.Get());
    const FloorLevel from = npc.model.floorLevel;
    if (!stairs || (from != ownLevel && from != farLevel)) return;
    std::vector<Vec3> points = stairs->FindAllSplineWorldPoints();
    if (points.empty()) return;
    if (from != ownLevel) std::ranges::reverse(points);
    targetLevel = from == ownLevel ? farLevel : ownLevel;
    std::tie(foot, head) = std::minmax(points.front().y, points.back().y);

    // Whoever was sent to the stairs themselves stands at the end of the path already.
    const bool endsHere = npc.body->GetPathDistance({data.path[0]}) < 0.01f;
    SetOff();
    npc.body->MoveToPointThroughTargetPoints(endsHere ? points.back() : *data.targetPosition, points, targetLevel);
  }

  // To rise on the screen is to go back, behind the stairs and the upper floor. So a climber sorts as if at their foot,
  // and near their head with the upper floor.
  void PositionUpdateHandler(Vec3 world) override {
    npc.view.Owner().SetPosition({world.XY(), depth + std::min(0.f, foot - world.y)});
    npc.model.SetNewFloorLevel(npc.Map().IsFloorPositionValid(farLevel, Vec3(world.XY())) ? farLevel : ownLevel);
    npc.parts.SetupFloorLevelSorting(world.y > head - TallestFigure ? std::max(ownLevel, farLevel)
                                                                    : std::min(ownLevel, farLevel));
  }

  void EndState() override {
    npc.body->TeleportationToPoint(npc.view.Owner().Position().XY(), targetLevel);
    npc.model.Set(&NpcModel::floorLevel, targetLevel);
    NpcPassageState::EndState();
    npc.UpdateFloorStatus();
  }

 private:
  static constexpr float TallestFigure = 1.3f;
  const FloorLevel ownLevel, farLevel;
  FloorLevel targetLevel;
  float foot = 0, head = 0;  // y in the world
};

// The person stays before the chair; it is the clips that carry the figure onto the seat and back.
class NpcSitState final : public NpcObjectState {
 public:
  using NpcObjectState::NpcObjectState;

  void StartState() override {
    object->TryInteract();
    LookAlong(Side());
    PutBehindMask();
    ComeBeforeTheSeat();
    npc.animator->SetBool(NpcAnimator::Sits, true);
  }

  bool ProcessState() override {
    hasSatDown = hasSatDown || Shows(NpcAnimator::StandToSit);
    if (!hasSatDown) return false;
    if (!object || data.targetObject != object) npc.animator->SetBool(NpcAnimator::Sits, false);
    return Shows(NpcAnimator::Idle);
  }

  void EndState() override {
    npc.animator->SetBool(NpcAnimator::Sits, false);
    npc.SetDepth(0);
  }

 private:
  // By a hair, so that a table before the chair stays before both. A chair that shows its back needs a mask for this.
  void ComeBeforeTheSeat() const {
    if (!isMasked && Side().x + Side().y > 0) return;
    const Vec3Int cell = object->model.cellPosition, size = object->model.GetFlippedSize();
    const Vec3 middle = npc.Map().CellToWorldInterpolated(Vec3(cell.x + size.x / 2.f, cell.y + size.y / 2.f));
    npc.SetDepth(std::min(0.f, middle.y - npc.view.Owner().Position().y - 0.01f));
  }

  bool hasSatDown = false;
};

class NpcInteractionState final : public NpcObjectState {
 public:
  using NpcObjectState::NpcObjectState;

  void StartState() override {
    LookAlong(-Side());
    npc.animator->SetBool(NpcAnimator::IsOpenDrawer, true);
  }

  bool ProcessState() override {
    if (strategyPoint == Begin && Shows(NpcAnimator::OpenDrawer)) {
      npc.animator->SetBool(NpcAnimator::IsOpenDrawer, false);
      strategyPoint = Interaction;
    } else if (strategyPoint == Interaction &&
               npc.animator->NextState().value_or(npc.animator->State()).Is(NpcAnimator::Idle)) {
      if (object) object->TryInteract();
      strategyPoint = End;
    } else if (strategyPoint == End) {
      return Shows(NpcAnimator::Idle);
    }
    return false;
  }

  void EndState() override {
    npc.animator->SetBool(NpcAnimator::IsOpenDrawer, false);
    const bool hasNewOrder = data.path.empty() || data.path[0].targetObject != object;
    if (!hasNewOrder) data.ShiftPathPoint();
  }

 private:
  enum { Begin, Interaction, End } strategyPoint = Begin;
};

}  // namespace

std::unique_ptr<NpcBaseState> MakeNpcInteraction(NpcState state, NpcContext& npc) {
  switch (state) {
    case NpcState::DoorInteraction:
      return std::make_unique<NpcOpenDoorState>(npc);
    case NpcState::StairsInteraction:
      return std::make_unique<NpcClimbStairsState>(npc);
    case NpcState::SitInteraction:
      return std::make_unique<NpcSitState>(npc);
    default:
      return std::make_unique<NpcInteractionState>(npc);
  }
}

}  // namespace lumora
