/*
 * Turns the words of a line into typed values, finds the verb they are meant for and prints the
 * help. FindVerb and Help read the same tables, and a verb's usage string serves both as help text
 * and as the rule for how many words it takes. Bad input ends in an exception whose text names the
 * word or the usage.
 */
#include "tools/sdk_driver/verb.h"

#include <algorithm>
#include <stdexcept>

#include "backend/rpc/transport_exception.h"
#include "base/read_number.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora::driver {
namespace {

// Built at the first call and kept until the program ends, so the reference that FindVerb returns
// stays valid. The order here is that of the help.
const std::vector<std::pair<std::string, Verbs>>& Subjects() {
  static const std::vector<std::pair<std::string, Verbs>> subjects{
      {"The device", DeviceVerbs()},
      {"The player", PlayerVerbs()},
      {"The inventory; ITEMS are such as Crystal:5,Coin:2", InventoryVerbs()},
      {"The store; a PACKAGE goes by its name", StoreVerbs()},
      {"Coupons", CouponVerbs()},
      {"Exchange values and notifications; a TIME is such as 2027-01-31T18:00:00Z", MessageVerbs()},
      {"Ladders; a LADDER is a name, with its game event if it has one: AllTime, Tournament:7", LadderVerbs()},
      {"The configuration; a PATH is such as gameplay.out_of_moves", ConfigVerbs()},
      {"Files; a PATH is one of the configuration", FileVerbs()},
      {"Game events and experiments", GameEventVerbs()},
      {"Matches and rooms; what happens there is news", MatchVerbs()},
      {"Flows; a FLOW is an id, or a name without its blanks", FlowVerbs()},
      {"Prediction", PredictionVerbs()},
      {"Analytics", AnalyticsVerbs()},
      {"Test mode", TestingVerbs()}};
  return subjects;
}

template <class T>
T Understood(std::optional<T> value, const std::string& word, const char* kind) {
  return value ? *value : throw std::invalid_argument('"' + word + "\" is no " + kind);
}

int NumberOf(const std::string& word) { return Understood(ReadNumber<int>(word), word, "number"); }

}  // namespace

// The limit turns an index past the end into an empty text. Words are joined by one blank each,
// however many were typed.
std::string Order::From(size_t index) const {
  return Join(std::span(words).subspan(std::min(index, words.size())), " ");
}

int Order::Number(size_t index) const { return NumberOf((*this)[index]); }
Guid Order::Id(size_t index) const { return Understood(Guid::Parse((*this)[index]), (*this)[index], "id"); }

DateTime Order::Time(size_t index) const {
  return Understood(DateTime::ParseIso((*this)[index]), (*this)[index], "time");
}

std::vector<QVInventoryItemAmountPair> Order::Items(size_t index) const {
  std::vector<QVInventoryItemAmountPair> items;
  for (const std::string& stack : Split((*this)[index], ',')) {
    // Without a colon, npos + 1 wraps round to 0 and the whole word is read as the number: "Coin"
    // throws, as it is none.
    const size_t colon = stack.find(':');
    items.emplace_back(QVInventoryItems::GetItemByName(stack.substr(0, colon)), NumberOf(stack.substr(colon + 1)));
  }
  return items;
}

std::function<void(std::exception_ptr)> Order::Failed() {
  return Telling([](std::exception_ptr failure) { return Failure + backend::MessageOf(failure); });
}

const Verb& FindVerb(const std::string& name, size_t wordCount) {
  for (const auto& [title, verbs] : Subjects()) {
    for (const Verb& verb : verbs) {
      const std::vector<std::string> usage = Split(verb.usage, ' ');
      if (usage[0] != name) continue;
      // For "claim CODE [BUCKET]" most is 2 and fewest 1. Each "[" counts as one word that may be
      // missing, so an optional part must be written without blanks. An ellipsis in the last part
      // lifts the upper limit.
      const size_t most = usage.size() - 1, fewest = most - std::ranges::count(verb.usage, '[');
      if (wordCount >= fewest && (wordCount <= most || usage.back().find("...") != std::string::npos)) return verb;
      throw std::invalid_argument("usage: " + std::string(verb.usage));
    }
  }
  throw std::invalid_argument('"' + name + "\" is no verb; --help lists them");
}

std::string Help() {
  constexpr size_t Column = 44;
  std::string text;
  for (const auto& [title, verbs] : Subjects()) {
    text += '\n' + title + '\n';
    for (const Verb& verb : verbs) {
      // The help starts at column 46: "device" gets 38 blanks after its indent of 2 and its 6
      // letters. A usage of 42 letters or more still gets 2 blanks.
      text.append("  ").append(verb.usage).append(Column - std::min(verb.usage.size(), Column - 2), ' ');
      text.append(verb.help).append("\n");
    }
  }
  return text;
}

std::string GoodsText(const std::vector<QVGenericInventoryItemAmountPair>& goods) {
  std::vector<std::string> stacks;
  for (const auto& [amount, id] : goods)
    if (amount != 0) stacks.push_back(QVInventoryItems::GetItemById(id)->Name + ':' + std::to_string(amount));
  // Sorted, so that the answer does not depend on the order of the goods.
  std::ranges::sort(stacks);
  return stacks.empty() ? "nothing" : Join(stacks, ",");
}

}  // namespace lumora::driver
