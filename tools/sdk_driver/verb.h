// A new verb is one more entry in the table of its subject, in verbs/:
//
//   {"claim CODE [BUCKET]", "takes a coupon's goods",
//    [](Order& order) { QVCoupons::Claim(order[0], order[1], order.Done(), order.Failed()); }},
//
// A new subject is one more file there, with a line here and one in verb.cpp.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "base/text.h"
#include "sdk/economy/inventory/qv_user_inventory.h"

namespace lumora::driver {

class Driver;

inline constexpr char Failure[] = "failed: ";  // how such an answer begins

// One use of a verb: the words behind it, and its answer. That is "ok", unless the verb says something or throws.
class Order {
 public:
  Order(Driver& driver, std::vector<std::string> words) : driver(driver), words(std::move(words)) {}
  Driver& driver;

  // --- A word that is left out is empty. The others throw for one that is not of their kind.
  std::string operator[](size_t index) const { return index < words.size() ? words[index] : ""; }
  std::string From(size_t index) const;  // the rest of the line
  int Number(size_t index) const;
  Guid Id(size_t index) const;
  DateTime Time(size_t index) const;
  std::vector<QVInventoryItemAmountPair> Items(size_t index) const;  // "Crystal:5,Coin:2"

  void Say(std::string text) { *answer = std::move(text); }

  // --- Callbacks for the SDK. Once one is handed out, the driver waits for the answer.
  template <class ToText>
  auto Telling(ToText toText) {
    answer->reset();
    return [answer = answer, toText](const auto&... results) { *answer = toText(results...); };
  }
  auto Done() {
    return Telling([](const auto&...) { return "ok"; });
  }
  std::function<void(std::exception_ptr)> Failed();

  const std::optional<std::string>& Answer() const { return *answer; }

 private:
  const std::vector<std::string> words;
  const std::shared_ptr<std::optional<std::string>> answer = std::make_shared<std::optional<std::string>>("ok");
};

struct Verb {
  std::string_view usage;  // its name and its words; "[WORD]" may be left out, and "WORD..." takes the rest
  std::string_view help;
  void (*perform)(Order& order);
};
using Verbs = std::vector<Verb>;

Verbs DeviceVerbs();
Verbs PlayerVerbs();
Verbs InventoryVerbs();
Verbs StoreVerbs();
Verbs CouponVerbs();
Verbs MessageVerbs();
Verbs LadderVerbs();
Verbs MatchVerbs();
Verbs AnalyticsVerbs();
Verbs ConfigVerbs();
Verbs FileVerbs();
Verbs GameEventVerbs();
Verbs FlowVerbs();
Verbs PredictionVerbs();
Verbs TestingVerbs();

const Verb& FindVerb(const std::string& name, size_t wordCount);  // throws when there is none that takes so many
std::string Help();

// --- for answers
// "a, b", or "none".
template <class Range, class ToText = std::identity>
std::string Listed(const Range& all, ToText toText = {}) {
  std::vector<std::string> texts;
  for (const auto& one : all) texts.push_back(toText(one));
  return texts.empty() ? "none" : Join(texts, ", ");
}
std::string GoodsText(const std::vector<QVGenericInventoryItemAmountPair>& goods);  // in the form of Order::Items

}  // namespace lumora::driver
