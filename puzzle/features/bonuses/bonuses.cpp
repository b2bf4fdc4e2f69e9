#include "puzzle/features/bonuses/combinations.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

void RegisterBonusComponents() {
  RegisterComponents<BombBonusComponent, BombGeneratorComponent, BombPlusBombBonusComponent,
                     BombPlusRocketBonusComponent, BulbBonusComponent, BulbPlusBombComponent, BulbPlusBulbComponent,
                     BulbPlusRocketComponent, ChipReplacedByBonusFlagComponent, ColorBombGeneratorComponent,
                     DestroyedByBulbFlagComponent, RandomRocketBonusGeneratorComponent, ReplaceByBulbFlagComponent,
                     RocketBonusComponent, RocketBonusGeneratorComponent, RocketPlusRocketBonusComponent,
                     SimpleBonusGenerator>();
}

}  // namespace lumora::puzzle
