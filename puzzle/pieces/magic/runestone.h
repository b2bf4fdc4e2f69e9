#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/magic/runestone.h"
#include "puzzle/view/board/animated_view.h"

// Runestones of two colours, which wake in three stages.
namespace lumora {

enum class RunestoneType { Purple, Orange };
template <>
inline constexpr std::string_view EnumNames<RunestoneType>[] = {"Purple", "Orange"};

class RunestoneView final : public AnimatedView {
 public:
  static constexpr int Stages = 3;
  static const char* Key(RunestoneType type) {
    return type == RunestoneType::Orange ? "RunestoneChipOrange" : "RunestoneChipPurple";
  }
  void SetStage(int stage);
  void SetNextStage();
  void HideRunestone() { Trigger("Hide"); }    // unused in this game
  void ResetRunestone() { Trigger("Reset"); }  // unused in this game
  void PlayCollectAnimation();                 // goes back to the pool at once; something else shows its end
  Ref<BehaviourPool> behaviourPool;

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return Key(runestoneType); }
  void CheckContent(ContentCheck& check) const override;

 private:
  RunestoneType runestoneType = RunestoneType::Purple;
  int stage = 1;
};
class RunestoneCollectAnimationView final : public IPoolable {
 public:
  static const char* Key(RunestoneType type) {
    return type == RunestoneType::Orange ? "RunestoneCollectAnimationOrange" : "RunestoneCollectAnimationPurple";
  }
  std::string PoolKey() const override { return Key(runestoneType); }
  void Describe(Fields& fields) override { fields("runestoneType", runestoneType); }

 private:
  RunestoneType runestoneType = RunestoneType::Purple;
};

class PlayRunestoneNextStageAnimation final : public Animation<puzzle::RunestoneNextStageViewResult> {
  static constexpr double transitionAnimTime = 1.333;
  void Play(const puzzle::RunestoneNextStageViewResult& result, const Cue& cue) override;
};

class PlayRunestoneCollectAnimation final : public Animation<puzzle::CollectRunestoneViewResult> {
  void Play(const puzzle::CollectRunestoneViewResult& result, const Cue& cue) override;
};

}  // namespace lumora
