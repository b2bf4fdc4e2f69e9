#pragma once
#include <map>
#include <memory>
#include <string>

namespace lumora {
struct SpeedConfig;
}

namespace lumora::live {

// Plays a new player's start with this configuration, up to his first level. Answers with what he cannot get to: "the
// map", "a level", or nothing. `files` are the bytes behind each location.
std::string FindOutOfReach(std::shared_ptr<const SpeedConfig> config, const std::map<std::string, std::string>& files);

}  // namespace lumora::live
