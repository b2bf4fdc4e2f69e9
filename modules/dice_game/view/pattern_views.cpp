/*
 * Builds the score sheet and keeps it up to date. Start makes a row for each pattern of the game
 * and subscribes to the game's events; each of these leads to UpdateViews, which reads both
 * players' tables, the possible scores and the selection anew and writes them into the rows. A
 * press on a score goes to SelectPattern, one on the help button out through
 * OnPatternViewIconClick. Rows know their pattern by address, so the game's patterns must stay in
 * place as long as the rows exist.
 */
#include "modules/dice_game/view/pattern_views.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/services/container.h"

namespace lumora::yatzy {

// --- the button with the score

void ScoreButton::Describe(Fields& fields) {
  fields("animator", animator);
  fields("button", button);
  fields("label", label);
}

void ScoreButton::Created() {
  Keep(button->onClick.On([this] {
    // A row whose animator is already in Selected gets no Pressed, only the click.
    if (!animator->State().Is("Selected")) animator->SetTrigger("Pressed");
    OnClick.Fire();
  }));
}

void ScoreButton::SetScore(int score) {
  label->text = std::to_string(score);
  // An open row worth 0 is faded to 0.4; a submitted 0 is a final score and stays opaque.
  label->color.a = score > 0 || submitted ? 1 : 0.4f;
}

void ScoreButton::ShowText(bool active) { label->Owner().SetActive(active); }

void ScoreButton::UpdateView(bool interactable, bool isSelected) {
  // A submitted row is final: later refreshes must not unlock its button or set another trigger
  // after Submit.
  if (submitted) return;
  button->interactable = interactable;
  animator->SetTrigger(interactable && isSelected ? "Selected" : "Normal");
}

void ScoreButton::PlaySubmitAnimation() {
  submitted = true;
  button->interactable = false;
  animator->SetTrigger("Submit");
}

void ScoreButton::CheckContent(ContentCheck& check) const {
  for (const char* trigger : {"Submit", "Selected", "Normal", "Pressed"})
    if (!animator->HasParameter(trigger)) check.Refuse(*this, std::string("its animator lacks the trigger ") + trigger);
  if (!animator->HasState("Selected")) check.Refuse(*this, "its animator lacks the state Selected");
}

// --- a row

void PatternView::Describe(Fields& fields) {
  fields("icon", icon);
  fields("enemyScoreLabel", enemyScoreLabel);
  fields("scoreButton", scoreButton);
  fields("helpButton", helpButton);
}

void PatternView::SetPattern(const yatzy::Pattern& shown) {
  pattern = &shown;
  scoreButton->Owner().name = "Score" + std::to_string(shown.Id);
  helpButton->Owner().name = "Help" + std::to_string(shown.Id);
}

void PatternView::SetIcon(const std::shared_ptr<Sprite>& sprite) {
  icon->sprite = sprite;
  icon->SetNativeSize();
}

void PatternView::SetEnemyScore(int score, bool visible) {
  enemyScoreLabel->Owner().SetActive(visible);
  enemyScoreLabel->text = std::to_string(score);
}

void PatternSprite::Describe(Fields& fields) {
  fields("id", id);
  fields("sprite", sprite);
}

// --- all of them

void PatternsViewManager::Describe(Fields& fields) {
  fields("row", row);
  fields("sprites", sprites);
}

void PatternsViewManager::Inject(Injector& needs) {
  needs(gameplayManager);
  needs(container);
}

void PatternsViewManager::Start() {
  for (const auto& pattern : gameplayManager->patterns) Add(*pattern);
  Keep(gameplayManager->OnSelectedPatternChanged.On([this](const Pattern*) { UpdateViews(); }));
  Keep(gameplayManager->OnPossibleScoresUpdated.On([this](const PatternsTable&) { UpdateViews(); }));
  Keep(gameplayManager->OnEnemyMadeTurn.On([this](const EnemyTurn&) { UpdateViews(); }));
  Keep(gameplayManager->OnDicesHasBeenRolled.On([this] {
    // Longer than the 0.65 seconds a die tumbles at most, so the scores do not give the faces
    // away.
    constexpr double DiceLie = 0.8;  // seconds after a roll
    UpdateViews();
    ShowTexts(false);
    showingTexts.Stop();
    showingTexts = Run([this]() -> Routine {
      co_await Seconds(DiceLie);
      ShowTexts(true);
    });
  }));
  Keep(gameplayManager->OnSubmit.On([this](const Pattern& submitted) {
    for (const auto& view : views)
      if (&view->Pattern() == &submitted) view->Score().PlaySubmitAnimation();
    // After PlaySubmitAnimation, so that SetScore already finds submitted set and draws even a 0
    // opaque.
    UpdateViews();
    // Otherwise the wait from the last roll could still end and bring the open rows' scores back.
    showingTexts.Stop();
    ShowTexts(false);
  }));
  ShowTexts(false);
}

void PatternsViewManager::Add(const Pattern& pattern) {
  PatternView& view = *Instantiate(*container, *row, &Owner()).Get<PatternView>();
  view.SetPattern(pattern);
  view.Score().SetScore(0);
  view.Score().UpdateView(false, false);
  view.SetEnemyScore(0, false);
  // The first sprite with the id counts; without one the row keeps its template's picture.
  const auto own = std::ranges::find(sprites, pattern.Id, &PatternSprite::id);
  if (own != sprites.end()) view.SetIcon(own->sprite);
  view.Keep(view.Score().OnClick.On([=, this, &pattern] { gameplayManager->SelectPattern(&pattern); }));
  view.Keep(view.Help().onClick.On([this, &view] { OnPatternViewIconClick.Fire(view); }));
  views.emplace_back(view);
}

bool PatternsViewManager::IsFilled(const PatternView& view) const {
  return gameplayManager->player1.Table().HasRecordWithId(view.Pattern().Id);
}

void PatternsViewManager::UpdateViews() {
  const YatzyGameplayManager& game = *gameplayManager;
  const bool wereRolled = game.Turn().DicesWereRolled;
  for (const auto& view : views) {
    const Pattern& pattern = view->Pattern();
    const bool isFilled = IsFilled(*view);
    // To be pressed only while unfilled and after a roll. The selection is compared by address,
    // not by content or Id.
    view->Score().UpdateView(!isFilled && wereRolled, &pattern == game.SelectedPattern());
    // A filled row shows what was written down, an open one what the dice would bring, or 0 before
    // the turn's first roll.
    view->Score().SetScore(isFilled     ? game.player1.Table().GetScore(pattern)
                           : wereRolled ? game.PossibleScores.GetScore(pattern)
                                        : 0);
    view->SetEnemyScore(game.player2.Table().GetScore(pattern), game.player2.Table().HasRecordWithId(pattern.Id));
  }
}

// Filled rows show their score either way; the flag only decides for the open ones.
void PatternsViewManager::ShowTexts(bool ofOpenRows) {
  for (const auto& view : views) view->Score().ShowText(ofOpenRows || IsFilled(*view));
}

}  // namespace lumora::yatzy
