/*
 * Lets texts bound in the container replace the default asset and bundle names; an empty text
 * leaves the default in place.
 */
#include "framework/commands/named_config_command.h"

namespace lumora {

void NamedConfigCommand::Inject(Injector& needs) {
  BaseInstallScriptableObjectCommand::Inject(needs);
  for (Replaceable* const own : {&asset, &bundle}) {
    std::string bound;
    needs.Optional(bound, own->id);
    if (!bound.empty()) own->name = std::move(bound);
  }
}

}  // namespace lumora
