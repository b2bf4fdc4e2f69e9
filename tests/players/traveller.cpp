/*
 * Writes the script of one run, a line at a time, into the queue of planned lines. The constructor
 * fills it with the opening of the run, and NextLine adds more only when it is empty: first
 * glances in an open shop, then acts, then random taps, and at last the end of the run.
 */
#include "tests/players/traveller.h"

namespace lumora {

Traveller::Traveller(GameRun& run, uint32_t seed, int runsLeft)
    : RandomPlayer(run, seed), actsLeft(2 + Roll(5)), tapsLeft(OneIn(2) ? Roll(30) : 0) {
  // Drops whatever the base class has planned, so that the run opens with its own lines. With 8
  // runs, runsLeft goes from 7 to 0, and the runs with 3, 2, 1 and 0 left are those of rest.
  planned.clear();
  runsLeft < RunsOfRest ? Rest(runsLeft) : Board();
}

void Traveller::Rest(int runsLeft) {
  planned = {"the server comes", "the economy comes", "the other device", "listen", "wait 30"};
  // The device changes in each run of rest, so these checks in the last two runs are made once on
  // either device.
  if (runsLeft < 2) planned.insert(planned.end(), {"device and server agree", "the account is right"});
  // Has to come last: actsLeft is still above zero, and NextLine would go on with acts once the
  // queue is empty.
  planned.push_back("quit");
}

void Traveller::Board() {
  if (OneIn(2)) planned.push_back("the other device");
  if (OneIn(6)) planned.push_back("reinstall");
  if (OneIn(2)) planned.push_back(GoOrCome());
  if (OneIn(2)) planned.push_back(LateAnswers());
  if (OneIn(3)) planned.push_back("frames are uneven");
  if (OneIn(3)) planned.push_back("let " + std::to_string(OneIn(4) ? 200 + Roll(800) : 1 + Roll(30)) + " hours pass");
  if (OneIn(3)) planned.push_back("publish");
  if (OneIn(6)) planned.push_back("the store sells lumora.crystals.small");
  planned.push_back("listen");
}

std::string Traveller::NextLine() {
  // The shop comes before the next act, so a visit is finished before anything else is begun.
  if (planned.empty() && glancesInShop > 0) planned.push_back(Shop());
  if (planned.empty() && actsLeft > 0) --actsLeft, PlanAnAct();
  if (planned.empty() && tapsLeft > 0) --tapsLeft, PlanAnything();
  if (planned.empty()) planned.push_back(OneIn(3) ? "quit" : "kill");
  return TakePlanned();
}

void Traveller::PlanAnAct() {
  // The bounds add up from branch to branch: a roll of 50 opens the shop, one of 80 spoils a call
  // to the server.
  const int what = Roll(100);
  if (what < 45) {
    planned.push_back("play thriftily 1 levels");
  } else if (what < 60) {
    planned = {"listen", "tap PremiumCurrency", "popup ShopView"};
    glancesInShop = 4 + Roll(8);
  } else if (what < 75) {
    planned.push_back(GoOrCome());
  } else if (what < 88) {
    const std::string trouble = OneIn(2) ? "lose the answer to " : "cut off ";
    planned.push_back(trouble + ACall());
  } else if (what < 95) {
    planned.push_back("let " + std::to_string(1 + Roll(30)) + " hours pass");
  } else {
    planned.push_back("wait " + std::to_string(1 + Roll(60)));
  }
}

std::string Traveller::ACall() {
  static constexpr const char* Calls[] = {"InventoryService/grant",     "InventoryService/dispose",
                                          "InventoryService/trade",     "PaymentService/purchase",
                                          "CofferUpdateService/update", "CofferQueryService/fetchFiltered"};
  return Choose(Calls);
}

// The next thing that is to be done there, or the way out.
std::string Traveller::Shop() {
  const Player& player = run.GetPlayer();
  for (const char* const answer : {"Lovely!", "All right"})
    if (player.CanTap(answer)) return std::string("tap ") + answer;
  // Answers to a purchase return above and use up no glance. With 5 glances, four lines are spent
  // on prices, store answers or waiting, and the fifth leaves.
  if (--glancesInShop == 0) return "listen";
  static constexpr const char *Prices[] = {"1.99 USD", "4.99 USD", "15", "14"},
                              *Answers[] = {"pending", "in 20 seconds"};
  if (OneIn(4)) return std::string("the store answers ") + Choose(Answers);
  const char* const price = Choose(Prices);
  return player.CanTap(price) ? std::string("tap ") + price : "wait 1";
}

}  // namespace lumora
