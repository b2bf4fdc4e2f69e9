#pragma once
#include <map>
#include <string>

#include "base/json.h"

namespace lumora::live {

// Plays a new player's start with this configuration, up to his first level. Answers with what he cannot get to: "the
// map", "a level", or nothing. `files` are the bytes behind each location.
std::string FindOutOfReach(const Json& config, const std::map<std::string, std::string>& files);

}  // namespace lumora::live
