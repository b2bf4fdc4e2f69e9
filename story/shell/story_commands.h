#pragma once
#include <memory>
#include <string>

#include "framework/commands/command.h"
#include "framework/contracts/story.h"

namespace lumora {

class Container;
class Injector;

// Has a map loaded, and ends once that plays, however long it takes.
class MapLoadingCommand : public BaseCommand {
 public:
  void Inject(Injector& needs);
  int Order() const override { return 10000; }
  Routine Execute() override;

 protected:
  virtual void LoadMap() = 0;

  std::shared_ptr<Container> container;

 private:
  Subscription waiting;
};

// The map of the current chapter. The first one begins the story, whose graph is the resource "MainStory".
class PreloadVarovUvazedeSceneCommand final : public MapLoadingCommand {
 public:
  std::string Description() const override { return "Loading Story Builder"; }

 private:
  void LoadMap() override;
};

class LoadSceneForNextMissionCommand final : public MapLoadingCommand {
 public:
  std::string Description() const override { return "Loading Scene For Next Mission"; }
  OnLoadSceneForMissionSignal Data;

 private:
  void LoadMap() override;
};

}  // namespace lumora
