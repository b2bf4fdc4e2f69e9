#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

namespace {
struct TargetClass {
  std::string name;
  std::shared_ptr<GameBoardCollectableTarget> (*make)(int32_t targetAmount);
};

template <class... T>
std::vector<TargetClass> ClassesOf() {
  return {
      TargetClass{std::string(T().FullName()), [](int32_t targetAmount) -> std::shared_ptr<GameBoardCollectableTarget> {
                    return std::make_shared<T>(targetAmount);
                  }}...};
}

const std::vector<TargetClass>& AllTargets() {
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

std::shared_ptr<GameBoardCollectableTarget> MakeQuestTarget(std::string_view fullName, int32_t targetAmount) {
  auto found = std::ranges::find(AllTargets(), fullName, &TargetClass::name);
  return found == AllTargets().end() ? nullptr : found->make(targetAmount);
}

}  // namespace lumora::puzzle
