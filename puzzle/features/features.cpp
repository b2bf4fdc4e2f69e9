#include "puzzle/features/features.h"

namespace lumora::puzzle {

void RegisterFeatureComponents() {
  RegisterBonusComponents();
  RegisterBoosterComponents();
  RegisterObstacleComponents();
}

}  // namespace lumora::puzzle
