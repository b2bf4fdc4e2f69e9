#include "framework/states/state_machine.h"

#include <gtest/gtest.h>

namespace lumora {
namespace {

enum class Hud { Normal, Shop, Hidden };

struct Machine : BaseStateMachine<Hud> {
  struct State : BaseStateEntity {
    State(std::string& journal, char name) : journal(journal), name(name) {}
    void StartState() override { journal += {'>', name}; }
    void EndState() override { journal += {'<', name}; }
    void ProcessState() override { journal += name; }
    bool IsReadyForExit() override { return mayExit; }
    bool IsReadyForActivation() override { return mayStart; }
    std::string& journal;
    char name;
    bool mayExit = false, mayStart = false;
  };
  void Initialize() override {
    stateHandlers = {{Hud::Normal, normal}, {Hud::Shop, shop}, {Hud::Hidden, hidden}};
    stateTransitions = {{Hud::Normal, {Hud::Hidden, Hud::Shop}}};
    OnStateChangedAction = [this](Hud state) { journal += state == Hud::Hidden ? "!h" : "!s"; };
  }
  std::string journal;
  std::shared_ptr<State> normal = std::make_shared<State>(journal, 'n'), shop = std::make_shared<State>(journal, 's'),
                         hidden = std::make_shared<State>(journal, 'h');
};

TEST(StateMachine, GoesToTheFirstReadyStateOnceAStep) {
  Machine machine;
  machine.Initialize();
  machine.Start();
  machine.Process();
  machine.normal->mayExit = true;
  machine.Process();  // nowhere to go
  EXPECT_EQ(machine.journal, ">nnn");
  machine.shop->mayStart = machine.hidden->mayStart = true;
  machine.Process();
  EXPECT_EQ(machine.journal, ">nnnn<n>h!h");
  EXPECT_EQ(machine.CurrentStateType(), Hud::Hidden);
  machine.hidden->mayExit = true;
  machine.Process();  // it has no transitions
  EXPECT_EQ(machine.journal, ">nnnn<n>h!hh");
}

}  // namespace
}  // namespace lumora
