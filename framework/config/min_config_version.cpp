#include "framework/config/min_config_version.h"

#include <charconv>
#include <stdexcept>

#include "base/text.h"
#include "engine/services/container.h"

namespace lumora {

void MinConfigVersionManager::Inject(Injector& needs) { needs(appVersionManager); }

bool MinConfigVersionManager::OnCheckConfig(const QVPreparingConfig& config) {
  const auto least = config.TryGetString("min_version");
  return !least || ParseVersion(*least) <= ParseVersion(appVersionManager->Version());
}

std::vector<int> ParseVersion(std::string_view text) {
  std::vector<int> version;
  for (const std::string& part : Split(text, '.')) {
    const char* const end = part.data() + part.size();
    int number = -1;
    if (std::from_chars(part.data(), end, number).ptr != end || number < 0) version.resize(5);
    version.push_back(number);
  }
  if (version.size() < 2 || version.size() > 4)
    throw std::invalid_argument('"' + std::string(text) + "\" is no version");
  return version;
}

}  // namespace lumora
