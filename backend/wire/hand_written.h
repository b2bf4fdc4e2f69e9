// What one would write by hand with RapidJSON for two types, for the benchmark to compare with.
#pragma once

#include <string>
#include <string_view>

#include "backend/api/pelagon_common.h"
#include "backend/api/whirlo.h"

namespace lumora::backend::hand_written {

whirlo::ClientEvent ReadEvent(std::string_view json);
std::string Write(const whirlo::ClientEvent& event);
pelagon::common::NodeGroup ReadTree(std::string_view json);
std::string Write(const pelagon::common::NodeGroup& tree);

}  // namespace lumora::backend::hand_written
