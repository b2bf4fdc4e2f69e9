#pragma once
#include <memory>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/draw/particles.h"
#include "engine/services/container.h"
#include "engine/time/tween.h"
#include "engine/widgets/text.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/views.h"
#include "modules/dice_game/rules/gameplay_manager.h"
#include "modules/dice_game/view/die_views.h"

namespace lumora::yatzy {

// A player's total, which swells as it changes.
class PlayerView final : public Component {
 public:
  void SetScore(int score);
  void Describe(Fields& fields) override;

 private:
  Ref<Text> scoreLabel;
  Curve scaleCurve;  // over half a second
};

class PlayersViewManager final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(gameplayManager); }
  void Start() override;

 private:
  std::shared_ptr<YatzyGameplayManager> gameplayManager;
  Ref<PlayerView> player, enemy;
};

// How far somebody is on the way to the bonus of the upper rows.
class BonusView final : public Component {
 public:
  void UpdateView(const UpperSectionBonus& bonus);
  void Describe(Fields& fields) override;

 private:
  void ShowCompleted(bool completed);

  Ref<Object> checkedText, checkmark, text_panel;
  Ref<ParticleSystem> sparksPS;
  Ref<Text> playerLabel;
  Ref<Image> slider;
  Curve curve;
  Color normalColor, collectedColor;
  Tween filling;
};

// Both gauges in one row of the score sheet, below those that they count.
class BonusViewsManager final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(gameplayManager); }
  void Start() override;

 private:
  void UpdateViews();

  std::shared_ptr<YatzyGameplayManager> gameplayManager;
  Ref<Object> bonusViewContainer, patternsLayout;
  std::vector<Ref<BonusView>> bonusViews;  // the player's, the computer's
};

// Tells for a while what the computer has played.
class EnemyTurnView final : public Component {
 public:
  void ShowBubble();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;

 private:
  void Show(const EnemyTurn& turn);

  std::shared_ptr<YatzyGameplayManager> gameplayManager;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<IPopupViewManager> popupViewManager;
  Ref<Animator> bubbleAnimator;
  Ref<DiceHolderViewManager> holderViewManager;
  Ref<Text> label;
  Routines::Handle showing;
};

}  // namespace lumora::yatzy
