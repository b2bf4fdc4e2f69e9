#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/geometry/math.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"
#include "sdk/content/config/qv_config_group.h"

// The rules of the simple game: a field of numbers. A tap takes a turn, and the cell's number off the target.
namespace lumora {

class Injector;

// --- levels

struct GameLevelConfigEntity : BaseLevelConfigEntity, IReward {
  int SizeOx = 0, SizeOy = 0;
  int StartTurns = 0, StartTarget = 0;
  std::string GetRewardId() override { return RewardId; }
};

// {"levelId": {"Index": 1}, "size_ox": 3, "size_oy": 3, "start_turns": 5, "start_target": 150}, and perhaps "reward_id"
// and "level_type". Throws for a level that lacks one of the others.
struct GameLevelConfigMapper : IMapper<QVConfigGroup, GameLevelConfigEntity> {
  std::shared_ptr<GameLevelConfigEntity> Map(const QVConfigGroup& group) override;
};

// --- the field

struct GameFieldCellEntity {
  Vec2 Position;  // whole numbers
  int Value = 0;
};

struct GameFieldEntity {
  std::vector<GameFieldCellEntity> Cells;
  Vec2 Size() const;  // the last x and the last y, not the counts
};

// Numbers from 0 to 99, different every time; one of them is sure to be 0.
class GameFieldGenerator : public IGenerator<GameFieldEntity, GameLevelConfigEntity> {
 public:
  void Inject(Injector& needs);
  GameFieldEntity Generate(const GameLevelConfigEntity& level) override;

 private:
  std::shared_ptr<IRandomManager> random;
};

class GameFieldManager : public IGameFieldManager<GameFieldEntity, GameLevelConfigEntity> {
 public:
  void Inject(Injector& needs);
  GameFieldEntity Generate(const GameLevelConfigEntity& level) override { return gameFieldGenerator->Generate(level); }

 private:
  std::shared_ptr<IGenerator<GameFieldEntity, GameLevelConfigEntity>> gameFieldGenerator;
};

// --- one attempt

struct GameLevelViewEntity : BaseGameLevelViewEntity {
  int CurrentTurns = 0, CurrentTarget = 0;
  lumora::LevelId LevelId;

  const GameLevelConfigEntity& Config() const { return dynamic_cast<GameLevelConfigEntity&>(*LevelConfigEntity); }
  bool WasCompleted() const { return CurrentTurns >= 0 && CurrentTarget < 1; }
  bool WasFailed() const { return CurrentTurns < 1; }  // counts only where it was not completed
};

struct TurnsController {
  void DecreaseTurns(GameLevelViewEntity& level) const { --level.CurrentTurns; }
};

struct TargetsController {
  void DecreaseTarget(GameLevelViewEntity& level, int value) const { level.CurrentTarget -= value; }
};

struct ScoreCalculator {
  int Calculate(const GameLevelViewEntity& level) const {
    return (level.Config().StartTarget - level.CurrentTarget) * 100;
  }
};

}  // namespace lumora
