#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

const QuestTargetClass* QuestTargetClass::Find(std::string_view fullName) {
  const std::vector<QuestTargetClass>& all = PieceDefinitions::All().Goals;
  const auto found = std::ranges::find(all, fullName, &QuestTargetClass::fullName);
  return found == all.end() ? nullptr : &*found;
}

std::shared_ptr<GameBoardCollectableTarget> MakeQuestTarget(std::string_view fullName, int32_t targetAmount) {
  const QuestTargetClass* type = QuestTargetClass::Find(fullName);
  return type ? type->make(targetAmount) : nullptr;
}

}  // namespace lumora::puzzle
