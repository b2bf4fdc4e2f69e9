/*
 * Lets the driver join ladders, send scores and read ranks. Each verb turns its first word into a
 * ladder object through LadderOf, which creates it once and then returns the same one, so that
 * queries still running keep a living object. The event id stored in the ladder is passed along
 * with each call.
 */
#include <map>
#include <stdexcept>

#include "sdk/content/ladders/qv_ladder.h"
#include "tools/sdk_driver/driver.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

// Any of the game's ladders; all that it knows of a player is the name.
struct AnyLadder : QVLadder<std::string> {
  explicit AnyLadder(const Guid& id) : QVLadder(id) {}
  // For a ladder that belongs to a game event; the other constructor leaves the event out.
  AnyLadder(const Guid& id, int64_t event) : QVLadder(id, event, id) {}
  using QVLadder::FetchTop, QVLadder::FetchNearby, QVLadder::UpdateScore, QVLadder::SetSegment, QVLadder::SetUserData,
      QVLadder::gameEventId;
  // A player who has set no name appears as "?" in the ranks.
  std::string MapToUserData(const LadderValues& data) const override {
    return GetUserDataString(data, "name").value_or("?");
  }
};

// Looks the name up in the game's bundled settings. The id there may have parts divided by colons,
// of which the last is the Guid.
Guid LadderIdOf(const General::Settings& settings, const std::string& name) {
  for (const Json& ladder : settings.Ladders.BundledLadders)
    if (ladder.At("name").Text() == name) return Guid::Parse(Split(ladder.At("id").Text(), ':').back()).value();
  throw std::invalid_argument('"' + name + "\" is no ladder");
}

// The one that the first word names. It is kept, for it must outlast its queries.
const AnyLadder& LadderOf(const Order& order) {
  // The key is the whole first word, so "race" and "race:12" are two ladders even though they
  // share the settings' id.
  auto& ladders = order.driver.sdk.Use<std::map<std::string, AnyLadder>>();
  // Splitting "race:12" gives the name "race" and the event 12. Wrapping the parts in an Order
  // lets name[1] be empty when there is no colon and lets Number read the event.
  const Order name(order.driver, Split(order[0], ':'));
  const Guid id = LadderIdOf(order.driver.game.settings, name[0]);
  // try_emplace builds a ladder only for a new key. References into a std::map stay valid when
  // others are added, which is what allows returning one.
  return (name[1].empty() ? ladders.try_emplace(order[0], id) : ladders.try_emplace(order[0], id, name.Number(1)))
      .first->second;
}

std::string RanksText(const QVLadderUsers<std::string>& users) {
  const auto entry = [](const QVLadderUserData<std::string>& user) {
    return std::to_string(user.Rank) + ". " + user.UserData + ' ' + std::to_string(user.Score);
  };
  // The player's own entry is added only if the answer has one, as in "; me: 4. Ann 120".
  return Listed(users.Others, entry) + (users.Me ? "; me: " + entry(*users.Me) : "");
}

void Score(Order& order) {
  const AnyLadder& ladder = LadderOf(order);
  // Refused before the name or the score is handed on, so a negative score changes neither.
  if (order.Number(2) < 0) throw std::invalid_argument("A score is not negative");
  ladder.SetUserData("name", order[1], ladder.gameEventId);
  ladder.UpdateScore(order.Number(2), ladder.gameEventId);
}

}  // namespace

Verbs LadderVerbs() {
  return {
      {"segment LADDER SEGMENT", "joins it",
       [](Order& order) { LadderOf(order).SetSegment(order[1], LadderOf(order).gameEventId); }},
      {"score LADDER NAME POINTS", "it waits on the device until the server has it", Score},
      {"is-sent LADDER", "whether nothing waits any more",
       [](Order& order) { order.Say(LadderOf(order).HaveNotSentResults() ? "no" : "yes"); }},
      {"top LADDER COUNT", "the best players",
       [](Order& order) {
         const AnyLadder& ladder = LadderOf(order);
         ladder.FetchTop(order.Number(1), ladder.gameEventId, order.Telling(RanksText), order.Failed());
       }},
      {"nearby LADDER COUNT", "those around this one",
       [](Order& order) {
         const AnyLadder& ladder = LadderOf(order);
         ladder.FetchNearby(QVApi::UserId(), ladder.gameEventId, order.Number(1), order.Telling(RanksText),
                            order.Failed());
       }},
  };
}

}  // namespace lumora::driver
