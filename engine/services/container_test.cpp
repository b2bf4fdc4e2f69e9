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
struct ModuleView {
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
    container->Bind<ModuleView>().ToSelf();
    return container;
  };
  const auto settings = module("settings_module"), map = module("map_module");
  EXPECT_EQ(settings->Get<ModuleView>()->assets->bundle, "settings_module");
  EXPECT_EQ(map->Get<ModuleView>()->assets->bundle, "map_module");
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
    project->Make<ModuleView>();
    FAIL();
  } catch (const ContainerError& error) {
    EXPECT_THAT(error.what(), testing::AllOf(testing::HasSubstr("IManager"), testing::HasSubstr("ModuleView")));
  }
  ModuleView kept;
  kept.assets = std::make_shared<Local>();
  const Request request{*project};
  Injector(request).Optional(kept.assets);
  EXPECT_NE(kept.assets, nullptr);
}

// Needs the others first, and then a text that may be missing.
struct Accomplice;
struct Bystander {};
struct Onlooker {
  std::shared_ptr<Accomplice> accomplice;
  void Inject(Injector& needs) { needs(accomplice); }
};
struct Fragile {
  std::shared_ptr<Accomplice> accomplice;
  std::shared_ptr<Bystander> bystander;
  std::shared_ptr<Onlooker> onlooker;
  std::shared_ptr<std::string> text;
  static inline std::weak_ptr<Bystander> firstBystander;
  void Inject(Injector& needs) {
    needs(accomplice);
    needs(bystander);
    needs(onlooker);
    if (!needs.request.from.Has<std::string>()) firstBystander = bystander;
    needs(text);
  }
};
struct Accomplice {
  std::weak_ptr<Fragile> fragile;
  void Inject(Injector& needs) { needs(fragile, "public"); }
};

TEST(Container, ForgetsASingleThatFailedAndAllThatWereGivenIt) {
  const auto project = Container::New();
  const auto module = project->Child();
  module->Bind<Fragile>().ToSelf().Single();
  project->Bind<Fragile>("public").From<Fragile>(module).Single();
  project->Bind<Accomplice>().ToSelf().Single();
  project->Bind<Bystander>().ToSelf().Single();
  project->Bind<Onlooker>().ToSelf().Single();
  EXPECT_THROW(module->Get<Fragile>(), ContainerError);
  EXPECT_THROW(module->Get<Fragile>(), ContainerError);
  EXPECT_THROW(project->Get<Fragile>("public"), ContainerError);
  EXPECT_THROW(project->Get<Accomplice>(), ContainerError);
  EXPECT_THROW(project->Get<Onlooker>(), ContainerError);

  project->Bind<std::string>().Value("there");
  const auto fragile = project->Get<Fragile>("public");
  EXPECT_TRUE(fragile->text);
  EXPECT_TRUE(project->Get<Onlooker>()->accomplice->fragile.lock() == fragile);
  EXPECT_TRUE(fragile->bystander == Fragile::firstBystander.lock()) << "what was sound is not made twice";
}

struct Loader {
  std::string bundle;
  void Inject(Injector& needs) { needs.Optional(bundle, "asset_bundle"); }
};

TEST(Container, EachContainerHasItsOwnOfAnInheritedSingle) {
  const auto project = Container::New();
  project->Bind<Loader>().ToSelf().Single().Inherited();
  const auto map = project->Child(), shop = project->Child();
  map->Bind<std::string>("asset_bundle").Value("map");
  shop->Bind<std::string>("asset_bundle").Value("shop");
  EXPECT_EQ(map->Get<Loader>()->bundle, "map");
  EXPECT_EQ(project->Get<Loader>()->bundle, "");
  EXPECT_EQ(shop->Get<Loader>()->bundle, "shop");
  const std::weak_ptr<Loader> ofMap = map->Get<Loader>();
  EXPECT_TRUE(ofMap.lock() == map->Get<Loader>());
  map->Dispose();
  EXPECT_TRUE(ofMap.expired());
}

struct Leaver {
  std::shared_ptr<Container> container;
  static inline std::string lastWords;
  void Inject(Injector& needs) { needs(container); }
  ~Leaver() { lastWords = *container->Get<std::string>("asset_bundle") + *container->Get<std::string>(); }
};

TEST(Container, AServiceThatAModuleOffersToTheProjectCanStillAskWhileItEnds) {
  const auto project = Container::New();
  project->Bind<std::string>().Value(" ends");
  Container& module = *project->Child()->Child();
  module.Bind<std::string>("asset_bundle").Value("shop");
  module.Bind<Leaver>().ToSelf().Single();
  project->Bind<Leaver>().From<Leaver>(module).Single();
  project->Get<Leaver>();
  project->Dispose();
  EXPECT_EQ(Leaver::lastWords, "shop ends");
}

struct KnowsItself : Bystander, Local, std::enable_shared_from_this<KnowsItself> {};

TEST(Container, WhatItBuildsCanShareItself) {
  const auto project = Container::New();
  project->Bind<IManager>().To<KnowsItself>();
  EXPECT_FALSE(std::static_pointer_cast<KnowsItself>(project->Get<IManager>())->weak_from_this().expired());
  EXPECT_FALSE(project->Make<KnowsItself>()->weak_from_this().expired());
}

// Services that write down their calls: "ai " for the Initialize of a.
class ContainerHooks : public testing::Test {
 protected:
  struct Service : IInitializable, ITickable, IFixedTickable, ILateTickable, IDisposable {
    std::function<void(char)> note;
    std::function<void()> onTick = [] {};
    void Initialize() override { note('i'); }
    void Tick() override { note('t'), onTick(); }
    void FixedTick() override { note('f'); }
    void LateTick() override { note('l'); }
    void Dispose() override { note('d'); }
  };

  ContainerHooks() { log::SetPrinting(false); }
  ~ContainerHooks() override { log::SetPrinting(true); }

  Service& Add(Container& container, char name) {
    const auto service = std::make_shared<Service>();
    service->note = [this, name](char hook) { calls += {name, hook, ' '}; };
    Hook(container, service, std::string(1, name));
    container.Bind<Service>(std::string(1, name)).Instance(service);
    return *service;
  }
  static void Hook(Container& container, const std::shared_ptr<Service>& service, const std::string& id) {
    container.Bind<IInitializable>(id).Instance(service);
    container.Bind<ITickable>(id).Instance(service);
    container.Bind<IFixedTickable>(id).Instance(service);
    container.Bind<ILateTickable>(id).Instance(service);
    container.Bind<IDisposable>(id).Instance(service);
  }
  std::string After(void (Container::*step)(), Container* container = nullptr) {
    calls.clear();
    ((container ? container : project.get())->*step)();
    return calls;
  }

  std::string calls;
  int errors = 0;
  Subscription counting = log::OnMainThread([this](const log::Line&) { ++errors; });
  std::shared_ptr<Container> project = Container::New(), module = project->Child();
};

TEST_F(ContainerHooks, RunInTheOrderOfBindingThroughAllChildren) {
  Add(*module, 'a').onTick = [] { throw std::runtime_error("expected by the test"); };
  Add(*project, 'b');
  Add(*module->Child(), 'c');
  Hook(*project, module->Get<Service>("a"), "again");
  EXPECT_EQ(After(&Container::Tick), "");
  EXPECT_EQ(After(&Container::Start), "ai bi ci ");
  EXPECT_EQ(After(&Container::FixedTick), "af bf cf ");
  EXPECT_EQ(After(&Container::Tick), "at bt ct ");
  EXPECT_EQ(After(&Container::LateTick), "al bl cl ");
  EXPECT_EQ(After(&Container::Dispose, module.get()), "cd ad ");
  EXPECT_EQ(After(&Container::Dispose), "bd ");
  EXPECT_EQ(After(&Container::Tick), "");
}

TEST_F(ContainerHooks, OfAScopeAreItsOwn) {
  const auto scene = module->Scope();
  Add(*scene->Child(), 's');
  Add(*project, 'p');
  EXPECT_EQ(After(&Container::Start), "pi ");
  EXPECT_EQ(After(&Container::Start, scene.get()), "si ");
  EXPECT_EQ(After(&Container::Tick), "pt ");
  EXPECT_EQ(After(&Container::Tick, scene.get()), "st ");
  EXPECT_EQ(After(&Container::Dispose), "sd pd ");
}

TEST_F(ContainerHooks, FollowTheBindingsEvenInTheMiddleOfATick) {
  Service& first = Add(*project, 'a');
  Add(*project, 'b');
  Add(*module, 'c');
  project->Start();
  first.onTick = [&] {
    project->Unbind<ITickable>("a");
    project->Unbind<ITickable>("b");
    project->Unbind<IDisposable>("b");
    module->Dispose();
    Add(*project->Child(), 'n');
  };
  EXPECT_EQ(After(&Container::Tick), "at cd ");
  EXPECT_EQ(After(&Container::Tick), "ni nt ");
  Add(*project, 'z');
  EXPECT_EQ(After(&Container::Dispose), "zd nd ad ");
}

TEST_F(ContainerHooks, ATickMayEndItsContainer) {
  Add(*module, 'a').onTick = [&] { std::exchange(project, nullptr)->Dispose(); };
  Add(*project, 'b');
  project->Start();
  EXPECT_EQ(After(&Container::Tick), "at bd ad ");
}

TEST_F(ContainerHooks, GoOnWithoutWhatCannotBeBuilt) {
  built = 0;
  project->Bind<ModuleView>().ToSelf().Eager();
  module->Bind<ICommand>().To<Command<'e'>>().Eager();
  project->Bind<ITickable>().From<Service>(module, "missing");
  project->Bind<IDisposable>().From<Service>(module, "missing");
  Add(*module, 'a');
  EXPECT_EQ(After(&Container::Start), "ai ");
  EXPECT_EQ(built, 1);
  module->Bind<int>().Value(1);
  EXPECT_EQ(After(&Container::Tick), "at ");
  EXPECT_EQ(After(&Container::Dispose), "ad ");
  EXPECT_EQ(errors, 3);
}

}  // namespace
}  // namespace lumora
