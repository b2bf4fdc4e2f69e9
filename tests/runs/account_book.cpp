#include "tests/runs/account_book.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <utility>

#include "base/json.h"

namespace lumora {
namespace {

// How often a change has met its fates.
struct Fates {
  int done = 0, known = 0;  // by the server, and as the device knows
  int dropped = 0, missed = 0, cutOff = 0;
  bool isUnheard = false;  // by the device in hand
  int mayRepeat = 0;
};
// How often a claim was paid for, on whichever device.
struct Claim {
  int paid = 0, missed = 0, givenUp = 0;
};

// Of equal changes that belong to no claim of their own, a call does not tell which it makes, and it makes no
// difference.
GoodsChange AnyLike(GoodsChange change) {
  if (change.claim.empty() || change.claim == AccountBook::Prices) change.made.clear();
  return change;
}

bool CostsSomething(const GoodsChange& change) {
  return std::ranges::any_of(change.goods, [](const auto& one) { return one.second < 0; });
}

std::string LineOf(const AccountBook::Entry& entry) {
  std::string line = "  " + entry.change.made + ' ' + entry.fate + ':';
  for (const auto& [item, amount] : entry.change.goods) line += ' ' + std::to_string(amount) + ' ' + item;
  return line + (entry.change.claim.empty() ? "" : " for " + entry.change.claim) + '\n';
}

}  // namespace

Json GoodsChange::ToJson() const {
  Json amounts = Json::Object();
  for (const auto& [item, amount] : goods) amounts[item] = amount;
  return Json::Object({{"claim", claim}, {"goods", amounts}, {"made", made}});
}

GoodsChange GoodsChange::From(const Json& json) {
  GoodsChange change{.claim = json.At("claim").Text(), .made = json.At("made").Text()};
  for (const auto& [item, amount] : json.At("goods").Members()) change.goods[item] = amount.Int();
  return change;
}

void AccountBook::Enter(const std::string& fate, const GoodsChange& change) const {
  Json entry = change.ToJson();
  entry["fate"] = fate;
  std::ofstream(file, std::ios::app) << entry.Write() << '\n';
}

std::vector<AccountBook::Entry> AccountBook::Entries() const {
  std::vector<Entry> entries;
  std::ifstream lines(file);
  for (std::string line; std::getline(lines, line);) {
    const Json entry = Json::Parse(line);
    entries.push_back({entry.At("fate").Text(), GoodsChange::From(entry)});
  }
  return entries;
}

bool AccountBook::IsUnheard(const GoodsChange& change) const {
  return std::ranges::any_of(Entries(),
                             [&](const Entry& entry) { return entry.fate == Unheard && entry.change == change; });
}

std::string AccountBook::Complaint(const Truth& truth) const {
  const std::vector<Entry> entries = Entries();
  std::string complaint;
  const auto complain = [&](const std::string& what, const std::function<bool(const Entry&)>& concerns) {
    complaint += what + '\n';
    for (const Entry& entry : entries)
      if (concerns(entry)) complaint += LineOf(entry);
  };
  std::map<GoodsChange, Fates> changes;
  std::map<std::string, Claim> claims;
  bool havePlayedOthers = false;  // so the server's amounts do not tell whether a price was taken
  for (const auto& [fate, change] : entries) {
    havePlayedOthers |= fate == Elsewhere;
    if (fate == GivenUp) ++claims[change.claim].givenUp;
    if (fate == Elsewhere)
      for (auto& [earlier, fates] : changes) fates.mayRepeat += std::exchange(fates.isUnheard, false);
    if (fate == GivenUp || fate == Owned || fate == Elsewhere) continue;
    Fates& fates = changes[AnyLike(change)];
    fates.isUnheard = fate == Unheard;
    fates.done += fate == Sent || fate == Unheard;
    fates.known += fate == Sent || fate == Found;
    fates.dropped += fate == Dropped;
    fates.missed += fate == Refused || fate == Removed;
    const bool isInDoubt = fate == CutOff || (fate == Found && havePlayedOthers);
    fates.cutOff += isInDoubt && CostsSomething(change);
  }
  GoodsByName spent, missed;                                      // on the story
  std::map<std::pair<std::string, std::string>, Fates> payments;  // all changes that were made for a claim at once
  for (const auto& [change, fates] : changes) {
    const bool isLost = fates.known + (change.claim.empty() ? fates.dropped : 0) > fates.done + fates.cutOff;
    if (isLost || fates.done > fates.known + fates.dropped + fates.missed + fates.mayRepeat)
      complain(isLost ? "lost:" : "done too often:",
               [&](const Entry& entry) { return AnyLike(entry.change) == change; });
    if (change.claim.empty()) continue;
    if (change.claim == Prices) {
      for (const auto& [item, amount] : change.goods) {
        spent[item] -= fates.done * amount;
        missed[item] += (fates.missed + fates.cutOff + fates.mayRepeat) * std::abs(amount);
      }
      continue;
    }
    Fates& payment = payments[{change.claim, change.made}];
    payment.done += fates.done;
    payment.missed += fates.missed + fates.cutOff;
    if (CostsSomething(change))
      payment.missed += fates.dropped;  // the other device may have ended a season without any
  }
  for (const auto& [payment, fates] : payments) {
    claims[payment.first].paid += fates.done > 0;
    claims[payment.first].missed += fates.missed > 0;
  }
  for (const auto& [name, claim] : claims) {
    const int due = claim.givenUp + truth.counts(name);
    if (claim.paid > due || claim.paid + claim.missed < due)
      complain(
          name + " was paid " + std::to_string(claim.paid) + " times, and is due " + std::to_string(due) + " times:",
          [&](const Entry& entry) { return entry.change.claim == name; });
  }
  GoodsByName due = truth.prices;
  for (const auto& [item, amount] : spent)
    if (amount - missed[item] > due[item] || amount + missed[item] < due[item])
      complain(
          "The story has cost " + std::to_string(due[item]) + ' ' + item + " and not " + std::to_string(amount) + ':',
          [](const Entry& entry) { return entry.change.claim == Prices; });
  GoodsByName right = truth.bought;
  for (const auto& [fate, change] : entries)
    if (fate == Owned || fate == Sent || fate == Unheard)
      for (const auto& [item, amount] : change.goods) right[item] += amount;
  for (const auto& [item, amount] : right) {
    const auto own = truth.owned.find(item), paid = truth.bought.find(item);
    const int has = own == truth.owned.end() ? 0 : own->second;
    if (has == amount) continue;
    complain("The player has " + std::to_string(has) + ' ' + item + " and not " + std::to_string(amount) +
                 ", of which " + std::to_string(paid == truth.bought.end() ? 0 : paid->second) +
                 " were bought with money:",
             [&](const Entry& entry) { return entry.change.goods.contains(item); });
  }
  return complaint;
}

}  // namespace lumora
