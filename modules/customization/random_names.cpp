#include "modules/customization/random_names.h"

#include "base/text.h"
#include "base/zembla_logger.h"

namespace lumora {

void RandomNameSelector::Inject(Injector& needs) {
  needs(config);
  needs(random);
}

std::string RandomNameSelector::GetRandomName() {
  if (names.empty() && config->GenderNeutralNames)
    for (const std::string_view name : Split(config->GenderNeutralNames->text, '\n'))
      if (!name.empty()) names.emplace_back(name);
  if (!names.empty()) return names[random->NextInt(0, static_cast<int>(names.size()))];
  ZemblaLogger::LogError("There are no names to propose for the player's figure.");
  return "";  // the player writes one
}

}  // namespace lumora
