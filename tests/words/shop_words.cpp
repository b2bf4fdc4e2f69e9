/*
 * Gives journeys their phrases for the shop and for what the device's store replies. Except for
 * the drag, the entries fetch the run's LocalStore and change it directly: they append an outcome
 * to its queue, set or clear its initialization failure, or sell a product outright. Outcomes are
 * appended, so several answers said in a row stand in the order in which they were said.
 */
#include "sdk/core/sdk_runtime.h"
#include "sdk/economy/store/local_store.h"
#include "tests/players/player.h"
#include "tests/runs/game_run.h"
#include "tests/words/words.h"

namespace lumora {
namespace {

LocalStore& StoreOf(GameRun& run) {
  // The result is dropped: the call is made for its effect alone, and before the runtime is asked
  // for its store.
  run.GetGame();
  // A cast to a reference throws std::bad_cast when the app store is of another type, so no caller
  // gets a null store.
  return dynamic_cast<LocalStore&>(*SdkRuntime::Required().setup.appStore);
}

void AnswerNextPurchase(GameRun& run, const std::string& answer) {
  using Outcome = LocalStore::Outcome;
  static const std::map<std::string, Outcome> Answers{{"cancelled", Outcome::Cancel()},
                                                      {"declined", Outcome::Decline()},
                                                      {"pending", {PurchaseFailureReason::ExistingPurchasePending}}};
  const auto known = Answers.find(answer);
  // A misspelt answer ends the journey here instead of leaving the queue as it was.
  if (known == Answers.end()) throw Disappointment("the store knows no answer \"" + answer + '"');
  StoreOf(run).nextOutcomes.push_back(known->second);
}

}  // namespace

std::span<const Word> ShopWords() {
  static constexpr Word All[] = {
      {"drag up", "a list, by most of the screen",
       [](GameRun& run, const Blanks&) {
         run.OnMap().Drag({0, 0.6f});
       }},
      {"the store answers WORD", "to the next purchase: cancelled, declined or pending",
       [](GameRun& run, const Blanks& with) { AnswerNextPurchase(run, with.Text()); }},
      {"the store answers in COUNT seconds", "to the next purchase, which is paid at once",
       [](GameRun& run, const Blanks& with) {
         StoreOf(run).nextOutcomes.push_back(LocalStore::Outcome::Late(static_cast<float>(with.Number())));
       }},
      {"the store goes", "in this run: it tells no prices to who asks now",
       [](GameRun& run, const Blanks&) {
         StoreOf(run).initializationFailure = InitializationFailureReason::PurchasingUnavailable;
       }},
      {"the store comes", "and tells them again",
       [](GameRun& run, const Blanks&) { StoreOf(run).initializationFailure.reset(); }},
      {"the store sells WORD", "this product, unasked, as when a parent has agreed at last",
       [](GameRun& run, const Blanks& with) { StoreOf(run).Sell(with.Text(), {}); }},
  };
  return All;
}

}  // namespace lumora
