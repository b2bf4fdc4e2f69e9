#pragma once
#include <map>

#include "engine/animation/animator.h"
#include "engine/objects/bound_event.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "puzzle/view/panels/hud.h"

// The kinds of items that a panel of goals may copy. All show the picture of their goal.
namespace lumora {

class ScoreItemBase : public Component, public IScoreItem {
 public:
  void SetSprite(std::shared_ptr<Sprite> sprite) override;
  int GetCurrentScore() const override { return currentScore; }
  int GetTargetScore() const override { return targetScore; }
  Object& GetTransform() override { return image ? image->Owner() : Owner(); }
  Object& GetSceneObject() override { return Owner(); }
  void Describe(Fields& fields) override { fields("image", image); }

 protected:
  Ref<Image> image;
  int currentScore = 0, targetScore = 0;
};

// "3 / 10". The trigger "Completed" of its animator changes over to the other label. Unused in this game.
class ScoreItem final : public ScoreItemBase {
 public:
  void SetCurrentScore(int score) override;
  void SetTargetScore(int target) override { targetScore = target; }
  void Describe(Fields& fields) override;
  void Created() override;

 private:
  Ref<Text> amountFull, amountNotFull;
  Ref<Animator> animator;
  bool targetComplete = false;
};

// Counts down, and knows which pieces are still flying here.
class ScoreItemZudaDer final : public ScoreItemBase {
 public:
  BoundEvent<> OnTargetCompleted, OnTargetUpdated;

  void SetCurrentScore(int score) override;
  void SetTargetScore(int target) override { targetScore = target; }
  void PrepareSetCurrentScore(int id, int score) override;  // dropped when enough are on their way
  void ConfirmSetScore(int id) override;
  int GetCountPreparedItems() const override;
  void Describe(Fields& fields) override;

 private:
  Ref<Text> amountLabel;
  std::map<int, std::vector<int>> prepared;  // by id, the oldest first
};

// The collected and the whole amount, then a check mark. Unused in this game.
class ScoreItemZudaDerWithTotalAndCurrent final : public ScoreItemBase {
 public:
  void SetCurrentScore(int score) override;
  void SetTargetScore(int target) override;
  void Describe(Fields& fields) override;

 private:
  Ref<Object> amountContainer;
  Ref<Image> checkMarkImage;
  Ref<Text> currentAmountLabel, totalAmountLabel;
};

}  // namespace lumora
