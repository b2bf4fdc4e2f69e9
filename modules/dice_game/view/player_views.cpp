/*
 * Shows how both players stand and what the computer has just played. Totals and bonus gauges wait
 * for OnSubmit and OnEnemyMadeTurn and read the new values from the players, so the game must have
 * updated those before it fires. The bubble takes its dice and text from the turn that the event
 * carries. Changes are animated: totals swell, gauges fill and change their look at the end, and
 * the bubble comes and goes on a timer.
 */
#include "modules/dice_game/view/player_views.h"

#include "base/text.h"
#include "engine/objects/world.h"

namespace lumora::yatzy {

// --- totals

void PlayerView::Describe(Fields& fields) {
  fields("scoreLabel", scoreLabel);
  fields("scaleCurve", scaleCurve);
}

void PlayerView::SetScore(int score) {
  constexpr double SwellSeconds = 0.5;
  const auto show = [this, text = std::to_string(score)](float progress) {
    // Whatever value the curve ends on, the label comes back to a scale of exactly 1.
    const float scale = progress < 1 ? scaleCurve.At(progress) : 1;
    scoreLabel->Owner().SetLocalScale({scale, scale, 1});
    // The number changes halfway, 0.25 seconds in, while the label is still being scaled.
    if (progress >= 0.5f) scoreLabel->text = text;
  };
  GetWorld().Use<Tweens>().Make(SwellSeconds, this, [=] { return show; }).With(Ease::Linear);
}

void PlayersViewManager::Describe(Fields& fields) {
  fields("player", player);
  fields("enemy", enemy);
}

void PlayersViewManager::Start() {
  Keep(gameplayManager->OnSubmit.On(
      [this](const Pattern&) { player->SetScore(gameplayManager->player1.TotalScore()); }));
  Keep(gameplayManager->OnEnemyMadeTurn.On(
      [this](const EnemyTurn&) { enemy->SetScore(gameplayManager->player2.TotalScore()); }));
}

// --- gauges

void BonusView::Describe(Fields& fields) {
  fields("checkedText", checkedText);
  fields("checkmark", checkmark);
  fields("text_panel", text_panel);
  fields("sparksPS", sparksPS);
  fields("playerLabel", playerLabel);
  fields("slider", slider);
  fields("curve", curve);
  fields("normalColor", normalColor);
  fields("collectedColor", collectedColor);
}

void BonusView::UpdateView(const UpperSectionBonus& bonus) {
  constexpr double FillSeconds = 0.5;
  playerLabel->text = bonus.Label();
  // An update within the half second replaces the running fill, so that two tweens do not write to
  // one slider.
  filling.Kill();
  // Progress past 1 is cut to a full gauge. Colors and checkmark wait for the end of the fill,
  // with completed as it was at the start.
  filling = tween::Field(*slider, &Image::fill, Clamp01(bonus.CompletionProgress()), FillSeconds)
                .With(curve)
                .OnComplete([this, completed = bonus.IsCompleted()] { ShowCompleted(completed); });
}

void BonusView::ShowCompleted(bool completed) {
  slider->color = completed ? collectedColor : normalColor;
  text_panel->SetActive(!completed);
  for (const auto& object : {checkmark, checkedText}) object->SetActive(completed);
  sparksPS->Owner().SetActive(completed);
}

void BonusViewsManager::Describe(Fields& fields) {
  fields("bonusViewContainer", bonusViewContainer);
  fields("patternsLayout", patternsLayout);
  fields("bonusViews", bonusViews);
}

void BonusViewsManager::Start() {
  Keep(gameplayManager->OnSubmit.On([this](const Pattern&) { UpdateViews(); }));
  Keep(gameplayManager->OnEnemyMadeTurn.On([this](const EnemyTurn&) { UpdateViews(); }));
  UpdateViews();
  bonusViewContainer->SetParent(patternsLayout.Get());
  // The rows are added in another component's Start, which may run after this one, so the place
  // among them is taken a frame later.
  Run([this]() -> Routine {
    co_await NextFrame();  // by now all rows are there
    bonusViewContainer->SetSiblingIndex(Pattern::FaceCount);
  });
}

void BonusViewsManager::UpdateViews() {
  // Index 0 is the player, 1 the computer; at() throws if the list holds fewer than two.
  bonusViews.at(0)->UpdateView(gameplayManager->player1.UpperBonus);
  bonusViews.at(1)->UpdateView(gameplayManager->player2.UpperBonus);
}

// --- the computer's move

void EnemyTurnView::Describe(Fields& fields) {
  fields("bubbleAnimator", bubbleAnimator);
  fields("holderViewManager", holderViewManager);
  fields("label", label);
}

void EnemyTurnView::Inject(Injector& needs) {
  needs(gameplayManager);
  needs(localization);
  needs(popupViewManager);
}

void EnemyTurnView::Start() {
  Keep(gameplayManager->OnEnemyMadeTurn.On([this](const EnemyTurn& turn) { Show(turn); }));
}

void EnemyTurnView::Show(const EnemyTurn& turn) {
  DiceHolderViewManager::Holders holders;
  for (size_t i = 0; i < holders.size(); ++i) holders[i] = {turn.dice[i], true, false};
  holderViewManager->UpdateView(holders);
  // Translated first and filled in after, so a translation may place {0} and {1} in its own order.
  // Done at once, since the routine in ShowBubble does not hold the turn.
  label->text = Compose(localization->GetTranslation("Played {0} for {1} points"),
                        {turn.pattern->Name(*localization), std::to_string(turn.Score)});
  ShowBubble();
}

void EnemyTurnView::ShowBubble() {
  // An older routine, left alone, would switch the bubble off while the new move is showing.
  showing.Stop();
  showing = Run([this]() -> Routine {
    Object& bubble = bubbleAnimator->Owner();
    co_await Until([this] { return !popupViewManager->IsPopups(); });  // the first move falls behind the loading screen
    bubble.SetActive(false);                                           // begins anew if the last move still shows
    bubble.SetActive(true);
    co_await Seconds(2);
    bubbleAnimator->SetTrigger("Out");
    // Leaves time for the way out before the object is switched off.
    co_await Seconds(1);
    bubble.SetActive(false);
  });
}

}  // namespace lumora::yatzy
