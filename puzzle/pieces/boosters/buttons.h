#pragma once
#include <memory>

#include "engine/assets/asset.h"
#include "puzzle/animations/animation.h"
#include "puzzle/features/boosters/star_boosters.h"

// The buttons of the four super boosters. Arming and disarming are free, and each booster works once in an attempt.
namespace lumora {

struct ILevelManager;
using BoosterButton = puzzle::SetCheckMarkOnBonusButtonResult::Button;

// From which level on each button shows.
struct SuperBoosterLevels final : Asset {
  int arrow = 1, volley = 1, bomb = 1, star = 1;
  void Describe(Fields& fields) override;
};

// Lines up the buttons of the boosters that the player has got to know and that have targets in the level. Where nobody
// counts levels, as in the tools, he knows them all. Stands beside the BoostsButtons.
class SuperBoosterBar final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::shared_ptr<SuperBoosterLevels> levels;
  float spacing = 180, margin = 16;  // from button to button, and at both ends of the bar
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<puzzle::Match3Level> level;
};

// For the animation that shows the booster at work.
void SpendBooster(IAnimatableView& view, BoosterButton button);

// The armed booster's button stands out, while the others lie in the dark.
class PlayTurnOnButtonCheckmark final : public Animation<puzzle::SetCheckMarkOnBonusButtonResult> {
  void Play(const puzzle::SetCheckMarkOnBonusButtonResult& mark, const Cue& cue) override;
};

}  // namespace lumora
