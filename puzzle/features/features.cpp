#include "puzzle/features/features.h"

#include "puzzle/features/enchanted.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

void RegisterFeatureComponents() {
  RegisterComponents<ColorChipDestroyedTrigger, DestroyAttemptTriggerComponent, EnchantedComponent,
                     GroupDestroyedTriggerComponent, MatchAndDestroyedTriggerComponent,
                     MatchDoubleEnchantedTriggerComponent>();
  RegisterBonusComponents();
  RegisterBoosterComponents();
  RegisterObstacleComponents();
}

}  // namespace lumora::puzzle
