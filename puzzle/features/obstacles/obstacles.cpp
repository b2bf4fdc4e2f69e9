#include "puzzle/features/features.h"

namespace lumora::puzzle {

void RegisterObstacleComponents() { RegisterComponents<>(); }

}  // namespace lumora::puzzle
