#pragma once

#include <memory>
#include <span>

#include "puzzle/core/matching/bonus.h"

namespace lumora::puzzle {

// What a tap leaves behind: core.Services().Add<IBonusRules>().To<BonusRules>().
class BonusRules : public IBonusRules {
 public:
  explicit BonusRules(Match3GameBoard& board) : board(board) {}
  std::unique_ptr<Component> GeneratorFor(const Group& group) override;
  std::unique_ptr<Component> GeneratorForCombination(std::span<BonusComponent* const> bonuses) override;
  // The strongest combination that these pieces make, or null.
  std::unique_ptr<BonusComponent> MakeComboComponent(std::span<BonusComponent* const> bonuses) const;

 private:
  Match3GameBoard& board;
};

}  // namespace lumora::puzzle
