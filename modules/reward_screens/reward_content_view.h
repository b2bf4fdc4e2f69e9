#pragma once
#include <memory>

#include "engine/animation/animator.h"
#include "framework/contracts/rewards.h"

namespace lumora {

class Image;
class Text;
struct ILocalizationManager;

// The card on which a chest shows one thing after the other. Its animator's first layer moves it into place ("Move"),
// the second one shows it ("Intro") and takes it away ("Outro").
class RewardContentView final : public Component {
 public:
  void Fill(const ChestRewardEntity& reward);
  void Spawn();
  void FinishSpawn();  // at once
  void Leave();
  bool SpawnAnimationIsActive() const { return spawnAnimationIsActive; }
  bool OutroAnimationIsActive() const { return outroAnimationIsActive; }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Update() override;

 private:
  bool HasPlayed(AnimatorId state, int layer) const;

  Ref<Animator> rewardContentAnimator;
  Ref<Text> nameText, amountText, descriptionText;
  Ref<Image> image;
  Ref<Object> descriptionRoot;
  std::shared_ptr<ILocalizationManager> localization;
  bool spawnAnimationIsActive = false, outroAnimationIsActive = false;
};

}  // namespace lumora
