#pragma once
#include <cstdint>
#include <string_view>

#include "sdk/content/config/qv_config_group.h"

// What the checks of modules (CheckConfig, CheckEvents) ask of values. A mistake is thrown as a text that names its
// path.
namespace lumora {

void ExpectAtLeast(int64_t least, const QVConfigGroup& node, std::string_view path);  // and a whole number
void ExpectText(const QVConfigGroup& node, std::string_view path);                    // that says something
void ExpectPool(const QVConfigGroup& node, std::string_view path);                    // the name of one of rewards

}  // namespace lumora
