/*
 * Tests single values of configuration nodes and throws a text that starts with the full path of
 * the value at fault. The expectations all report through Refuse, and CheckEach catches what a
 * group's check throws, so one pass can log mistakes from several groups. Within one group, the
 * first mistake ends its check.
 */
#include "framework/config/config_check.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <vector>

#include "base/text.h"
#include "base/zembla_logger.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {

void Refuse(const QVConfigGroup& node, std::string_view path, const std::string& reason) {
  node.TryGetRuntimeNode(path);  // who checks content knows the places of what was read
  throw std::invalid_argument(node.GetFullPath(path) + ": " + reason);
}

void CheckEach(const QVConfigGroup& node, const std::function<void(const QVConfigGroup&)>& check) {
  for (const QVConfigGroup& group : node.Groups()) try {
      check(group);
    } catch (const std::exception& mistake) {
      ZemblaLogger::LogError(mistake.what());
    }
}

void ExpectAtLeast(int64_t least, const QVConfigGroup& node, std::string_view path) {
  // Read as a double, so that a fraction such as 2.5 can be told apart and refused. Not-a-number
  // fails the same comparison, as it equals nothing.
  const double number = node.GetDouble(path);
  if (number != std::floor(number)) Refuse(node, path, "it must be a whole number");
  if (number < static_cast<double>(least)) Refuse(node, path, "it must be " + std::to_string(least) + " or more");
  // 2147483647 still passes, 2147483648 does not.
  if (number > INT32_MAX) Refuse(node, path, "it is too large");
}

void ExpectText(const QVConfigGroup& node, std::string_view path) {
  // Text made of blanks alone counts as empty.
  if (Trim(node.GetString(path)).empty()) Refuse(node, path, "it is empty");
}

void ExpectPool(const QVConfigGroup& node, std::string_view path) {
  const std::string pool = node.GetString(path);
  // An empty name is caught first, as the lookup would otherwise get a path that ends in a dot.
  if (pool.empty() || !QVConfig::TryGetNode("rewards.pools." + pool))
    Refuse(node, path, "there is no pool of rewards \"" + pool + '"');
}

void ExpectOneOf(std::span<const std::string_view> names, const QVConfigGroup& node, std::string_view path) {
  const std::string name = node.GetString(path);
  if (std::ranges::count(names, name)) return;
  const std::vector<std::string> known(names.begin(), names.end());
  Refuse(node, path, '"' + name + "\" is none of " + Join(known, ", "));
}

}  // namespace lumora
