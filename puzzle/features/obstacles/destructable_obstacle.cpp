/*
 * Carries an obstacle from its first hit to its end. Init adds the handler for the end event and
 * spreads the triggers; each hit then takes one strength and shows the change. The last hit sends
 * the end event, on which the handler unlocks destruction and sends a ChipDestroyAttempt for the
 * piece itself.
 */
#include "puzzle/features/obstacles/destructable_obstacle.h"

#include "puzzle/core/turn/cell_gravity.h"

namespace lumora::puzzle {

void BaseObstacleComponent::Describe(ComponentClass& is) {
  is.Priority(950);
  is.Handles<&BaseObstacleComponent::ProcessChipDestroyAttempt>();
  is.Handles<&BaseObstacleComponent::ProcessGroupDestroyed>();
  is.Handles<&BaseObstacleComponent::ProcessInit>();
  is.ReadKey<&BaseObstacleComponent::currentStrength>("strength");
  is.Key<&BaseObstacleComponent::isDestroyComponentLocked>("isDestroyComponentLocked");
  is.Key<&BaseObstacleComponent::currentStrength>("currentStrength");
  is.WrittenKey<&BaseObstacleComponent::ChangeDuration>("CHANGE_STRENGHT_DURATION");
  is.WrittenKey<&BaseObstacleComponent::currentStrength>("CurrentStrength");
}

bool BaseObstacleComponent::GetLockedComponents(ComponentTypes& locked) const {
  // While locked, a destroy attempt only costs strength. The gravity parts stay locked even after
  // the unlocking.
  if (isDestroyComponentLocked) Lock<DestructibleChipComponent, DestructImmediatelyChipComponent>(locked);
  return Lock<GravityAttractorComponent, GravityDistributorComponent, GravityProcessorComponent,
              GravityShadowComponent>(locked);
}

void BaseObstacleComponent::UnlockDestruction() {
  isDestroyComponentLocked = false;
  // The slot keeps the locks in a cache, which must be renewed before the handler's new attempt
  // arrives.
  if (Slot()) Slot()->InvalidateLockedComponentsCache();
}

void BaseObstacleComponent::ProcessInit(GameBoardResults&, const InitEvent&) {
  AddDestructHandler();
  triggers.Spread(*this);
}

void BaseObstacleComponent::ProcessGroupDestroyed(GameBoardResults& results,
                                                  const GroupDestroyedTriggeredEvent& event) {
  bool isNew = innerEventGroup->Change(event.InnerEvent->Group);
  if (isNew && triggers.IsValidTriggerEvent(event)) DecreaseStrenght(results);
}

void BaseObstacleComponent::OnStrengthDecreased(GameBoardResults& results) {
  int32_t duration = ChangeDuration();
  NewDecreaseResult(results, duration);
  if (!IsDestroyed()) return;
  triggers.Clear();
  // Delayed by the duration of the last change, so that it is shown before the piece goes. Hits in
  // the meantime do nothing, as the strength is already 0.
  NewObstacleDestroyedEvent(results, duration);
}

}  // namespace lumora::puzzle
