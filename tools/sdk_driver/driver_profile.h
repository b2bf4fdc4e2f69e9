#pragma once
#include <string>

#include "sdk/session/profile/player_profile.h"

namespace lumora::driver {

// The smallest profile with a public and a private record. Of two copies, the one that has come further wins.
struct DriverProfile : PlayerProfileOf<DriverProfile> {
  int Level = 0;
  std::string Note;

  void Describe(Fields& fields) override {
    fields("Level", Level, {CofferPublic});
    fields("Note", Note);
  }
  bool Merge(IPlayerProfile& other) override {
    const auto& theirs = static_cast<DriverProfile&>(other);
    if (theirs.Level <= Level) return false;
    *this = theirs;
    return true;
  }
  std::string Text() const { return "level " + std::to_string(Level) + (Note.empty() ? "" : ' ' + Note); }
};

}  // namespace lumora::driver
