#include "framework/profile/claim.h"

#include <algorithm>

#include "engine/objects/value_fields.h"
#include "framework/profile/merge_lists.h"

namespace lumora {

void ClaimsPlayerProfile::Describe(Fields& fields) {
  fields("Device", Device, {CofferDontSave});
  fields("Stamps", Stamps);
  fields("Arrived", Arrived);
  fields("Recent", Recent);
}

std::string ClaimName(std::string_view part, std::string_view name) {
  std::string claim(part);
  return claim.append("/").append(name);
}

bool ClaimsPlayerProfile::Merge(const BasePlayerProfile& other) {
  const auto& theirs = dynamic_cast<const ClaimsPlayerProfile&>(other);
  for (const auto& [device, number] : theirs.Stamps) Stamps[device] = std::max(Stamps[device], number);
  for (const auto& [device, number] : theirs.Arrived) Arrived[device] = std::max(Arrived[device], number);
  return MergeLists(Recent, theirs.Recent);
}

std::string ClaimsPlayerProfile::Stamp() {
  if (Device.IsEmpty()) Device = Guid::New();
  Arrived[Device.Text()];  // none so far
  return StampOf(Device.Text(), ++Stamps[Device.Text()]);
}

bool ClaimsPlayerProfile::Bears(const std::string& stamp) const {
  const size_t end = stamp.find(' ');
  const int* const latest = Stamps.Find(stamp.substr(0, end));
  return latest && *latest >= std::stoi(stamp.substr(end));
}

bool ClaimsPlayerProfile::NoteArrival() {
  const int* const latest = Stamps.Find(Device.Text());
  return latest && std::exchange(Arrived[Device.Text()], *latest) != *latest;
}

bool ClaimsPlayerProfile::AwaitsOthers() const {
  return std::ranges::any_of(Arrived, [this](const auto& arrived) {
    const int* const latest = Stamps.Find(arrived.first);
    return arrived.first != Device.Text() && latest && arrived.second < *latest;
  });
}

bool ClaimsPlayerProfile::Counts(const std::string& name) const {
  return std::ranges::find(Recent, name) != Recent.end();
}

void ClaimsPlayerProfile::Note(const std::string& name) {
  if (!Counts(name)) Recent.push_back(name);
  if (Recent.size() > Most) Recent.erase(Recent.begin(), Recent.end() - Most);
}

}  // namespace lumora
