#include "puzzle/features/features.h"

#include "puzzle/features/bubble.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/multiplier.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

void RegisterFeatureComponents() {
  RegisterComponents<BubbleComponent, MultiplierComponent, MultiplierCounterComponent, MultiplierFlagComponent,
                     ColorChipDestroyedTrigger, DestroyAttemptTriggerComponent, EnchantedComponent,
                     GroupDestroyedTriggerComponent, MatchAndDestroyedTriggerComponent,
                     MatchDoubleEnchantedTriggerComponent>();
  RegisterBonusComponents();
  RegisterBoosterComponents();
  RegisterObstacleComponents();
}

}  // namespace lumora::puzzle
