#include "framework/profile/profile_merge.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>
#include <utility>

#include "base/log.h"
#include "base/zembla_logger.h"
#include "sdk/core/json/json_extensions.h"

namespace lumora {
namespace {

void CannotCast(const std::string& whose, const std::string& key) {
  ZemblaLogger::LogError("PlayerProfileEntitiesContainer: Merge. Can't cast " + whose + " \"" + key +
                         "\" to BasePlayerProfile.");
}

}  // namespace

bool ProfileMerge::Run() {
  std::set<std::string> keys;
  for (const ProfileParts* copy : {&theirs, &std::as_const(ours)})
    for (const auto& [key, entry] : copy->entries) keys.insert(key);

  bool hasChanged = false;
  std::map<ProfileLine, Line> lines;
  for (const std::string& key : keys) {
    std::optional<Part> part = Find(key);
    if (!part) continue;
    const ProfileLine line = part->ours.part->Line();
    if (line == ProfileLine::Own) {
      hasChanged |= MergePart(*part);
    } else {
      lines[line].push_back(std::move(*part));
    }
  }
  for (auto& [name, line] : lines) hasChanged |= MergeLine(line);
  return hasChanged;
}

std::optional<ProfileMerge::Part> ProfileMerge::Find(const std::string& key) {
  const ProfileEntry *const own = ours.entries.Find(key), *const other = theirs.entries.Find(key);
  const ClassInfo* const info = own && own->part ? own->info : ours.ClassOf(key);
  if (!info) return Carry(key), std::nullopt;

  const auto read = [&](const ProfileEntry* entry) {
    const ProfileEntry read = entry ? ours.AsPart(key, *entry, info) : ProfileEntry();
    return read.part ? std::pair(read, true) : std::pair(ProfileEntry::New(*info), false);
  };
  Part part{.key = key, .known = read(lastKnown.entries.Find(key)).first};
  std::tie(part.ours, part.isOurs) = read(own);
  std::tie(part.theirs, part.isTheirs) = read(other);
  if (own && !part.isOurs && !own->json.IsNull()) CannotCast("original", key);
  if (other && !part.isTheirs && !other->json.IsNull()) CannotCast("other", key);
  part.isOursChanged = part.isOurs && !part.ours.HasSameContent(part.known);
  // Theirs may be of another account, which has never had this part.
  part.isTheirsChanged = (part.isTheirs || !other) && !(part.isOurs && part.theirs.HasSameContent(part.known));
  return part;
}

// One that this version does not know must not be sent over what a newer one has made of it.
void ProfileMerge::Carry(const std::string& key) {
  const ProfileEntry *const own = ours.entries.Find(key), *const other = theirs.entries.Find(key);
  const auto isAsIn = [&](const ProfileEntry* copy) {
    return copy && JsonExtensions::DeepEquals(own->json, copy->json);
  };
  if (!other || (own && isAsIn(other))) return;
  if (own && !isAsIn(lastKnown.entries.Find(key))) return CannotCast("original", key);
  ours.entries[key] = *other;
}

bool ProfileMerge::MergeLine(Line& line) {
  const auto isFurther = [&](ProfileEntry Part::*one, ProfileEntry Part::*other) {
    return std::ranges::any_of(line,
                               [&](const Part& part) { return (part.*one).part->IsFurtherThan(*(part.*other).part); });
  };
  const bool isForked = std::ranges::any_of(line, &Part::isOursChanged) &&  //
                        std::ranges::any_of(line, &Part::isTheirsChanged);
  const bool isTheirsFurther = isFurther(&Part::theirs, &Part::ours);
  areTheirsFurther |= isTheirsFurther;
  bool hasChanged = false;
  if (isForked && isTheirsFurther) {
    for (Part& part : line) hasChanged |= Take(part);
  } else if (isForked && isFurther(&Part::ours, &Part::theirs)) {
    for (const Part& part : line)
      if (part.isTheirs && !part.isOurs) Replace(part, part.ours);  // or the backend would keep theirs
  } else {
    for (Part& part : line) hasChanged |= MergePart(part);
  }
  return hasChanged;
}

bool ProfileMerge::MergePart(Part& part) try {
  if (!part.isOursChanged) return part.isTheirsChanged && Take(part);
  ours.entries[part.key] = part.ours;
  if (isTheirsAGuests) return part.isTheirsChanged && part.ours.part->Merge(*part.theirs.part);
  const bool hasDropped =
      part.ours.part->DropDoubles(*part.theirs.part, [this](const std::string& claim) { return theirs.Counts(claim); });
  if (!part.isTheirs || !part.isTheirsChanged) return hasDropped;
  return part.ours.part->MergeKnowing(*part.theirs.part, *part.known.part) || hasDropped;
} catch (const std::exception& error) {
  ZemblaLogger::LogError("PlayerProfileEntitiesContainer: Merge function of \"{0}\" throws an exception: \"{1}\".",
                         {part.key, log::TextOf(error)});
  return false;
}

bool ProfileMerge::Take(Part& part) {
  if (!part.isOurs) {
    Replace(part, part.isTheirs ? *theirs.entries.Find(part.key) : part.theirs);
    return false;
  }
  if (part.ours.HasSameContent(part.theirs)) return false;
  ours.entries[part.key] = part.ours;
  part.ours.RefillButForDeviceOnlyValues(part.theirs);
  return true;
}

void ProfileMerge::Replace(const Part& missing, const ProfileEntry& entry) {
  const ProfileEntry* const unreadable = ours.entries.Find(missing.key);
  if (unreadable && !unreadable->json.IsNull() && keepAside) keepAside(missing.key, unreadable->json);
  ours.entries[missing.key] = entry;
}

}  // namespace lumora
