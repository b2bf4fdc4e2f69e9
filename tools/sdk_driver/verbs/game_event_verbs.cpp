/*
 * Gives the driver its verbs for game events and experiments. A verb that names an event searches
 * the SDK's current lists anew by id, so no handle is kept between orders. Listing and lookup
 * answer at once through Say, while a file download answers later through the callbacks that the
 * order hands out. Watching is different again: its handlers stay subscribed after the order is
 * done and write into the driver's news.
 */
#include <map>
#include <stdexcept>

#include "sdk/content/experiments/experiments_controller.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "tools/sdk_driver/driver.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

// The number of the enumerator is the index into the words, so they must stay in the order of the
// enum, and a participation must lie between 0 and 3. Events and experiments share these words.
std::string PartText(ParticipationEnum participation) {
  constexpr const char* words[] = {"undecided", "in", "out", "not yet"};
  return words[static_cast<int>(participation)];
}

// Joins open and past-due events into one map, which sorts them by id. emplace does not replace an
// entry, so an event that stood in both lists would be shown as the open one, which is read first.
std::map<int64_t, QVBaseGameEvent> AllGameEvents() {
  std::map<int64_t, QVBaseGameEvent> all;
  for (const auto& event : QVGameEvents::GameEvents()) all.emplace(event.Id(), event);
  for (const auto& event : QVGameEvents::PastDueGameEvents()) all.emplace(event.Id(), event);
  return all;
}

// Finds the handle whose id, written as a decimal number, equals the first word of the order. Text
// is compared, not numbers, so "7" finds event 7 but "07" does not. The kind serves the error
// message alone; which events qualify is decided by the list that is passed in.
template <class Handle>
Handle Named(const Order& order, const std::vector<Handle>& among, const char* kind) {
  for (const Handle& event : among)
    if (std::to_string(event.Id()) == order[0]) return event;
  throw std::invalid_argument(order[0] + " is no " + kind + " game event");
}

QVGameEvent OpenEvent(const Order& order) { return Named(order, QVGameEvents::GameEvents(), "open"); }

// An event 12 named Race in version 3, which the player has entered and which is finished, becomes
// "12 Race v3: in and over".
std::string GameEventText(const QVBaseGameEvent& event) {
  return Compose("{0} {1} v{2}: {3}{4}", {std::to_string(event.Id()), event.Name(), std::to_string(event.Version()),
                                          PartText(event.Participation()), event.IsFinished() ? " and over" : ""});
}

// The variant is told only if the player takes part, as in "7 Speed v2: in variant 1 b". Without a
// segment the variant's text ends in a space, which is why the whole line goes through Trim.
std::string ExperimentText(const LoadedExperiments::value_type& entry) {
  const auto& [experiment, record] = *entry.second;
  const std::string variant = " variant " + std::to_string(record->VariantId) + ' ' + record->SegmentId.value_or("");
  return std::string(
      Trim(Compose("{0} {1} v{2}: {3}{4}",
                   {std::to_string(experiment.Id), experiment.General.Name, std::to_string(experiment.Version),
                    PartText(record->Participation), record->TakesPart() ? variant : ""})));
}

void WatchGameEvents(Order& order) {
  // Makes one handler for each subscription below. The news is captured by reference and belongs
  // to the driver, not to the order, because the handlers run long after this order has ended.
  const auto tell = [&news = order.driver.news](std::string what, std::string happened) {
    // The two words are copied into the handler, since they are parameters of the outer lambda and
    // gone when it returns. The trailing pack takes whatever else an event passes, so one shape
    // fits all five subscriptions; only the first argument needs an Id().
    return [=, &news](const auto& one, const auto&...) {
      news.push_back(what + ' ' + std::to_string(one.Id()) + ' ' + happened);
    };
  };
  QVGameEvents::OnGameEventApplied().On(tell("event", "applied")).Forever();
  QVGameEvents::OnGameEventUpdated().On(tell("event", "updated")).Forever();
  QVGameEvents::OnGameEventClosed().On(tell("event", "closed")).Forever();
  QVExperiments::OnExperimentApplied().On(tell("experiment", "applied")).Forever();
  QVExperiments::OnExperimentRemoved().On(tell("experiment", "removed")).Forever();
}

}  // namespace

Verbs GameEventVerbs() {
  return {
      {"watch-events", "also before init: from now on it is news when one of either comes or goes", WatchGameEvents},
      {"download-events", "and the experiments",
       [](Order&) {
         QVGameEvents::DownloadRemoteUpdates();
         QVExperiments::DownloadRemoteUpdates();
       }},
      {"apply-events", "with their experiments; tells whether one has come, was decided or has ended",
       [](Order& order) { order.Say(QVGameEvents::ApplyLocalUpdates(true) ? "yes" : "no"); }},
      {"events", "all that are loaded, with the player's part",
       [](Order& order) {
         order.Say(Listed(AllGameEvents(), [](const auto& entry) { return GameEventText(entry.second); }));
       }},
      {"event-value EVENT PATH", "from its content",
       [](Order& order) {
         // The event is a temporary that lives until the whole statement ends, so the node is
         // looked up, read and said within this one statement. A path without a value is answered
         // with an empty text.
         order.Say(ConfigVariableUtils::GetStringValue(&OpenEvent(order).GetRuntimeNode(order[1])).value_or(""));
       }},
      {"event-file EVENT PATH", "downloads it if need be, and tells its size",
       [](Order& order) {
         // Turns the downloaded bytes into the answer, so that four bytes give "4 bytes" and the
         // content itself is not printed.
         const auto size = [](const std::string& bytes) { return std::to_string(bytes.size()) + " bytes"; };
         const QVGameEvent event = OpenEvent(order);
         event.GetBinaryAsync(order[1], order.Telling(size), order.Failed());
       }},
      {"entered EVENT", "when the player did",
       [](Order& order) { order.Say(OpenEvent(order).ParticipationStartTime().ToUtc().IsoText()); }},
      {"finish-event EVENT", "for this player", [](Order& order) { OpenEvent(order).Finish(); }},
      {"remove-event EVENT", "one that is over",
       [](Order& order) { Named(order, QVGameEvents::PastDueGameEvents(), "finished").Remove(); }},
      {"experiments", "all that are loaded, with the player's part",
       [](Order& order) {
         order.Say(Listed(order.driver.sdk.Get<ExperimentsController>().Experiments(), ExperimentText));
       }},
  };
}

}  // namespace lumora::driver
