#pragma once
#include <deque>
#include <memory>
#include <optional>
#include <typeindex>
#include <vector>

#include "engine/services/container.h"
#include "framework/commands/command.h"
#include "framework/routines/async_processor.h"
#include "sdk/core/logging/measure_controller.h"

namespace lumora {

// By order, then by the name of the class. Empty entries come first.
bool RunsBefore(const std::shared_ptr<ICommand>& a, const std::shared_ptr<ICommand>& b);

// Runs commands one at a time. One that fails does not stop the others; one that never tells its end holds them all.
// Each instance runs once.
class CommandSequence : public std::enable_shared_from_this<CommandSequence> {
 public:
  using Command = std::shared_ptr<ICommand>;

  // For one command in this order: started, then completed or failed. The last thing of all is OnSequenceCompleted.
  Event<ICommand&> OnCommandStarted, OnCommandCompleted;
  Event<const std::exception&> OnCommandFailed;
  Event<> OnSequenceCompleted;

  virtual ~CommandSequence() = default;
  void Inject(Injector& needs);
  // The commands in the order in which they run. Entries may be empty; they are skipped.
  void Installer(std::vector<Command> commands, std::shared_ptr<IAsyncProcessor> asyncProcessor);

  void Add(const Command& command);  // at the place of its order, before they run
  virtual void ExecuteCommands();

  // For a progress bar. Commands that join later do not count, so the current count drops by them.
  int TotalCommandsCount() const { return totalCommandsCount; }
  int CurrentCommandsCount() const { return totalCommandsCount - static_cast<int>(commands.size()); }

 protected:
  virtual void InjectMore(Injector&) {}
  virtual void OnCommandCompletedHandler(const Command& command);

  std::shared_ptr<IAsyncProcessor> asyncProcessor;
  std::deque<Command> commands;  // still waiting, the next one first

 private:
  static constexpr float Patience = 30;  // seconds, after which a command that still runs is named
  static Routine Watch(std::weak_ptr<CommandSequence> watched);
  void ExecuteNext();
  void Complete();
  void Execute(const Command& command);

  Command running;
  int totalCommandsCount = 0;
};

// A sequence that looks after each command for others that were bound meanwhile, and appends them.
class UpdatableCommandSequence : public CommandSequence {
 public:
  void ExecuteCommands() override;

 protected:
  using Classes = std::vector<std::type_index>;

  void InjectMore(Injector& needs) override;
  void OnCommandCompletedHandler(const Command& command) override;

  // The sequences whose commands it watches, and the commands it knows when it starts.
  virtual Classes GetSequenceTypes() const = 0;
  virtual Classes GetCurrentCommands() const { return injectedCommands; }
  Classes BoundCommands() const;  // for the sequences that it watches

  std::shared_ptr<lumora::Container> Container;  // the project's

 private:
  void AppendNewCommands();
  Classes injectedCommands, currentCommands;
  std::optional<Measured> sequenceTimer, commandTimer;
};

class PreloaderCommandSequence : public UpdatableCommandSequence {
 protected:
  Classes GetSequenceTypes() const override;
};

// Runs what is bound for loading screens or for no sequence in particular, and takes up start-up commands that are
// bound while it runs.
class LoadingCommandSequence : public UpdatableCommandSequence {
 protected:
  Classes GetSequenceTypes() const override;
  Classes GetCurrentCommands() const override { return BoundCommands(); }
};

}  // namespace lumora
