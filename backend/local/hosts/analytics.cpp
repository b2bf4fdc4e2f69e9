// The host "whirlo" keeps a player's latest events, and the latest value of each trait.
#include "backend/api/whirlo_server.h"
#include "backend/local/hosts/host.h"
#include "base/json.h"

namespace lumora::backend::whirlo {
namespace {

constexpr int64_t keptEvents = 2000;

struct Events : Hosted<EventServiceServer> {
  using Hosted::Hosted;

  Answer<EventSendingSuccess> SendEvent(const ICallContext& call, ClientEvent event) override {
    const Guid& player = Who(call).player;
    // Adding 1,000,000,000,000 makes 13 digits of any count: event 7 becomes 1000000000007.
    const auto key = [&](int64_t number) {  // all of one length, so that they sort by age
      return PlayerKey(player, "events/" + std::to_string(1'000'000'000'000 + number));
    };
    const auto count = journal.Get<int64_t>(PlayerKey(player, "eventCount"));
    journal.Put(key(count), event);
    // Event 2000 pushes out event 0. Before that the number is negative and gives a key that was
    // never written, so nothing is erased.
    journal.Erase(key(count - keptEvents));
    // The count only grows, so it serves as the next event's number and id, even after old events
    // are gone.
    journal.Put(PlayerKey(player, "eventCount"), count + 1);
    return EventSendingSuccess{.EventId = std::to_string(count)};
  }
};

struct Traits : Hosted<TraitServiceServer> {
  using Hosted::Hosted;

  Answer<shared::CommonSuccess> SendTraits(const ICallContext& call, ClientTraitData payload) override {
    const std::string key = PlayerKey(Who(call).player, "traits");
    // Starts from the stored traits, so those that a call does not name keep their value, and a
    // repeated name takes the last one.
    Json traits = journal.Text(key) ? Json::Parse(*journal.Text(key)) : Json::Object();
    for (const auto& trait : payload.Contexts) {
      trait.Visit([&](const auto& one) { traits[one.Value.Name()] = Json::Parse(ToJson(one.Value.Value())); });
    }
    journal.PutText(key, traits.Write());
    return shared::CommonSuccess();
  }
};

}  // namespace

void AddAnalytics(Dispatcher& host, HostState& state) { AddServices<Events, Traits>(host, state); }

}  // namespace lumora::backend::whirlo
