#include "puzzle/features/features.h"

namespace lumora::puzzle {

void RegisterBonusComponents() { RegisterComponents<>(); }

}  // namespace lumora::puzzle
