#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "framework/profile/profile_parts.h"

namespace lumora {

// A three-way merge: has one copy of a profile take in another, line by line, as BasePlayerProfile tells.
class ProfileMerge {
 public:
  // `lastKnown` is what both come from: empty for copies that have never met.
  ProfileMerge(ProfileParts& ours, const ProfileParts& theirs, const ProfileParts& lastKnown)
      : ours(ours), theirs(theirs), lastKnown(lastKnown) {}

  // Theirs is from before the player signed in.
  bool isTheirsAGuests = false;
  std::function<void(const std::string& key, const Json& unreadable)> keepAside;  // of ours, before theirs replaces it
  bool Run();  // true when a part has changed; one that is new here does not count
  bool AreTheirsFurther() const { return areTheirsFurther; }  // were, in a line at least

 private:
  // A part in both copies. Where it is missing or cannot be read, it is as newly made.
  struct Part {
    std::string key;
    ProfileEntry ours, theirs, known;
    bool isOurs = false, isTheirs = false;                // it is there
    bool isOursChanged = false, isTheirsChanged = false;  // what is missing here is news, too
  };
  using Line = std::vector<Part>;

  std::optional<Part> Find(const std::string& key);
  void Carry(const std::string& key);
  bool MergeLine(Line& line);
  bool MergePart(Part& part);
  bool Take(Part& part);
  void Replace(const Part& missing, const ProfileEntry& entry);

  ProfileParts& ours;
  const ProfileParts& theirs;
  const ProfileParts& lastKnown;
  bool areTheirsFurther = false;
};

}  // namespace lumora
