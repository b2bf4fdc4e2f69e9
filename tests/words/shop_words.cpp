#include "sdk/core/sdk_runtime.h"
#include "sdk/economy/store/local_store.h"
#include "tests/players/player.h"
#include "tests/runs/game_run.h"
#include "tests/words/words.h"

namespace lumora {
namespace {

void AnswerNextPurchase(GameRun& run, const std::string& answer) {
  using Outcome = LocalStore::Outcome;
  static const std::map<std::string, Outcome> Answers{{"cancelled", Outcome::Cancel()},
                                                      {"declined", Outcome::Decline()},
                                                      {"pending", {PurchaseFailureReason::ExistingPurchasePending}},
                                                      {"late", Outcome::Late(90)}};
  const auto known = Answers.find(answer);
  if (known == Answers.end()) throw Disappointment("the store knows no answer \"" + answer + '"');
  run.GetGame();
  dynamic_cast<LocalStore&>(*SdkRuntime::Required().setup.appStore).nextOutcomes.push_back(known->second);
}

}  // namespace

std::span<const Word> ShopWords() {
  static constexpr Word All[] = {
      {"drag up", "a list, by most of the screen",
       [](GameRun& run, const Blanks&) {
         run.OnMap().Drag({0, 0.6f});
       }},
      {"the store answers WORD", "to the next purchase: cancelled, declined, pending, or late, which is 90 seconds",
       [](GameRun& run, const Blanks& with) { AnswerNextPurchase(run, with.Text()); }},
  };
  return All;
}

}  // namespace lumora
