#pragma once
#include <memory>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/widgets/controls.h"
#include "modules/dice_game/rules/gameplay_manager.h"

namespace lumora::yatzy {

// What a row would bring, to be pressed; once it is submitted, what it has brought.
class ScoreButton final : public Component {
 public:
  Event<> OnClick;

  void SetScore(int score);
  void ShowText(bool active);
  void UpdateView(bool interactable, bool isSelected);
  void PlaySubmitAnimation();

  void Describe(Fields& fields) override;
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Animator> animator;
  Ref<Button> button;
  Ref<Text> label;
  bool submitted = false;
};

// A row of the score sheet: the pattern's picture, which explains it when tapped, the player's score and the
// computer's.
class PatternView final : public Component {
 public:
  const yatzy::Pattern& Pattern() const { return *pattern; }
  ScoreButton& Score() const { return *scoreButton; }
  Button& Help() const { return *helpButton; }

  void SetPattern(const yatzy::Pattern& shown);
  void SetIcon(const std::shared_ptr<Sprite>& sprite);
  void SetEnemyScore(int score, bool visible);

  void Describe(Fields& fields) override;

 private:
  const yatzy::Pattern* pattern = nullptr;
  Ref<Image> icon;
  Ref<Text> enemyScoreLabel;
  Ref<ScoreButton> scoreButton;
  Ref<Button> helpButton;
};

struct PatternSprite {
  int id = 0;
  std::shared_ptr<Sprite> sprite;
  void Describe(Fields& fields);
};

// All rows, below its own object.
class PatternsViewManager final : public Component {
 public:
  Event<PatternView&> OnPatternViewIconClick;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;

 private:
  void Add(const Pattern& pattern);
  void UpdateViews();
  void ShowTexts(bool ofOpenRows);
  bool IsFilled(const PatternView& view) const;

  std::shared_ptr<YatzyGameplayManager> gameplayManager;
  std::shared_ptr<Container> container;
  std::shared_ptr<Template> row;
  std::vector<PatternSprite> sprites;
  std::vector<Ref<PatternView>> views;
  Routines::Handle showingTexts;
};

}  // namespace lumora::yatzy
