#include "engine/objects/world.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/objects/bound_event.h"
#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"

namespace lumora {
namespace {

using testing::ElementsAre;

std::string calls;

// Writes down every hook with the first letter of its object's name.
struct Witness : Component {
  std::shared_ptr<std::string> service;
  int filled = 0, state = 0;
  void Describe(Fields& fields) override {
    fields("filled", filled);
    fields.Operation("Add", &Witness::Add);
  }
  void Add(int more) { state += more; }
  void Tell(const char* hook) { calls += std::string(calls.empty() ? "" : " ") + Owner().name[0] + hook; }
  void Inject(Injector& needs) override {
    needs(service);
    Tell(":inject");
  }
  void Created() override { Tell(":created"); }
  void Enabled() override { Tell(":on"); }
  void Disabled() override { Tell(":off"); }
  void Start() override { Tell(":start"); }
  void Update() override { Tell(":update"); }
  void Destroyed() override { Tell(":destroyed"); }
};
struct IView {
  virtual ~IView() = default;
  virtual int Show() = 0;
};
struct Panel : Component, IView {
  Ref<Witness> witness;
  Ref<Object> icon, outside;
  std::vector<Ref<Object>> list;
  Color color;
  int Show() override { return 7; }
  void Describe(Fields& fields) override {
    fields("witness", witness);
    fields("icon", icon);
    fields("outside", outside);
    fields("list", list);
    fields("color", color);
  }
};

class WorldTest : public testing::Test {
 protected:
  WorldTest() {
    calls.clear();
    classes.Add<Witness>();
    classes.Add<Panel>();
  }
  std::string Calls() { return std::exchange(calls, ""); }

  World world;
  ClassTable classes;
};

TEST_F(WorldTest, HooksRunInTheirOrder) {
  Object& a = world.Create("a");
  a.Add<Witness>();
  EXPECT_EQ(Calls(), "a:created a:on");
  world.Step(0.02);
  world.Step(0.02);
  EXPECT_EQ(Calls(), "a:start a:update a:update");
  a.SetActive(false);
  world.Step(0.02);
  a.SetActive(true);
  world.Step(0.02);
  EXPECT_EQ(Calls(), "a:off a:on a:update");
  world.Destroy(a);
  EXPECT_EQ(Calls(), "");
  world.Step(0.02);
  EXPECT_EQ(Calls(), "a:update a:off a:destroyed");
}

TEST_F(WorldTest, WhatWasNeverActiveHearsNothingOfItsEnd) {
  Object& parent = world.Create("parent");
  parent.SetActive(false);
  Object& a = world.Create("a", &parent);
  a.Add<Witness>();
  world.DestroyNow(parent);
  EXPECT_EQ(Calls(), "");
}

// Only a sanitizer sees it when the frame loop still looks at them.
TEST_F(WorldTest, ComponentsThatHaveStartedCanGo) {
  struct Starter : Component {
    void Describe(Fields&) override {}
    void Start() override {}
  };
  Object& object = world.Create("A");
  object.Add<Starter>();
  world.Step(0.02);
  world.Destroy(object);
  for (int i = 0; i < 3; ++i) world.Step(0.02);
  EXPECT_TRUE(world.All<Starter>().empty());
}

TEST_F(WorldTest, StartComesFirstWheneverAComponentIsMade) {
  struct Newcomer : Component {
    bool leaves = false;
    void Start() override { calls += 's', SetEnabled(!leaves); }
    void FixedUpdate() override { calls += 'f'; }
    void Update() override { calls += 'u'; }
    void LateUpdate() override { calls += 'l'; }
  };
  const struct {
    Phase madeIn;
    bool leaves;
    const char* calls;
  } cases[] = {{Phase::Input, false, "sful|ful"}, {Phase::Start, false, "sful|ful"}, {Phase::Fixed, false, "sul|ful"},
               {Phase::Update, false, "sl|ful"},  {Phase::Late, false, "|sful"},     {Phase::Start, true, "s|"}};
  for (const auto& each : cases) {
    Object& object = world.Create("a");
    const Subscription making = world.On(each.madeIn, [&] { object.GetOrAdd<Newcomer>().leaves = each.leaves; });
    world.Step(0.02);
    calls += '|';
    world.Step(0.02);
    EXPECT_EQ(Calls(), each.calls);
    world.DestroyNow(object);
  }
}

TEST_F(WorldTest, UsingAnEmptyReferenceCostsOneErrorAndTheFrameGoesOn) {
  struct Careless : Component {
    Ref<Object> target;
    void Update() override { target->SetActive(false); }
    void LateUpdate() override { (*target).SetActive(false); }
  };
  Careless& careless = world.Create("careless").Add<Careless>();
  world.Create("a").Add<Witness>();
  const Subscription focus = world.focusChanged.On([&](bool) { careless.target->SetActive(false); });
  bool isTold = false;
  const Subscription behindIt = world.focusChanged.On([&](bool) { isTold = true; });
  std::vector<std::string> errors;
  const Subscription hearing = log::OnMainThread([&](const log::Line& line) { errors.push_back(line.text); });
  log::SetPrinting(false);
  Calls();
  world.Step(0);
  careless.target = world.Create("gone");
  world.DestroyNow(*careless.target);
  world.SetFocus(false);
  log::SetPrinting(true);
  EXPECT_EQ(Calls(), "a:start a:update");
  ASSERT_EQ(errors.size(), 3u);
  EXPECT_THAT(errors[1], testing::HasSubstr("a reference to Object was used, but it refers to nothing"));
  EXPECT_THAT(errors[2], testing::HasSubstr("is destroyed"));
  EXPECT_TRUE(isTold);
}

TEST_F(WorldTest, AMachineThatHasSleptTellsThatThePlayerReturns) {
  std::vector<bool> news;
  const Subscription hearing = world.focusChanged.On([&](bool focused) { news.push_back(focused); });
  const auto sleep = [&] { world.Step(World::Absence); };
  world.Step(World::Absence / 2);
  EXPECT_THAT(news, testing::IsEmpty()) << "a long load";
  sleep();
  EXPECT_THAT(news, ElementsAre(true));
  world.SetFocus(false);
  sleep();
  EXPECT_THAT(news, ElementsAre(true, false)) << "nobody has come back yet";
}

TEST_F(WorldTest, AComponentThatGoesMayTakeItsObjectAlong) {
  struct Captain : Component {
    void Disabled() override { GetWorld().DestroyNow(Owner()); }
    void Destroyed() override {
      Run([]() -> Routine { co_await NextFrame(); });
    }
  };
  for (const bool isSwitchedOff : {false, true}) {
    const Ref<Object> ship = world.Create("ship");
    auto& captain = ship->Add<Captain>();
    world.Create("mate", ship.Get()).Add<Witness>();
    isSwitchedOff ? ship->SetActive(false) : world.Destroy(captain);
    world.Step(0);
    EXPECT_FALSE(ship);
    EXPECT_THAT(Calls(), testing::EndsWith("m:off m:destroyed"));
    EXPECT_TRUE(world.routines.Empty());
  }
}

TEST_F(WorldTest, WhatIsPutBelowADestroyedObjectGoesWithIt) {
  Object& gone = world.Create("gone");
  world.DestroyNow(gone);
  const Ref<Object> late = world.Create("late", &gone);
  gone.SetParent(nullptr);
  world.Step(0);
  EXPECT_FALSE(late);
  EXPECT_EQ(world.ActiveScene().top->ChildCount(), 0u);
}

// Has done much already when it finds its service missing.
struct Hasty : Witness {
  static inline Ref<Hasty> last;
  void Inject(Injector& needs) override {
    last = this;
    Run([]() -> Routine {
      co_await NextFrame();
      calls += "routine";
    });
    Witness::Inject(needs);
  }
};

TEST_F(WorldTest, AFailedInjectionLeavesNothingBehind) {
  classes.Add<Hasty>();
  const TemplateSources sources{classes, {}, {}};
  const Json document =
      Json::Parse(R"({"name": "a", "children": [{"name": "b", "components": [{"class": "Hasty"}]}]})");
  const auto stored = ReadTemplate(world, document, sources);
  const auto container = Container::New();
  Object& parent = world.Create("parent");
  const std::function<void()> ways[] = {
      [&] { Instantiate(*container, *stored, &parent); }, [&] { AddInjected<Hasty>(*container, parent); },
      [&] { AddInjectedOrDestroy(*container, world.Create("c", &parent), ClassInfo::Of<Hasty>()); },
      [&] { ReadObject(world, document, sources, parent, [&](Component& next) { container->Inject(next); }); }};
  for (const auto& way : ways) {
    EXPECT_THROW(way(), ContainerError);
    EXPECT_FALSE(Hasty::last);
    parent.SetActive(false);
    parent.SetActive(true);
    world.Step(0);
    EXPECT_EQ(Calls(), "");
    EXPECT_EQ(parent.ChildCount() + parent.Components().size(), 0u);
    EXPECT_EQ(world.Templates().top->ChildCount(), 1u);
  }
}

TEST_F(WorldTest, AnObjectCanBeClonedBelowItselfButNotPutThere) {
  Object& top = world.Create("top");
  Object& inner = world.Create("inner", &top);
  top.Add<Panel>().icon = inner;
  Object& copy = world.Clone(top, &inner);
  EXPECT_EQ(copy.Parent(), &inner);
  ASSERT_EQ(copy.ChildCount(), 1u);
  EXPECT_EQ(copy.Child(0).ChildCount(), 0u);
  EXPECT_EQ(copy.Get<Panel>()->icon, &copy.Child(0));
  world.Clone(top, &top);
  EXPECT_EQ(world.All<Panel>().size(), 4u);

  log::SetPrinting(false);
  top.SetParent(&top);
  top.SetParent(&copy);
  log::SetPrinting(true);
  EXPECT_EQ(top.Parent(), nullptr);
}

TEST_F(WorldTest, UpdatesFollowTheOrderOfCreation) {
  Object& a = world.Create("a");
  Object& b = world.Create("b");
  b.SetActive(false);
  b.Add<Witness>();
  a.Add<Witness>();
  b.SetActive(true);
  world.Step(0);
  Calls();
  world.Step(0);
  EXPECT_EQ(Calls(), "b:update a:update");
}

TEST_F(WorldTest, ClonesCopyFieldsAndTurnReferencesIntoTheCopy) {
  Object& outside = world.Create("outside");
  Object& top = world.Create("top");
  Object& icon = world.Create("icon", &top);
  Witness& witness = icon.Add<Witness>();
  witness.filled = 3;
  witness.state = 9;
  Panel& panel = top.Add<Panel>();
  panel.witness = witness;
  panel.icon = icon;
  panel.outside = outside;
  panel.list = {icon, outside};
  panel.color = {0, 1, 0, 1};

  Object& copy = world.Clone(top);
  const Panel& twin = *copy.Get<Panel>();
  EXPECT_EQ(copy.name, "top(Clone)");
  EXPECT_EQ(twin.icon, &copy.Child(0));
  EXPECT_EQ(twin.outside, &outside);
  EXPECT_EQ(twin.list[0], &copy.Child(0));
  EXPECT_EQ(twin.color, panel.color);
  EXPECT_NE(twin.witness, &witness);
  EXPECT_EQ(twin.witness->filled, 3);
  EXPECT_EQ(twin.witness->state, 0);
  EXPECT_EQ(copy.Get<IView>()->Show(), 7);

  world.Destroy(outside);
  EXPECT_TRUE(twin.outside);
  world.Step(0);
  EXPECT_FALSE(twin.outside);
}

TEST_F(WorldTest, TemplatesAreInjectedBeforeAnyHookParentsFirst) {
  const Json button = Json::Parse(R"({"name": "button", "components": [{"class": "Witness", "filled": 1}]})");
  const Json document = Json::Parse(R"({
    "name": "popup", "rect": {"size": [100, 50]},
    "components": [{"class": "Panel", "witness": "yes", "icon": "yes/label", "color": "#ff0000"}, {"class": "Witness"}],
    "children": [
      {"template": "ui/button", "name": "yes", "set": {":Witness": {"filled": 5}}, "children": [{"name": "label"}]},
      {"template": "ui/button", "active": false}]})");
  const TemplateSources sources{classes, [&](auto name) { return name == "ui/button" ? &button : nullptr; }, {}};
  const auto stored = ReadTemplate(world, document, sources);
  EXPECT_EQ(Calls(), "");
  EXPECT_TRUE(stored->Top().IsTemplate());
  EXPECT_EQ(world.All<Panel>(Include::Inactive).size(), 0u);

  const auto container = Container::New();
  container->Bind<std::string>().Value("service");
  Object& popup = Instantiate(*container, *stored);
  EXPECT_EQ(Calls(), "p:inject y:inject b:inject p:created p:on y:created y:on");
  EXPECT_EQ(popup.Get<Panel>()->witness->filled, 5);
  EXPECT_EQ(popup.Get<Panel>()->icon->name, "label");
  EXPECT_EQ(popup.GetRect(), (Rect{-50, -25, 100, 50}));
}

TEST_F(WorldTest, MistakesInDocumentsNameTheirPlace) {
  const Json broken = Json::Parse("{\"components\": [\n{\"class\": \"Witness\", \"filled\": true}]}");
  const TemplateSources sources{classes, [&](auto name) { return name == "broken" ? &broken : nullptr; }, {}};
  const struct {
    const char* text;
    const char* message;
  } cases[] = {
      {R"({"components": [{"class": "Witnes"}]})", "column 27: there is no class \"Witnes\""},
      {R"({"components": [{"class": "Witness", "filed": 1}]})", "\"filed\" is not known here; expected one of: filled"},
      {R"({"components": [{"class": "Panel", "icon": "a/b"}]})", "there is no object \"a/b\""},
      {R"({"components": [{"class": "Panel", "color": "red"}]})", "expected a colour like"},
      {R"({"colour": 1})", "\"colour\" is not known here"},
      {R"({"template": "other"})", "there is no template \"other\""},
      {R"({"children": [{"template": "broken"}]})",
       "line 1, column 28: in template \"broken\": line 2, column 32: expected a number, found true or false"},
  };
  for (const auto& [text, message] : cases) {
    try {
      ReadTemplate(world, Json::Parse(text), sources);
      ADD_FAILURE() << "read without an error: " << text;
    } catch (const JsonError& error) {
      EXPECT_THAT(error.what(), testing::HasSubstr(message));
    }
  }
  EXPECT_EQ(world.Templates().top->ChildCount(), 0u);
}

TEST_F(WorldTest, OperationsAreCalledByName) {
  Witness& witness = world.Create("a").Add<Witness>();
  witness.Class().layout().FindOperation("Add")->call(witness, Json(4));
  EXPECT_EQ(witness.state, 4);
}

struct Switch : Component {
  BoundEvent<int> onTurn;
  void Describe(Fields& fields) override { fields("onTurn", onTurn); }
};

TEST_F(WorldTest, DocumentsBindOperationsToEvents) {
  classes.Add<Switch>();
  const TemplateSources sources{classes, {}, {}};
  const auto stored = ReadTemplate(world, Json::Parse(R"({
      "name": "a", "components": [{"class": "Switch", "onTurn": ["b:Witness.Add", {"call": "b:Witness.Add", "argument": 40}]}],
      "children": [{"name": "b", "components": [{"class": "Witness"}]}]})"),
                                   sources);
  Object& copy = world.Clone(stored->Top());
  int heard = 0;
  copy.Get<Switch>()->onTurn.On([&](int) { heard = copy.Child(0).Get<Witness>()->state; }).Forever();
  copy.Get<Switch>()->onTurn.Fire(2);
  EXPECT_EQ(heard, 42);
  EXPECT_THROW(
      ReadTemplate(world, Json::Parse(R"({"components": [{"class": "Switch", "onTurn": ["Switch.Fly"]}]})"), sources),
      JsonError);
}

TEST_F(WorldTest, PlacesSurviveANewParent) {
  Object& parent = world.Create("parent");
  parent.SetLocalPosition({10, 0});
  parent.SetLocalEuler({0, 0, 90});
  parent.SetLocalScale({2, 2, 1});
  Object& child = world.Create("child");
  child.SetPosition({10, 4});
  child.SetParent(&parent, Placement::World);
  EXPECT_NEAR(child.LocalPosition().x, 2, 1e-5);
  EXPECT_NEAR(child.LocalPosition().y, 0, 1e-5);
  parent.SetLocalPosition({0, 0});
  EXPECT_NEAR(child.Position().x, 0, 1e-5);
  EXPECT_NEAR(child.Position().y, 4, 1e-5);
  EXPECT_NEAR(child.WorldScale().x, 1, 1e-5);
}

TEST_F(WorldTest, RectanglesFollowTheirAnchorsAtOnce) {
  Object& canvas = world.Create("canvas");
  canvas.SetPlace({{}, {}, {0, 0}, {}, {400, 800}});
  Object& panel = world.Create("panel", &canvas);
  panel.SetPlace({{0, 1}, {1, 1}, {0.5f, 1}, {0, -20}, {-40, 100}});  // a bar 20 below the top
  EXPECT_EQ(panel.WorldCorners().bottomLeft, Vec3(20, 680));
  EXPECT_EQ(panel.WorldCorners().topRight, Vec3(380, 780));
  canvas.SetSizeDelta({600, 900});
  EXPECT_EQ(panel.WorldCorners().topRight, Vec3(580, 880));
}

TEST_F(WorldTest, FindsObjectsByPath) {
  Object& canvas = world.Create("Canvas");
  Object& popup = world.Create("Popup", &canvas);
  Object& title = world.Create("Title", &popup);
  EXPECT_EQ(world.Find("Popup/Title"), &title);
  EXPECT_EQ(world.Find("/Canvas/Popup"), &popup);
  EXPECT_EQ(world.Find("/Popup"), nullptr);
  popup.SetActive(false);
  EXPECT_EQ(world.Find("Title"), nullptr);
}

TEST_F(WorldTest, FindsComponentsThatCameAfterTheLastSearch) {
  Object& shelf = world.Create("Shelf");
  Object& box = world.Create("Box", &world.Create("Room"));
  EXPECT_FALSE(shelf.InChildren<Panel>() || world.First<Panel>());
  Panel& panel = world.Create("Deep", &box).Add<Panel>();
  EXPECT_EQ(world.First<Panel>(), &panel);
  EXPECT_EQ(shelf.InChildren<Panel>(), nullptr);
  box.SetParent(&shelf);
  EXPECT_EQ(shelf.InChildren<Panel>(), &panel);
  EXPECT_EQ(shelf.InChildren<Component>(), &panel);
}

TEST_F(WorldTest, RoutinesWaitAndEndWithTheirObject) {
  std::string steps;
  const auto inner = [&](int frames) -> Routine {
    steps += 'i';
    for (int i = 0; i < frames; ++i) co_await NextFrame();
    steps += 'I';
  };
  Object& object = world.Create("a");
  Panel& panel = object.Add<Panel>();
  panel.Run([&]() -> Routine {
    co_await inner(0);
    co_await Done([] { return true; });
    steps += 'a';
    co_await inner(1);
    co_await Seconds(0.05);
    steps += 'b';
    while (true) co_await NextFrame(), steps += '.';
  });
  EXPECT_EQ(steps, "iIai");
  world.Step(0.02);
  EXPECT_EQ(steps, "iIaiI");
  for (int i = 0; i < 4; ++i) world.Step(0.02);
  EXPECT_EQ(steps, "iIaiIb.");
  panel.SetEnabled(false);
  world.Step(0.02);
  object.SetActive(false);
  object.SetActive(true);
  world.Step(0.02);
  EXPECT_EQ(steps, "iIaiIb..");
  EXPECT_TRUE(world.routines.Empty());
}

TEST_F(WorldTest, AWaitNeverEndsInTheFrameInWhichItBegan) {
  int ended = 0;
  const Subscription early = world.On(Phase::Input, [&] {
    world.routines.Run([&]() -> Routine {
      co_await NextFrame();
      ++ended;
    });
  });
  world.Step(0.02);
  EXPECT_EQ(ended, 0);
  world.Step(0.02);
  EXPECT_EQ(ended, 1);
}

TEST_F(WorldTest, AnErrorEndsOnlyItsOwnRoutine) {
  log::SetPrinting(false);
  int steps = 0;
  const auto fails = []() -> Routine {
    co_await NextFrame();
    throw std::runtime_error("expected by the test");
  };
  world.routines.Run([&]() -> Routine { return fails(); });
  world.routines.Run([&]() -> Routine {
    try {
      co_await fails();
    } catch (const std::runtime_error&) {
      ++steps;
    }
  });
  world.Step(0);
  EXPECT_EQ(steps, 1);
  EXPECT_TRUE(world.routines.Empty());
  log::SetPrinting(true);
}

TEST_F(WorldTest, SignalsReachTheirSubscribersAndComponentsStopListeningWhenTheyEnd) {
  struct Won {
    int Level;
  };
  SignalBus bus;
  bus.Declare<Won>();
  std::vector<int> levels;
  Panel& panel = world.Create("a").Add<Panel>();
  panel.Keep(bus.On<Won>([&](const Won& won) { levels.push_back(won.Level); }));
  int named = 0;
  auto byName = bus.OnName(TypeName<Won>(), [&] { ++named; });
  bus.Fire(Won{7});
  world.DestroyNow(panel.Owner());
  bus.Fire(Won{8});
  EXPECT_THAT(levels, ElementsAre(7));
  EXPECT_EQ(named, 2);
  EXPECT_THAT(SignalText(Won{7}), testing::EndsWith("Won (Level: 7)"));
}

TEST_F(WorldTest, ASceneEndsWithItsContainerWhileItsOwnCodeRuns) {
  struct Leaver : Component {
    void Update() override {
      World& world = GetWorld();
      world.RemoveScene(Owner().GetScene());
      calls += "still here";
      EXPECT_FALSE(Ref<Leaver>(this));
    }
  };
  Scene& scene = world.AddScene("Level");
  const std::weak_ptr<Container> container = scene.container = Container::New();
  world.Create("a", scene.top.get()).Add<Leaver>();
  Object& stays = world.Create("stays");
  world.Step(0);
  EXPECT_EQ(Calls(), "still here");
  EXPECT_TRUE(container.expired());
  EXPECT_TRUE(stays.IsActive());
}

std::unique_ptr<World> lastWorld;

TEST(World, MayEndWithTheProgramAndIsSearchedEvenThen) {
  struct Seeker : Component {
    void Destroyed() override { std::fprintf(stderr, "%zu live", Owner().All<Panel>().size()); }
  };
  const auto endProgram = [] {
    lastWorld = std::make_unique<World>();
    Object& object = lastWorld->Create("x");
    object.Add<Seeker>();
    object.Add<Panel>();
    EXPECT_TRUE(object.InChildren<IView>());
    std::exit(0);
  };
  GTEST_FLAG_SET(death_test_style, "threadsafe");  // a copy of this process would lack the threads of other tests
  EXPECT_EXIT(endProgram(), testing::ExitedWithCode(0), "^0 live$");
}

}  // namespace
}  // namespace lumora
