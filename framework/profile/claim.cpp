#include "framework/profile/claim.h"

#include <algorithm>
#include <cstdlib>
#include <set>
#include <string_view>

#include "base/read_number.h"
#include "engine/objects/value_fields.h"
#include "framework/profile/merge_lists.h"

namespace lumora {
namespace {

// Names begin with the number of their run, as in "17:0f8fad5b". The oldest ones are a device's.
int RunOf(const std::string& name) { return name.find(':') != name.npos ? std::atoi(name.c_str()) : 0; }

std::pair<std::string, int> Parted(const std::string& stamp) {
  const size_t end = std::min(stamp.find(' '), stamp.size());
  return {stamp.substr(0, end), std::atoi(stamp.c_str() + end)};
}

}  // namespace

void ClaimsPlayerProfile::Describe(Fields& fields) {
  fields("Stamps", Stamps);
  fields("Awaited", Awaited);
  fields("Own", Own, {CofferDontSave});
  fields("Arrived", Arrived);
  fields("Recent", Recent);
}

std::string ClaimName(std::string_view part, std::string_view name) {
  std::string claim(part);
  return claim.append("/").append(name);
}

bool ClaimsPlayerProfile::Merge(const BasePlayerProfile& other) {
  const auto& theirs = dynamic_cast<const ClaimsPlayerProfile&>(other);
  // What only one copy awaits has either arrived since, or the other has not heard of it.
  std::erase_if(Awaited, [&](const auto& stamp) { return theirs.StateOf(stamp) == StampState::Settled; });
  for (const std::string& stamp : theirs.Awaited)
    if (StateOf(stamp) == StampState::Unheard) Awaited.push_back(stamp);
  for (const auto& [name, number] : theirs.Stamps) Stamps[name] = std::max(Stamps[name], number);
  for (const auto& [name, number] : theirs.Arrived) Arrived[name] = std::max(Arrived[name], number);
  return MergeLists(Recent, theirs.Recent);
}

int ClaimsPlayerProfile::LatestRun() const {
  int latest = 0;
  for (const auto& [name, number] : Stamps) latest = std::max(latest, RunOf(name));
  return latest;
}

void ClaimsPlayerProfile::BeginRun() {
  const int number = LatestRun() + 1;
  run = std::to_string(number) + ':' + Guid::New().Text().substr(0, 8);
  Arrived[run];  // none so far: older versions of the game keep this, but not what is awaited
  for (const auto& [name, latest] : OrderedMap(Stamps))
    if (RunOf(name) <= number - Most) Stamps.Remove(name), Arrived.Remove(name);
}

std::string ClaimsPlayerProfile::Stamp() {
  if (run.empty()) BeginRun();
  Own.push_back(run + ' ' + std::to_string(++Stamps[run]));
  return Awaited.emplace_back(Own.back());
}

std::string ClaimsPlayerProfile::Renew(const std::string& stamp) {
  Settle(stamp);
  return Stamp();
}

void ClaimsPlayerProfile::Settle(const std::string& stamp) {
  const auto [name, number] = Parted(stamp);
  if (int* const arrived = Arrived.Find(name)) *arrived = std::max(*arrived, number);
  std::erase(Awaited, stamp);
  std::erase(Own, stamp);
}

StampState ClaimsPlayerProfile::StateOf(const std::string& stamp) const {
  const auto [name, number] = Parted(stamp);
  const int *const latest = Stamps.Find(name), *const arrived = Arrived.Find(name);
  const bool isHeard = latest && number <= *latest;
  if (isHeard && arrived && *arrived < number) return StampState::Awaited;  // found first, for a thousand may wait
  if (std::ranges::count(Awaited, stamp)) return StampState::Awaited;
  return isHeard ? StampState::Settled : StampState::Unheard;
}

// But for those that are too old to be kept.
bool ClaimsPlayerProfile::BearsAllOf(const ClaimsPlayerProfile& other) const {
  const auto hasArrived = [&](const auto& stamp) { return other.StateOf(stamp) == StampState::Settled; };
  return std::ranges::none_of(Awaited, hasArrived) &&
         std::ranges::all_of(other.Stamps, [this, oldest = LatestRun() - Most](const auto& theirs) {
           const int* const own = Stamps.Find(theirs.first);
           return RunOf(theirs.first) <= oldest || (own && *own >= theirs.second);
         });
}

bool ClaimsPlayerProfile::NoteArrival(const std::vector<std::string>& waiting) {
  bool isNews = false;
  const std::set<std::string_view> stillWaiting(waiting.begin(), waiting.end());
  for (const std::string& stamp : std::vector(Own)) {
    if (stillWaiting.contains(stamp)) continue;
    Settle(stamp);
    isNews = true;
  }
  return isNews;
}

bool ClaimsPlayerProfile::AwaitsOthers() const {
  const std::set<std::string_view> own(Own.begin(), Own.end());  // there may be a thousand
  return std::ranges::any_of(Awaited, [&own, oldest = LatestRun() - Most](const auto& stamp) {
    return RunOf(stamp) > oldest && !own.contains(stamp);
  });
}

bool ClaimsPlayerProfile::Counts(const std::string& name) const {
  return std::ranges::find(Recent, name) != Recent.end();
}

// Behind the latest, for other copies may still count an earlier one that this one has forgotten.
std::string ClaimsPlayerProfile::NextOf(const std::string& name) const {
  int64_t times = Counts(name);
  for (const std::string_view recent : Recent)
    if (recent.starts_with(name + ' '))
      times = std::max<int64_t>(times, ReadNumber<int>(recent.substr(name.size() + 1)).value_or(0));
  return times == 0 ? name : name + ' ' + std::to_string(times + 1);
}

void ClaimsPlayerProfile::Note(const std::string& name) {
  if (!Counts(name)) Recent.push_back(name);
  if (Recent.size() > Most) Recent.erase(Recent.begin(), Recent.end() - Most);
}

}  // namespace lumora
