#include "engine/services/container.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log.h"

namespace lumora {
namespace {

struct IManager {
  virtual ~IManager() = default;
  virtual std::string Kind() const = 0;
  std::string bundle;
};
struct Local : IManager {
  std::string Kind() const override { return "local"; }
};
struct Resources : IManager {
  std::string Kind() const override { return "resources"; }
};

struct BundlesFactory : Injected {};
using Maker = std::function<std::shared_ptr<IManager>()>;
struct RebindFactory : Injected {
  std::shared_ptr<Maker> expected;
  void Inject(Injector& needs) { needs(expected); }
};
struct ManagerFactory : BundlesFactory {
  std::shared_ptr<RebindFactory> rebind;
  std::string bundle;
  void Inject(Injector& needs) {
    needs(rebind);
    needs.Optional(bundle, "asset_bundle");
  }
};
struct View {
  std::shared_ptr<IManager> assets;
  void Inject(Injector& needs) { needs(assets); }
};

// Every module gets an asset manager that is set to the module's own bundle, though it asks for a plain one.
TEST(Container, AnswersDependOnWhoAsksAndFromWhere) {
  const auto project = Container::New();
  project->Bind<RebindFactory>().ToSelf().Inherited();
  project->Bind<IManager>()
      .By([](const Request& request) {
        const auto factory = request.from.MakeFor<ManagerFactory>(request);
        auto manager = (*factory->rebind->expected)();
        manager->bundle = factory->bundle;
        return manager;
      })
      .Inherited();
  const auto module = [&](const char* bundle) {
    const auto container = project->Child();
    container->Bind<std::string>("asset_bundle").Value(bundle);
    container->Bind<Maker>().Value([] { return std::make_shared<Local>(); }).When([](const Request& request) {
      return request.AskerIs<BundlesFactory>();
    });
    container->Bind<View>().ToSelf();
    return container;
  };
  const auto settings = module("settings_module"), map = module("map_module");
  EXPECT_EQ(settings->Get<View>()->assets->bundle, "settings_module");
  EXPECT_EQ(map->Get<View>()->assets->bundle, "map_module");
  EXPECT_EQ(map->Find<Maker>(), nullptr) << "only factories may see it";
}

struct ICommand {
  virtual ~ICommand() = default;
  virtual char Name() const = 0;
};
int built = 0;
template <char Letter>
struct Command : ICommand {
  Command() { ++built; }
  char Name() const override { return Letter; }
};
struct Sequence {
  std::vector<std::shared_ptr<ICommand>> commands;
  void Inject(Injector& needs) { needs.All(commands); }
  std::string Names() const {
    std::string names;
    for (const auto& command : commands) names += command->Name();
    return names;
  }
};
struct LoadingSequence : Sequence {};

TEST(Container, ListsWhatIsBoundForTheClassBeingBuilt) {
  const auto project = Container::New();
  project->Bind<ICommand>().To<Command<'a'>>().Into<Sequence>();
  project->Bind<ICommand>().To<Command<'b'>>().Into<LoadingSequence>();
  project->Bind<ICommand>().To<Command<'c'>>();
  EXPECT_EQ(project->Make<Sequence>()->Names(), "ac");
  EXPECT_EQ(project->Make<LoadingSequence>()->Names(), "bc");
  EXPECT_EQ((project->AllInto<ICommand, LoadingSequence>().size()), 2u);
  built = 0;
  const auto classes = project->ClassesInto<ICommand, Sequence>();
  EXPECT_EQ(classes.size(), 2u);
  EXPECT_EQ(classes[1].type, typeid(Command<'c'>));
  EXPECT_EQ(built, 0);
  project->UnbindTo<ICommand, Command<'c'>>();
  EXPECT_EQ(project->Make<Sequence>()->Names(), "a");
}

TEST(Container, TheNearestAndLastBindingWins) {
  const auto project = Container::New();
  const auto module = project->Child();
  project->Bind<IManager>().To<Local>();
  project->Bind<IManager>().To<Resources>().Single();
  EXPECT_EQ(project->Get<IManager>()->Kind(), "resources");
  EXPECT_EQ(module->Get<IManager>(), project->Get<IManager>());
  module->Bind<IManager>().To<Local>();
  EXPECT_EQ(module->Get<IManager>()->Kind(), "local");
  EXPECT_EQ(module->All<IManager>().size(), 3u);
  project->Rebind<IManager>().From<IManager>(module);
  EXPECT_EQ(project->Get<IManager>()->Kind(), "local");
}

struct Right;
struct Left {
  std::shared_ptr<Right> right;
  void Inject(Injector& needs) { needs(right); }
};
struct Right {
  std::weak_ptr<Left> left;
  void Inject(Injector& needs) { needs(left); }
};
struct Endless {
  std::shared_ptr<Endless> next;
  void Inject(Injector& needs) { needs(next); }
};

TEST(Container, ServicesMayNeedEachOtherButNotThemselvesForever) {
  const auto project = Container::New();
  project->Bind<Left>().ToSelf().Single();
  project->Bind<Right>().ToSelf().Single();
  const auto left = project->Get<Left>();
  EXPECT_EQ(left->right->left.lock(), left);
  project->Bind<Endless>().ToSelf();
  EXPECT_THROW(project->Get<Endless>(), ContainerError);
}

TEST(Container, AMissingBindingNamesWhoNeedsWhat) {
  const auto project = Container::New();
  try {
    project->Make<View>();
    FAIL();
  } catch (const ContainerError& error) {
    EXPECT_THAT(error.what(), testing::AllOf(testing::HasSubstr("IManager"), testing::HasSubstr("View")));
  }
  View kept;
  kept.assets = std::make_shared<Local>();
  const Request request{*project};
  Injector(request).Optional(kept.assets);
  EXPECT_NE(kept.assets, nullptr);
}

struct Service : IInitializable, ITickable, IDisposable {
  explicit Service(std::string& calls) : calls(calls) {}
  void Initialize() override { calls += 'i'; }
  void Tick() override {
    calls += 't';
    throw std::runtime_error("expected by the test");
  }
  void Dispose() override { calls += 'd'; }
  std::string& calls;
};

TEST(Container, CallsTheHooksOfWhatIsBoundToThem) {
  log::SetPrinting(false);
  std::string calls;
  const auto project = Container::New();
  const auto scene = project->Child();
  const auto service = std::make_shared<Service>(calls);
  scene->Bind<IInitializable>().Instance(service);
  scene->Bind<ITickable>().Instance(service);
  scene->Bind<IDisposable>().Instance(service);
  project->Start();
  project->Tick();
  EXPECT_EQ(calls, "") << "they belong to the scene";
  scene->Start();
  scene->Tick();
  scene->Tick();
  scene->Dispose();
  scene->Tick();
  EXPECT_EQ(calls, "ittd");
  log::SetPrinting(true);
}

}  // namespace
}  // namespace lumora
