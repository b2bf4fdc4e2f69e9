#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"

namespace lumora {

// What is saved of the levels: the indexes of the completed ones, in the order of their first completion.
struct GameFieldPlayerProfileEntity {
  struct LevelCollection {
    std::string Context;
    std::vector<int> Indexes;
    void Describe(Fields& fields);
  };
  std::vector<LevelCollection> CompletedLevels;

  // No context means the main one.
  std::vector<LevelId> GetCompletedLevels(std::string context) const;
  void AddCompletedLevel(LevelId level);
  void Describe(Fields& fields) { fields("CompletedLevels", CompletedLevels); }
};

struct GameFieldPlayerProfile : ProfilePartOf<ProfileLine::Levels> {
  static constexpr NameOf<GameFieldPlayerProfile> FullName = "Zembla.Modules.GameField.Entities.GameFieldPlayerProfile";
  lumora::GameFieldPlayerProfileEntity GameFieldPlayerProfileEntity;
  void Describe(Fields& fields) override { fields("GameFieldPlayerProfileEntity", GameFieldPlayerProfileEntity); }
  bool IsFurtherThan(const BasePlayerProfile& other) const override;  // has more levels of the main line
  bool Counts(const std::string& index) const override;               // likewise
};

class GameLevelManager : public ILevelManager, public ILevelSource {
 public:
  void Inject(Injector& needs);

  void CompleteLevel(const Level& level) override;
  void FailLevel(const Level&) override {}
  bool WasFailedBefore(const Level&) override { return false; }
  bool WasCompletedBefore(const Level& level) override;
  int GetCurrentLevelIndex() override;
  // The one after the level that was completed for the first time most recently; that one itself when it is the last.
  // Null only when there is no level at all.
  Level GetCurrentLevel() override;
  Level GetNextLevel(const Level& level) override;
  Level Find(const LevelId& id) override;

  void UpdateOrderedLevelCache();  // sorts again when the repository has other levels than before

 private:
  const std::vector<Level>& GetAllOrderedLevels();
  Level NextAfter(const LevelId& id);
  std::vector<LevelId> CompletedLevels();
  bool IsCompleted(const LevelId& id);

  std::shared_ptr<IRepository<BaseLevelConfigEntity>> levelConfigRepository;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<IRewardManager> rewardManager;
  std::shared_ptr<ISeedManager> seedManager;
  std::shared_ptr<SignalBus> signalBus;
  std::vector<Level> configuredLevels, orderedLevelsCache;  // the same, as the repository and as the player meets them
};

}  // namespace lumora
