#pragma once
#include <string>

#include "sdk/content/ladders/qv_ladder.h"

namespace lumora {

// For tests: the unlimited ladder of the settings, whose players have names.
struct AllTimeLadder : QVLadder<std::string> {
  AllTimeLadder() : QVLadder(*Guid::Parse("79ec3cfb-2d89-450a-b940-cd4747f86913")) {}
  using QVLadder::FetchCachedScores, QVLadder::FetchTop, QVLadder::UpdateScore;
  std::string MapToUserData(const LadderValues& data) const override {
    return GetUserDataString(data, "name").value_or("");
  }
};

}  // namespace lumora
