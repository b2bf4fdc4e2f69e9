#include "framework/config/config_check.h"

#include <cmath>

#include "base/text.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {

void ExpectAtLeast(int64_t least, const QVConfigGroup& node, std::string_view path) {
  const double number = node.GetDouble(path);
  if (number != std::floor(number)) node.Fail(path, "it must be a whole number");
  if (number < static_cast<double>(least)) node.Fail(path, "it must be " + std::to_string(least) + " or more");
}

void ExpectText(const QVConfigGroup& node, std::string_view path) {
  if (Trim(node.GetString(path)).empty()) node.Fail(path, "it is empty");
}

void ExpectPool(const QVConfigGroup& node, std::string_view path) {
  const std::string pool = node.GetString(path);
  if (pool.empty() || !QVConfig::TryGetNode("rewards.pools." + pool))
    node.Fail(path, "there is no pool of rewards \"" + pool + '"');
}

}  // namespace lumora
