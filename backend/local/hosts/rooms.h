#pragma once
#include <vector>

#include "backend/api/skirmo.h"
#include "backend/local/hosts/host.h"

namespace lumora::backend::skirmo {

// A new room, which only these players may enter, as often as they like, for an hour.
MatchFoundState OpenRoom(HostState& state, const MatchConfigID& match, const std::vector<MatchUser>& users);

}  // namespace lumora::backend::skirmo
