#include "puzzle/features/features.h"

namespace lumora::puzzle {

void RegisterBoosterComponents() { RegisterComponents<>(); }

}  // namespace lumora::puzzle
