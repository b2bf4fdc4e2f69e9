#pragma once
#include <memory>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/commands/command.h"
#include "framework/contracts/services.h"

namespace lumora {

class World;

class QVSDKManager : public IQVSDKManager {
 public:
  void Inject(Injector& needs);
  Routine Init() override;
  Routine Login() override;

 private:
  void ForwardToCrashReports();  // the lines that the loggers of the game and the SDK write for them

  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<SignalBus> signalBus;
  Subscription forwarding;
};

// The SDK takes over the player's profile. It calls back once, with a connection or without. From then on testers can
// open their console.
class QVApiInitCommand : public BaseCommand {
 public:
  int Order() const override { return -151; }
  std::string Description() const override { return "Init"; }
  void Inject(Injector& needs);
  Routine Execute() override;

 private:
  std::shared_ptr<World> world;
  std::shared_ptr<IQVSDKManager> sdk;
  std::shared_ptr<SignalBus> signalBus;
};

class LoginCommand : public BaseCommand {
 public:
  int Order() const override { return -9; }
  std::string Description() const override { return "Login"; }
  void Inject(Injector& needs) { needs(sdk); }
  Routine Execute() override;

 private:
  std::shared_ptr<IQVSDKManager> sdk;
};

// The last command: tells the backend how long the player had to wait.
class MeasurePreloadingTimeCommand : public BaseCommand {
 public:
  int Order() const override;
  std::string Description() const override { return "Opening PreloadingCompletePopup"; }
  void Inject(Injector& needs);
  Routine Execute() override;

 private:
  std::shared_ptr<World> world;
};

}  // namespace lumora
