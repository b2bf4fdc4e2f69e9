#pragma once
#include <compare>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

namespace lumora {

class Json;

using GoodsByName = std::map<std::string, int>;  // what was spent is below 0

// A change of the player's goods, as one of his devices has shown it.
struct GoodsChange {
  std::string claim;  // for which the player's profile counts it; empty for none
  GoodsByName goods;
  std::string made;  // when
  auto operator<=>(const GoodsChange&) const = default;

  Json ToJson() const;
  static GoodsChange From(const Json& json);
};

// What has become of all those changes: a file with an entry for each.
class AccountBook {
 public:
  explicit AccountBook(std::filesystem::path file) : file(std::move(file)) {}

  // --- what can become of one
  static constexpr const char *Owned = "owned before", *Sent = "sent", *Refused = "refused by the server",
                              *Dropped = "never sent", *Removed = "removed with its game",
                              *Unheard = "done by the server, unheard by the device",  // which has then
                                  *Found = "found to be done",
                              *CutOff = "cut off",  // what costs something may pass for done then
                                  *GivenUp =
                                      "given up";  // it was sent, but the profile does not count its claim any more
  // No change: nobody can tell any more whether one was done of which the former device has not heard, so it may be
  // done again.
  static constexpr const char* Elsewhere = "the other device is taken up";
  struct Entry {
    std::string fate;
    GoodsChange change;
  };

  // The claim of all prices that the profile notes, and of what comes back of them where two stories have met.
  static constexpr const char* Prices = "the story";

  bool IsNew() const { return !std::filesystem::exists(file); }
  void Enter(const std::string& fate, const GoodsChange& change) const;
  std::vector<Entry> Entries() const;
  bool IsUnheard(const GoodsChange& change) const;

  struct Truth {
    std::function<bool(const std::string& claim)> counts;  // in the player's profile
    GoodsByName owned, bought, prices;                     // the latter two with money, and of what the profile notes
  };
  // Each claim that counts is paid for once, and each other change is made once; so the player owns what he should. Or
  // else what is wrong, with the entries that tell of it.
  std::string Complaint(const Truth& truth) const;

 private:
  const std::filesystem::path file;
};

}  // namespace lumora
