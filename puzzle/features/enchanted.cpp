#include "puzzle/features/enchanted.h"

#include "puzzle/features/features.h"

namespace lumora::puzzle {

void DefineEnchantment(PieceDefinitions& pieces) {
  pieces.Components<EnchantedComponent>();
  pieces.Feature("EnchancedChipOn").With(Make<EnchantedComponent>(true));
  pieces.Feature("EnchancedChipOff").With(Make<EnchantedComponent>(false));
}

}  // namespace lumora::puzzle
