#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/interface.h"
#include "framework/contracts/callbacks.h"
#include "framework/contracts/services.h"

// What the story map, the progression map, the puzzle and the mini-games share about levels.
namespace lumora {

class Object;
class Template;
struct TransactionEntity;
namespace puzzle {
struct ChipCollectedResult;
}

struct LevelId {
  static constexpr const char* CONTEXT_MAIN = "main";

  int Index = 0;
  std::string Context = CONTEXT_MAIN;

  void Describe(Fields& fields) {
    fields("Index", Index);
    fields("Context", Context);
  }
  bool operator==(const LevelId&) const = default;
  // The order of levels: by context, then by index.
  bool operator<(const LevelId& other) const {
    return Context != other.Context ? Context < other.Context : Index < other.Index;
  }
};

enum class LevelType { Default, Event };
template <>
inline constexpr std::string_view EnumNames<LevelType>[] = {"Default", "Event"};
enum class LevelStatus { None, Active, Passed, JustUnlocked, Locked };  // saved as numbers
enum class IconSide { Right, Left, Any };                               // column of the map screen

// Configuration of one level. The puzzle derives its own from it.
struct BaseLevelConfigEntity : BaseEntity {
  lumora::LevelType LevelType = LevelType::Default;
  std::string RewardId;  // reward pool of the first completion
  LevelId levelId;
  void Describe(Fields& fields) {
    fields("level_type", LevelType);
    fields("reward_id", RewardId);
  }
};
using Level = std::shared_ptr<BaseLevelConfigEntity>;

struct BaseMapConfigEntity : BaseEntity {};
struct BaseMapLevelConfigEntity : BaseEntity {};
struct BaseRegionConfigEntity : BaseEntity {};

// What a level popup (win, lose, out of moves) knows about its level.
struct BaseGameLevelViewEntity : BaseEntity {
  Level LevelConfigEntity;
};

struct GameFieldExitSignalEntity {
  int LevelNum = 0;
  bool IsFailed = false;
  Level LevelConfig;
  std::string Text() const;
};

struct ILevelManager : Interface {
  // Saves that the level was completed; the first time it grants the level's reward and fires
  // OnLevelRewardGrantedSignal.
  virtual void CompleteLevel(const Level& level) = 0;
  virtual void FailLevel(const Level& level) = 0;
  virtual bool WasFailedBefore(const Level& level) = 0;
  virtual bool WasCompletedBefore(const Level& level) = 0;
  virtual int GetCurrentLevelIndex() = 0;  // counts from 1 in the ordered list of all levels
  virtual Level GetCurrentLevel() = 0;
  virtual Level GetNextLevel(const Level& level) = 0;  // none after the last one of a context
};

// Who has levels: the main line, or an event.
struct ILevelSource : Interface {
  virtual Level Find(const LevelId& id) = 0;  // as it is now; null for those of others
};

struct ILevelViewManager : Interface {
  virtual void LoadLevel(const Level& level) = 0;
};

template <class Field, class Config>
struct IGameFieldManager : Interface {
  virtual Field Generate(const Config& level) = 0;
};

struct IMapViewManager : Interface {
  virtual void OpenMap() = 0;
};

// The screen over the story map.
struct IMapScreenManager : Interface {
  virtual void ShowMap() = 0;
};

struct IMapIconsManager : Interface {
  // Null when an icon with this id is there already.
  virtual Object* CreateIcon(const std::string& id, const std::shared_ptr<Template>& icon, IconSide side,
                             int priority) = 0;
  virtual bool RemoveIcon(const std::string& id) = 0;
  virtual bool IsIconExists(const std::string& id) = 0;
};

struct IMapTutorialsManager : Interface {
  virtual bool TutorialInPlaying() = 0;
  virtual void TryToShowTutorial(const std::string& id) = 0;
  virtual bool RestartCurrentTutorial() = 0;
  virtual bool StopCurrentTutorial() = 0;
  virtual void SetTutorialEnable(bool enable) = 0;
  virtual bool IsTutorialCompleted(const std::string& id) = 0;
  virtual void ClearTutorialProgress(const std::string& id) = 0;
};

struct IGameplayTutorialsManager : Interface {
  virtual void TryToShowTutorial(int levelNumber) = 0;
};

struct IZudaDerPregameBoostersManager : Interface {
  virtual void OpenPregameBoosterPopup() = 0;
};

// The screen for players who have played everything.
struct IComingSoonViewManager : Interface {
  virtual void Show() = 0;
  virtual void Show(Callback onShow, Callback onHide) = 0;
};

// --- signals

struct LevelStartRequestSignal {
  lumora::Level Level;  // null: the current one
};
struct LevelRestartRequestSignal {
  std::shared_ptr<lumora::BaseGameLevelViewEntity> BaseGameLevelViewEntity;
};
// No life is left for it, or everything is played. Whoever asked for it from within a level leads back to the map,
// where the player is told.
struct OnLevelStartRefusedSignal {};
// The player leaves a level for the map.
struct GameFieldExitFlowParametrizedSignal {
  lumora::GameFieldExitSignalEntity GameFieldExitSignalEntity;
  int MovesTaken = 0, MovesAvailable = 0, MinFps = 0, AvgFps = 0;
};
struct MapRequestSignal : BaseFlowSignal {};
struct SeparatedMapRequestSignal {
  std::vector<LevelId> LevelsToLoad;
};
struct OnMapEnteredSignal : BaseFlowSignal {};
struct OnRegionsEnteredSignal {};
struct OnLevelsEnteredSignal {};
// The level's scene is being set up.
struct OnZudaDerLevelOpenedSignal {
  int LevelNum = 0;
  uint32_t LevelVer = 0;
  int AwailableMoves = 0;
};
struct OnLevelStartedSignal {
  Level LevelConfigEntity;
};
struct OnLevelCompletedSignal {
  int LevelNum = 0;
  Level LevelConfig;
  float MinFps = 0, AvgFps = 0;
};
struct OnLevelFailedSignal {
  int LevelNum = 0;
  Level LevelConfig;
  float MinFps = 0, AvgFps = 0;
};
struct OnLevelRewardGrantedSignal {
  std::shared_ptr<TransactionEntity> Transaction;
};
struct OnLevelBuyExtraMovesSignal {
  std::shared_ptr<TransactionEntity> Transaction;
  int ExtraMoves = 0;
};
struct OnLevelContinueAfterOOMSignal {};
struct OnLevelMovesChangedSignal {
  int MovesAmount = 0;
};

// What happened on the board, told by its animations. Types are full class names.
struct OnLevelTargetCompleteSignal {
  std::shared_ptr<const puzzle::ChipCollectedResult> ChipCollectedResult;
};
struct OnLevelStrengthDecreaseSignal {
  int ChipId = 0;
  std::string ObstacleType;
};
struct OnBonusCreatedSignal {
  std::string BonusType;
};
struct OnBonusActivatedSignal {
  std::string BonusType;
};
// An animation of the board that somebody outside has to react to, who calls back when done.
struct OnZudaDerAnimationViewResultSignal {
  std::string AnimationType;
  lumora::Callback Callback;
};

}  // namespace lumora
