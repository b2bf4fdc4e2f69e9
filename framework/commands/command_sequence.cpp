#include "framework/commands/command_sequence.h"

#include <algorithm>

#include "base/log.h"
#include "base/zembla_logger.h"
#include "framework/module_frame/install_modules.h"

namespace lumora {

bool RunsBefore(const std::shared_ptr<ICommand>& a, const std::shared_ptr<ICommand>& b) {
  if (!a || !b) return !a && b;
  if (a->Order() != b->Order()) return a->Order() < b->Order();
  return ComesBefore(ShortName(a->ClassName()), ShortName(b->ClassName()));
}

namespace {

// Listeners of a sequence cannot stop it.
template <class Event, class... Arguments>
void FireSafely(const char* name, const Event& event, Arguments&... arguments) {
  try {
    event.Fire(arguments...);
  } catch (const std::exception& error) {
    ZemblaLogger::LogError(std::string("Exception in ") + name + ". Message = " + log::TextOf(error));
  }
}

}  // namespace

void CommandSequence::Inject(Injector& needs) {
  std::vector<Command> bound;
  needs.All(bound);
  needs(asyncProcessor);
  Installer(std::move(bound), asyncProcessor);
  InjectMore(needs);
}

void CommandSequence::Installer(std::vector<Command> given, std::shared_ptr<IAsyncProcessor> processor) {
  std::ranges::stable_sort(given, RunsBefore);
  commands.assign(given.begin(), given.end());
  asyncProcessor = std::move(processor);
  totalCommandsCount = static_cast<int>(commands.size());
}

void CommandSequence::Add(const Command& command) {
  commands.insert(std::ranges::upper_bound(commands, command, RunsBefore), command);
  ++totalCommandsCount;
}

void CommandSequence::ExecuteCommands() {
  if (asyncProcessor && !commands.empty()) asyncProcessor->Process([weak = weak_from_this()] { return Watch(weak); });
  ExecuteNext();
}

Routine CommandSequence::Watch(std::weak_ptr<CommandSequence> watched) {
  for (std::weak_ptr<ICommand> before;;) {
    co_await Seconds(Patience);
    const auto self = watched.lock();
    if (!self || (!self->running && self->commands.empty())) co_return;
    if (self->running && before.lock() == self->running)
      ZemblaLogger::LogWarning("Still waiting for the command " + self->running->ClassName());
    before = self->running;
  }
}

void CommandSequence::ExecuteNext() {
  while (!commands.empty() && !commands.front()) {
    ZemblaLogger::LogError("Found empty command");
    commands.pop_front();
  }
  if (commands.empty()) return Complete();
  running = std::move(commands.front());
  commands.pop_front();
  Execute(running);
}

void CommandSequence::Complete() {
  try {
    OnSequenceCompleted.Fire();
  } catch (const std::exception& error) {
    ZemblaLogger::LogError("Exception in OnSequenceCompleted. Message: \"{0}\"\nStacktrace:\n{1}",
                           {error.what(), log::StackTrace()});
  }
}

void CommandSequence::Execute(const Command& command) {
  // Whatever a command does, its end counts once.
  const auto end = [weak = weak_from_this(), weakCommand = std::weak_ptr(command)](const std::exception* error) {
    const auto self = weak.lock();
    const Command command = weakCommand.lock();
    if (!self || !command || self->running != command) return;
    self->running = nullptr;
    if (error) {
      FireSafely("OnCommandFailed", self->OnCommandFailed, *error);
      self->ExecuteNext();
    } else {
      self->OnCommandCompletedHandler(command);
    }
  };
  command->OnComplete.On([end] { end(nullptr); }).Forever();
  command->OnFail.On([end](const std::exception& error) { end(&error); }).Forever();
  FireSafely("OnCommandStarted", OnCommandStarted, *command);
  asyncProcessor->Process([command, end]() -> Routine {
    try {
      co_await command->Execute();
    } catch (const std::exception& error) {
      log::Exception(error);
      end(&error);  // else it would hold the sequence forever
    }
  });
}

void CommandSequence::OnCommandCompletedHandler(const Command& command) {
  FireSafely("OnCommandCompleted", OnCommandCompleted, *command);
  ExecuteNext();
}

// --- sequences that grow

void UpdatableCommandSequence::InjectMore(Injector& needs) {
  needs(Container, "ProjectContainer");
  for (const BoundClass& bound : Container->ClassesFor(needs.request, typeid(ICommand)))
    injectedCommands.push_back(bound.type);
  OnCommandStarted
      .On([this](ICommand& command) {
        const std::string description = command.Description();
        if (description.empty()) ZemblaLogger::LogError("Command has not description! " + command.ClassName());
        commandTimer.emplace("Command: ", description);
      })
      .Forever();
  OnCommandCompleted.On([this](ICommand&) { commandTimer.reset(); }).Forever();
  OnCommandFailed.On([this](const std::exception&) { commandTimer.reset(); }).Forever();
  OnSequenceCompleted.On([this] { sequenceTimer.reset(); }).Forever();
}

void UpdatableCommandSequence::ExecuteCommands() {
  sequenceTimer.emplace("CommandSequence Execution");
  currentCommands = GetCurrentCommands();
  CommandSequence::ExecuteCommands();
}

void UpdatableCommandSequence::OnCommandCompletedHandler(const Command& command) {
  asyncProcessor->ScheduleNextFrame([this, self = shared_from_this(), command] {
    log::Guarded([this] { AppendNewCommands(); });  // new ones that cannot be made must not hold the others
    CommandSequence::OnCommandCompletedHandler(command);
  });
}

UpdatableCommandSequence::Classes UpdatableCommandSequence::BoundCommands() const {
  Classes classes;
  for (const std::type_index sequence : GetSequenceTypes())
    for (const BoundClass& bound : Container->ClassesFor({*Container, sequence}, typeid(ICommand)))
      classes.push_back(bound.type);
  return classes;
}

void UpdatableCommandSequence::AppendNewCommands() {
  if (BoundCommands().size() == currentCommands.size()) return;
  const auto isIn = [](const Classes& list, std::type_index type) {
    return std::ranges::find(list, type) != list.end();
  };
  for (const std::type_index sequence : GetSequenceTypes()) {
    const Request request{*Container, sequence};
    Classes fresh;
    for (const BoundClass& bound : Container->ClassesFor(request, typeid(ICommand)))
      if (!isIn(currentCommands, bound.type)) fresh.push_back(bound.type);
    if (fresh.empty()) continue;
    currentCommands.insert(currentCommands.end(), fresh.begin(), fresh.end());
    const auto isFresh = [&](std::type_index type) { return isIn(fresh, type); };
    for (const auto& made : Container->AllFor(request, typeid(ICommand), isFresh))
      commands.push_back(std::static_pointer_cast<ICommand>(made));
  }
}

UpdatableCommandSequence::Classes PreloaderCommandSequence::GetSequenceTypes() const {
  return {typeid(PreloaderCommandSequence)};
}

UpdatableCommandSequence::Classes LoadingCommandSequence::GetSequenceTypes() const {
  return {typeid(LoadingCommandSequence), typeid(PreloaderCommandSequence)};
}

}  // namespace lumora
