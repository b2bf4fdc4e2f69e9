/*
 * Checks that modules named in the configuration are installed again by a loading sequence, and
 * that the class behind an interface can be chosen by its name. In the first test the installers
 * write letters into a file-wide string, so the order of the letters is the order of installing.
 * The second builds its entries by hand and applies them twice, through a factory in a child
 * container and through the manager for the whole project.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/commands/command_sequence.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "framework/rebinder/rebind_manager.h"
#include "framework/testing.h"

namespace lumora {
namespace {

// File-wide because the framework makes the installers from their types, so the test has no
// instance to ask.
std::string installed;
template <char Name>
struct Installs : BaseProjectInstaller {
  void InstallBindings(Container&) override { installed += Name; }
};

struct EndlessLives : PlaceholderLivesManager {};

ModuleLibraries Modules() {
  return {RebinderModule(),
          {"Zembla-A", Installers<Installs<'a'>>()},
          {"Zembla-B", Installers<Installs<'b'>>()},
          Library<ILivesManager, EndlessLives>("Zembla-Lives")};
}

TEST(Rebinder, InstallsTheListedLibrariesAgainWheneverTheListChanges) {
  TestProject game(Modules(), {}, Json::Parse(R"({"rebind_module_config": {"first": {
                     "modules_to_rebind": ["Zembla-B", "Zembla-A", "Zembla-B"], "enabled": true}}})"));
  InitSdk();
  const auto load = [&] {
    // Drops letters written before this load, so the result holds only what the sequence
    // installed.
    installed.clear();
    const auto sequence = game.project.Make<LoadingCommandSequence>();
    sequence->ExecuteCommands();
    game.Steps(4);
    return installed;
  };
  // The list says B, A, B and the answer is "ba": the order is the list's, not that of Modules(),
  // and the second B installs nothing more.
  EXPECT_EQ(load(), "ba");
  EXPECT_EQ(load(), "ba") << "a repeated name makes the list differ from what was rebound";
  EXPECT_EQ(game.errors.size(), 0u);
}

TEST(Rebinder, ChoosesClassesByName) {
  TestProject game(Modules());
  const auto rebinder = game.project.Get<IRebindManager>();
  EXPECT_EQ(rebinder->GetOverriding(TypeName<ILivesManager>()), nullptr);

  // A module with entries of its own gets another answer than the rest.
  const auto module = game.project.Child();
  const auto config = std::make_shared<RebindConfigScriptableObject>();
  // Two entries for one interface: the first names a class that does not exist, so the choice must
  // pass on to the second.
  config->RebindConfigEntity.RebindConfigs = {{TypeName<ILivesManager>(), "NoSuchClass"},
                                              {TypeName<ILivesManager>(), TypeName<EndlessLives>()}};
  module->Bind<RebindConfigScriptableObject>().Instance(config);
  module->Bind<EndlessLives>().ToSelf();
  module->Bind<ServiceClass>().Value(ServiceClass::Of<ILivesManager>());
  BindRebindFactories<ILivesManager>(game.project);
  const auto made = module->Get<IRebindFactory<ILivesManager>>()->Create();
  EXPECT_NE(dynamic_cast<EndlessLives*>(made.get()), nullptr);

  // The earlier binding of EndlessLives is the child's alone, so the project needs its own before
  // it can be rebound.
  game.project.Bind<EndlessLives>().ToSelf();
  rebinder->Rebind(game.project, config->RebindConfigEntity);
  EXPECT_NE(dynamic_cast<EndlessLives*>(game.project.Get<ILivesManager>().get()), nullptr);
  // The entries were used twice, yet the missing class is expected in the log once.
  EXPECT_THAT(game.errors, testing::ElementsAre("RebindManager:: Can't find concrete type: NoSuchClass"));
}

}  // namespace
}  // namespace lumora
