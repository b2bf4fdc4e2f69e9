#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

namespace {
template <class... T>
std::vector<QuestTargetClass> ClassesOf() {
  return {
      QuestTargetClass{std::string(QuestTargetName<T>()),
                       [](int32_t targetAmount) -> std::shared_ptr<GameBoardCollectableTarget> {
                         return std::make_shared<T>(targetAmount);
                       },
                       [](const QuestTargetBase& target) { return dynamic_cast<const T*>(&target) != nullptr; }}...};
}

const std::vector<QuestTargetClass>& AllTargets() {
  static const auto all =
      ClassesOf<BombCollectTarget, BombPlusBombCollectTarget, BombPlusRocketCollectTarget, BonusCollectTarget,
                BubbleCollectedTarget, BulbCollectTarget, BulbPlusBombCollectTarget, BulbPlusBulbCollectTarget,
                BulbPlusRocketCollectTarget, ChestCollectedTarget, ColorPieceCollectedTarget, CrateCollectedTarget,
                CrystalBallCollectedTarget, DragonCoinCollectedTarget, DropPieceCollectedTarget,
                GoldenOreCollectedTarget, HoneyJarCollectedTarget, MagicCarpetCollectedTarget,
                MagicMirrorCollectedTarget, RadioNoteCollectedTarget, RainbowJarCollectedTarget, RocketCollectTarget,
                RocketPlusRocketCollectTarget, RocketPlusRocketPlusBombCollectTarget, RunestoneCollectedTarget,
                SproutCollectedTarget, TicketCollectedTarget, TorchCollectedTarget, WishingWellDropCollectedTarget>();
  return all;
}
}  // namespace

const QuestTargetClass* QuestTargetClass::Find(std::string_view fullName) {
  auto found = std::ranges::find(AllTargets(), fullName, &QuestTargetClass::fullName);
  return found == AllTargets().end() ? nullptr : &*found;
}

std::shared_ptr<GameBoardCollectableTarget> MakeQuestTarget(std::string_view fullName, int32_t targetAmount) {
  const QuestTargetClass* type = QuestTargetClass::Find(fullName);
  return type ? type->make(targetAmount) : nullptr;
}

}  // namespace lumora::puzzle
