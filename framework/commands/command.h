#pragma once
#include <exception>
#include <string>

#include "base/event.h"
#include "base/interface.h"
#include "base/type_name.h"
#include "engine/time/routine.h"

namespace lumora {

// One step of start-up or of a loading screen. A module binds its commands in the project container for the sequences
// that shall run them:
//
//   AddCommand<LoadLivesConfigCommand>(module);
//
// A command tells its end through exactly one of the two events; the sequence waits for it, and names one in the log
// that never does.
struct ICommand : Interface {
  virtual int Order() const = 0;                // the lowest runs first; equal ones in the order of their class names
  virtual std::string Description() const = 0;  // shown on the loading bar
  virtual Routine Execute() = 0;
  virtual std::string ClassName() const { return TypeName(typeid(*this)); }

  Event<> OnComplete;
  Event<const std::exception&> OnFail;
};

class BaseCommand : public ICommand {
 public:
  int Order() const override { return 0; }

 protected:
  void FireOnCompleteEvent() { OnComplete.Fire(); }
  void FireOnFailEvent(const std::exception& error) { OnFail.Fire(error); }
};

// Most commands are over when their work is done. This one tells so by itself.
class SimpleCommand : public BaseCommand {
 public:
  Routine Execute() final {
    Run();
    FireOnCompleteEvent();
    co_return;
  }

 private:
  virtual void Run() = 0;
};

}  // namespace lumora
