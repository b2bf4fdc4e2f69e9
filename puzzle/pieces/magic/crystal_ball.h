#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/magic/crystal_ball.h"
#include "puzzle/view/board/animated_view.h"

// Crystal balls, which brighten from stage to stage until they burst.
namespace lumora {

class CrystalBallView final : public AnimatedViewOf<CrystalBallView> {
 public:
  static constexpr const char* POOL_KEY = "CrystalBall";
  void SetStage(int stage);
  void SetNextStage();
  void Burst();  // its last stage, even when a slower line of light is still on its way
  void CheckContent(ContentCheck& check) const override;

 private:
  int stage = 1;
};

// Both wait until the line of light has reached the ball.
class PlayCrystalBallNextStageAnimation final : public Animation<puzzle::CrystalBallNextStageViewResult> {
  void Play(const puzzle::CrystalBallNextStageViewResult& result, const Cue& cue) override;
};
// It bursts, and star dust settles on the pieces around it.
class PlayCrystalBallRemoveAnimation final : public Animation<puzzle::CrystalBallRemoveViewResult> {
  void Play(const puzzle::CrystalBallRemoveViewResult& result, const Cue& cue) override;
};

}  // namespace lumora
