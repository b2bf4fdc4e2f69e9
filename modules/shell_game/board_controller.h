#pragma once
#include <memory>
#include <vector>

#include "engine/services/container.h"
#include "modules/shell_game/rewards_manager.h"
#include "modules/shell_game/shuffler.h"

namespace lumora {

class World;

namespace shell_game {

struct IChestFactory : Interface {
  virtual std::shared_ptr<IChest> Create() = 0;
};

// Puts a grid of chests on the table, some of them with a reward.
class ChestsGenerator {
 public:
  void Inject(Injector& needs);
  const lumora::shell_game::Chests& Chests() const { return chests; }

  void GenerateChests(int rewardsCount);
  void Reset();

 private:
  std::vector<int> ChooseRewardCells(int count);  // row by row

  std::shared_ptr<World> world;
  std::shared_ptr<ShellGameEntity> game;
  std::shared_ptr<BoardSettings> settings;
  std::shared_ptr<IRandomManager> random;
  std::shared_ptr<IChestFactory> factory;
  lumora::shell_game::Chests chests;
  Ref<Object> container;
};

// The table: fills it, shows what is in the chests, mixes them, and tells what the player picks.
class BoardController final : public IInitializable, public IFixedTickable {
 public:
  Event<> RewardsShown, Shuffled;
  Event<IChest&> ChestClicked, ChestClickedAnimationFinished;
  Event<> AllClickedAnimationsFinished;

  void Inject(Injector& needs);
  void Initialize() override;
  void FixedTick() override;

  const lumora::shell_game::Chests& Chests() const { return generator->Chests(); }
  void GenerateChests(int rewardsCount);
  void ShowRewards(bool forever) { rewardsManager->Show(forever); }
  void Shuffle() { shuffler->Start(); }
  void Reset();

 private:
  void OnClicked(IChest& chest);
  void OnClickedAnimationFinished(IChest& chest);

  std::shared_ptr<World> world;
  std::shared_ptr<ShellGameEntity> game;
  std::shared_ptr<BoardSettings> settings;
  std::shared_ptr<ChestsGenerator> generator;
  std::shared_ptr<Shuffler> shuffler;
  std::shared_ptr<RewardsManager> rewardsManager;
  std::vector<Subscription> hearing, hearingChests;
  std::vector<IChest*> running;  // whose click animations are
};

}  // namespace shell_game
}  // namespace lumora
