#include "modules/customization/random_names.h"

#include "base/text.h"

namespace lumora {

void RandomNameSelector::Inject(Injector& needs) {
  needs(config);
  needs(random);
}

std::string RandomNameSelector::GetRandomName() {
  if (names.empty())
    for (const std::string_view name : Split(config->GenderNeutralNames->text, '\n'))
      if (!name.empty()) names.emplace_back(name);
  return names.at(random->NextInt(0, static_cast<int>(names.size())));
}

}  // namespace lumora
