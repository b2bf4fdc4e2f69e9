#pragma once
#include "puzzle/view/board/animated_view.h"

// Crystal balls, which brighten from stage to stage until they burst.
namespace lumora {

class CrystalBallView final : public AnimatedViewOf<CrystalBallView> {
 public:
  static constexpr const char* POOL_KEY = "CrystalBall";
  void SetStage(int stage);
  void SetNextStage();
  void CheckContent(ContentCheck& check) const override;

 private:
  int stage = 1;
};

}  // namespace lumora
