#include "tests/runs/account_book.h"

#include <algorithm>
#include <fstream>

#include "base/json.h"

namespace lumora {
namespace {

constexpr char ComesBack = '!';  // in front of the claim whose cost does

// All changes that one device has made for a claim at once.
struct Payment {
  bool isDone = false, isMissed = false;
};
struct Claim {
  std::map<std::string, Payment> payments;  // by their times
  int givenUp = 0;
};

int Count(const Claim& claim, bool Payment::*how) {
  return static_cast<int>(std::ranges::count_if(claim.payments, [&](const auto& one) { return one.second.*how; }));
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

std::string AccountBook::Complaint(const Counts& counts, const GoodsByName& owned, const GoodsByName& bought) const {
  const std::vector<Entry> entries = Entries();
  std::string complaint;
  const auto complain = [&](const std::string& what, const std::function<bool(const Entry&)>& concerns) {
    complaint += what + '\n';
    for (const Entry& entry : entries)
      if (concerns(entry)) complaint += LineOf(entry);
  };
  std::map<std::string, Claim> claims;
  for (const Entry& entry : entries) {
    const auto& [fate, change] = entry;
    if (change.claim.empty()) {
      if (fate == Dropped) complain("never sent:", [&](const Entry& other) { return &other == &entry; });
    } else if (fate == GivenUp) {
      ++claims[change.claim].givenUp;
    } else {
      Payment& payment = claims[change.claim].payments[change.made];
      payment.isDone |= fate == Sent || fate == Unheard;
      payment.isMissed |= fate == Refused || fate == Removed;
    }
  }
  for (const auto& [name, claim] : claims) {
    const bool comesBack = name.starts_with(ComesBack);
    const auto lost = claims.find(name.substr(comesBack));
    const int due = lost == claims.end() ? 0 : lost->second.givenUp + (!comesBack && counts(name));
    const int done = Count(claim, &Payment::isDone), missed = Count(claim, &Payment::isMissed);
    if (done > due || done + missed < due)
      complain(name + " was paid " + std::to_string(done) + " times, and is due " + std::to_string(due) + " times:",
               [&](const Entry& entry) { return entry.change.claim.ends_with(name.substr(comesBack)); });
  }
  GoodsByName right = bought;
  for (const auto& [fate, change] : entries)
    if (fate == Owned || fate == Sent || fate == Unheard)
      for (const auto& [item, amount] : change.goods) right[item] += amount;
  for (const auto& [item, amount] : right) {
    const auto own = owned.find(item);
    const int has = own == owned.end() ? 0 : own->second;
    if (has == amount) continue;
    const auto paid = bought.find(item);
    complain("The player has " + std::to_string(has) + ' ' + item + " and not " + std::to_string(amount) +
                 ", of which " + std::to_string(paid == bought.end() ? 0 : paid->second) + " were bought with money:",
             [&](const Entry& entry) { return entry.change.goods.contains(item); });
  }
  return complaint;
}

}  // namespace lumora
