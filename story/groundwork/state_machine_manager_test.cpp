/*
 * Checks the order in which a StateMachineManager steps busy machines, and that a step may destroy
 * what is being walked. A machine's default step appends its letter to one shared string, which
 * Frame returns and empties, so a result reads as the order of one update. Holders and machines
 * also change between frames, and the manager has to follow.
 */
#include "story/groundwork/state_machine_manager.h"

#include <gtest/gtest.h>

#include "engine/objects/world.h"

namespace lumora {
namespace {

struct BusyMachines : testing::Test {
  struct Holder : Component, IStateMachinesHolder {};
  struct Machine : IStateMachine {
    std::string Group() const override { return group; }
    void Process() override { step(); }
    std::string group;
    std::function<void()> step;
  };

  std::shared_ptr<Machine> Add(Holder& to, char name, std::string group = "", bool isBusy = true) {
    const auto machine = std::make_shared<Machine>();
    machine->group = std::move(group);
    machine->step = [this, name] { stepped += name; };
    machine->SetProcessingIsActive(isBusy);
    // Added twice, so the expected strings also show that a duplicate is stepped once.
    for (int i = 0; i < 2; ++i) to.AddStateMachine(machine);
    return machine;
  }
  std::string Frame() { return manager.Update(), std::exchange(stepped, ""); }

  World world;
  Holder &first = world.Create("first").Add<Holder>(), &second = world.Create("second").Add<Holder>();
  StateMachineManager manager;
  std::string stepped;
};

TEST_F(BusyMachines, AreSteppedGroupByGroupAsTheyBecameBusy) {
  const auto a = Add(first, 'a', "", false), b = Add(first, 'b', "views");
  for (Holder* holder : {&first, &second, &first}) manager.AddHolder(*holder);
  const auto c = Add(second, 'c', "default");
  EXPECT_EQ(Frame(), "cb");
  a->SetProcessingIsActive(true);
  // The empty group counts as "default": a joins behind c there, and b in "views" still comes last
  // though it was busy earlier.
  EXPECT_EQ(Frame(), "cab");
  c->SetProcessingIsActive(false);
  first.RemoveStateMachine(b);
  EXPECT_EQ(Frame(), "a");
  manager.RemoveHolder(first);
  c->SetProcessingIsActive(true);
  EXPECT_EQ(Frame(), "c");
}

TEST_F(BusyMachines, MayEndTheirHoldersOrTheWholeMapInTheirStep) {
  const auto a = Add(first, 'a'), b = Add(second, 'b'), c = Add(first, 'c');
  for (Holder* holder : {&first, &second}) manager.AddHolder(*holder);
  a->step = [this] { world.DestroyNow(first.Owner()); };
  // c shares the destroyed holder with a, so it must not be stepped; a's new step writes no
  // letter.
  EXPECT_EQ(Frame(), "b");
  b->step = [this] { manager.Clear(); };
  Frame();
  Add(second, 'd');
  EXPECT_EQ(Frame(), "");
}

}  // namespace
}  // namespace lumora
