#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/commands/command.h"
#include "framework/rebinder/rebind_manager.h"

namespace lumora {

struct ModuleRebinderConfig {
  std::vector<std::string> ModulesToRebind;  // names of libraries
  bool IsEnabled = false;
  void Describe(Fields& fields) {
    fields("modules_to_rebind", ModulesToRebind);
    fields("enabled", IsEnabled);
  }
};

// Installs the libraries again that the configuration lists: at start-up and behind every loading screen, as often as
// the list has changed.
class RebindCommand : public BaseCommand {
 public:
  int Order() const override { return 100; }
  std::string Description() const override { return "Applying rebindings"; }
  void Inject(Injector& needs);
  Routine Execute() override;

 private:
  void RebindModules();

  std::shared_ptr<IRepository<ModuleRebinderConfig>> rebindConfig;
  std::shared_ptr<RebindManager> rebindManager;
  std::shared_ptr<Container> projectContainer;
};

}  // namespace lumora
