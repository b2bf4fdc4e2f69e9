/*
 * Works out what a subscription has to deliver, without storing anything. For each rule of the
 * package a Timetable counts the deliveries up to a time; the count up to now less that up to the
 * last claim is what has ripened.
 */
#include "backend/local/hosts/deliveries.h"

#include <algorithm>
#include <climits>

namespace lumora::backend::tallyhold {
namespace {

// The times at which one rule delivers.
class Timetable {
 public:
  Timetable(const Delivery& rule, DateTime start) {
    constexpr int minutesOf[] = {1, 1, 60, 24 * 60, 7 * 24 * 60, 30 * 24 * 60, 365 * 24 * 60};  // by schedule
    const auto span = [&](int64_t periods) {  // cut off at a thousand years, so that sums stay in range
      return std::chrono::minutes(std::min<int64_t>(periods * minutesOf[static_cast<int>(rule.Schedule)], 1 << 29));
    };
    first = start + span(rule.Offset.value_or(0));
    step = span(std::max<int>(rule.Multiplier.value_or(1), 1));
    // A perpetual rule delivers once, whatever limit it names.
    limit = rule.Schedule == DeliverySchedule::Perpetual ? 1 : rule.Limit ? *rule.Limit : INT32_MAX;
  }

  // The first delivery falls on the start itself, hence the 1: a daily rule without offset has
  // made 3 after two and a half days, and NextAfter gives day 3.
  int64_t CountUntil(DateTime time) const { return time < first ? 0 : std::min((time - first) / step + 1, limit); }
  std::optional<DateTime> NextAfter(DateTime time) const {
    return CountUntil(time) < limit ? std::optional(first + CountUntil(time) * step) : std::nullopt;
  }

 private:
  DateTime first;
  TimeSpan step;
  int64_t limit;
};

}  // namespace

PackageDelivery DeliveryOf(const Subscription& subscription, const Catalogue& catalogue, DateTime now) {
  PackageDelivery delivery{.Package = subscription.Package};
  const MultiStorePackage* package = catalogue.Package(subscription.Package.Id);
  if (!package) return delivery;
  const DateTime claimed = subscription.LastClaimAt.ToUtc();
  for (const Delivery& rule : package->Deliveries) {
    const Timetable times(rule, subscription.SubscribedAt.ToUtc());
    const int64_t ripe = times.CountUntil(now) - times.CountUntil(claimed);
    // Three ripe deliveries of 10 give 30 if they cumulate, otherwise 10.
    const int64_t amount = std::min<int64_t>((rule.Cumulate ? ripe : 1) * rule.Unit.Amount, INT32_MAX);
    if (ripe > 0) delivery.Goods.push_back({.Amount = static_cast<int32_t>(amount), .Item = rule.Unit.Item});
    // After the clock was moved back, this skips deliveries already claimed.
    if (const auto next = times.NextAfter(std::max(now, claimed))) delivery.Next.push_back({*next, rule.Unit});
  }
  return delivery;
}

}  // namespace lumora::backend::tallyhold
