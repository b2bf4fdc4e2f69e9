#pragma once
#include <any>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <typeinfo>
#include <vector>

#include "base/interface.h"
#include "engine/geometry/math.h"
#include "framework/contracts/callbacks.h"
#include "framework/contracts/services.h"

// What the story tells the rest of the game, and the journals, notes and texts that follow it.
namespace lumora {

class Material;
class Sprite;
class Template;
struct TransactionEntity;

// Every chapter and mission of the story has one.
struct IMissionCommonModel : Interface {
  std::string Name, Description;
  virtual std::string UID() const = 0;
  // The part of the model that is of this very type, or null.
  template <class T>
  T* GetSubModel() const {
    return static_cast<T*>(FindSubModel(typeid(T)));
  }

 private:
  virtual void* FindSubModel(const std::type_info& type) const = 0;
};
using MissionModel = std::shared_ptr<IMissionCommonModel>;
using MissionModels = std::vector<MissionModel>;

struct SpriteAndAmount {
  std::shared_ptr<lumora::Sprite> Sprite;
  int Amount = 0;
};
struct VignetteViewData {
  virtual ~VignetteViewData() = default;
};
struct VignetteRewardViewData : VignetteViewData {
  std::vector<SpriteAndAmount> Rewards;
};

// Pictures of the story that come over the map for a while. Each call calls back when its animation has ended.
struct IVignetteViewManager : Interface {
  virtual void Show(const Template& vignette, Callback onShown, std::shared_ptr<VignetteViewData> data) = 0;
  virtual void Hide(const Template& vignette, Callback onHidden) = 0;
  virtual bool IsOpened(const Template& vignette) = 0;
};

// What a story choice announces itself with.
struct SubmissionStateData {
  std::string ChoiceId, Description;
  bool IsCompleted = false;  // it was tried before
  bool IsWin = false;
  std::shared_ptr<lumora::Sprite> Sprite;
};
struct SubmissionExecutorData {
  static constexpr const char* ExecutorType = "SubmissionExecutor";

  std::string Question;
  std::vector<SubmissionStateData> SubmissionStates;
};

// One look that a map object may take. A choice of looks announces itself with a vector of them, and this type.
struct UpgradeObjectProcessData {
  static constexpr const char* ExecutorType = "UpgradeMapObjectExecutor";

  int StateIndex = 0;
  std::shared_ptr<Sprite> Icon;
  std::function<void(int stateIndex)> ChangeUpdateHandler;  // shows that look
  std::function<void()> ConfirmHandler, DiscardHandler;     // for the one that shows
  bool IsWorn = false;                                      // the object has it already: it is selected first
};

// Knows whether a mission runs: it does when its start is told, and no longer when its end is.
struct IMissions : Interface {
  // Null: none. An answer to a question is a mission within the one that asks, and does not count.
  virtual MissionModel Running() = 0;
};

// What the rest of the game may know of the services of the story's maps.
struct IStoryServices : Interface {
  bool IsInitialized = false;  // a world has been built, once
};

// --- tasks journal

// The "Just" states wait for the player to have seen the change.
enum class TaskStatus { Locked, JustUnlocked, Available, JustCompleted, Completed };
using ChapterStatus = TaskStatus;
constexpr bool IsOpen(TaskStatus status) {  // to be started
  return status == TaskStatus::JustUnlocked || status == TaskStatus::Available;
}

struct BaseTaskEntity {
  virtual ~BaseTaskEntity() = default;
  lumora::TaskStatus TaskStatus = lumora::TaskStatus::Locked;
  std::string TaskId, Name;  // those of its mission
  std::shared_ptr<Sprite> Icon;
};
using Task = std::shared_ptr<BaseTaskEntity>;
struct BaseChapterEntity {
  virtual ~BaseChapterEntity() = default;
  lumora::ChapterStatus ChapterStatus = lumora::ChapterStatus::Locked;
};

struct ITasksManager : Interface {
  virtual int CompletedChaptersAmount() = 0;
  virtual void StartTask(const Task& task, const std::shared_ptr<TransactionEntity>& payment) = 0;
  virtual void ConfirmAvailableTask(const std::string& taskId) = 0;
  virtual void ConfirmCompleteTask(const std::string& taskId) = 0;
  virtual bool HasEnoughResources(const Task& task) = 0;
  virtual std::shared_ptr<TransactionEntity> ExtractResources(const Task& task) = 0;  // once a task
  virtual std::vector<Task> GetTasksAvailableForNotification() = 0;
  virtual void OnTaskNotificationComplete(const std::string& taskId) = 0;
  virtual bool HasAvailableTasksWithPlayedNotifications() = 0;
  virtual bool HasTasksReadyForActivation() = 0;
  virtual bool HasAnyAvailableTask() = 0;
  virtual int GetVisibleInUICompletedTasksCount() = 0;
  virtual bool AllTasksCompleted() = 0;
  virtual bool AllChaptersCompleted() = 0;
  // False when there is no such task; the status then stays as it was.
  virtual bool GetStatusOfTask(const std::string& chapterId, const std::string& taskId, TaskStatus& status) = 0;
  virtual std::vector<Task> GetAllTasks() = 0;
};
struct ITasksViewManager : Interface {
  virtual void Open() = 0;
};
struct IHowToPlayViewManager : Interface {
  virtual void Open() = 0;
};

// --- narratives: notes collected in the story

enum class NarrativeAlign { IconText, TextIcon, Text, Icon };
struct NarrativeConfigEntity {
  std::string ItemId, IconId, Description;
  NarrativeAlign Align = NarrativeAlign::IconText;
};
struct NarrativeEntity {
  std::string ChapterId;  // in which it was opened
  bool JustUnlocked = false;
  std::shared_ptr<NarrativeConfigEntity> Config;
  std::shared_ptr<lumora::Sprite> Sprite;
  bool Started = false;
  const std::string& Id() const { return Config->ItemId; }
};
using Narrative = std::shared_ptr<NarrativeEntity>;

struct INarrativesManager : Interface {
  virtual bool IsInitialized() = 0;
  virtual void Initialize() = 0;
  virtual void OpenNarrative(const std::string& id, const std::string& chapterId) = 0;  // fails before Initialize
  virtual Narrative GetNarrativeEntityById(const std::string& id) = 0;
  virtual std::vector<Narrative> GetStartedNarrativeEntitiesForChapter(const std::string& chapterId) = 0;

  // --- unused in this game
  virtual void CompleteJustUnlockedNarrative(const std::string& id) = 0;
  virtual bool HasJustUnlockedNarratives() = 0;
  virtual bool HasJustUnlockedNarratives(const std::string& chapterId) = 0;
};
struct INarrativesViewManager : Interface {
  virtual void Open() = 0;
};

struct BaseAchievementConfigEntity {
  virtual ~BaseAchievementConfigEntity() = default;
  std::string Id;
};
// The bubbles over map objects that offer tasks.
struct IObjectBubblesManager : Interface {
  virtual void Initialize() = 0;
};

// --- texts that fly in over the map

enum class TextAnimationDirection {
  TopLeft,
  TopMidle,
  TopRight,
  MidleLeft,
  Center,
  MidleRight,
  BottomLeft,
  BottomMidle,
  BottomRight
};
template <>
inline constexpr std::string_view EnumNames<TextAnimationDirection>[] = {
    "TopLeft", "TopMidle", "TopRight", "MidleLeft", "Center", "MidleRight", "BottomLeft", "BottomMidle", "BottomRight"};

struct TextEntity : BaseEntity {
  float FontSize = 50;
  Color FontColor;
  bool UseGradient = false;
  int GradientMode = 0;
  Color TopLeftColor{0, 0, 0, 0}, TopRightColor{0, 0, 0, 0}, BottomLeftColor{0, 0, 0, 0}, BottomRightColor{0, 0, 0, 0};
  bool Show = true;
  std::string Text;
  TextAnimationDirection Direction = TextAnimationDirection::BottomRight;
  std::shared_ptr<Material> TextMaterial;
};
struct ITextView : Interface {
  virtual void ShowText(const TextEntity& text, Callback onComplete) = 0;
  virtual void HideText(const TextEntity& text, Callback onComplete) = 0;
};
struct ITextViewManager : ITextView {};

// --- signals

struct OnAllChaptersUpdatedSignal {
  lumora::MissionModels MissionModels;
};
struct OnAllMissionForChapterUpdatedSignal {
  MissionModel ChapterCommonModel;
  lumora::MissionModels MissionModels;
};
struct OnManualMissionUpdatedSignal {
  lumora::MissionModels MissionModels;
};
struct OnMissionsWithChoicesUpdatedSignal {
  lumora::MissionModels MissionModels;
};
struct OnMissionsWithUpgradeUpdatedSignal {
  lumora::MissionModels MissionModels;
};
struct OnMissionStartedSignal {
  MissionModel CommonModel;
  std::shared_ptr<TransactionEntity> StartCostTransaction;
};
struct OnMissionCompletedSignal {
  MissionModel CommonModel;
  std::shared_ptr<TransactionEntity> RewardTransaction;
  double AvgFPS = -1, MinFPS = -1;  // -1: nobody counted
};
struct OnMissionCanceledSignal {
  MissionModel CommonModel;
};
struct OnMissionNodeCompletedSignal {
  MissionModel CommonModel;
};
struct StartMissionSignal {
  std::string MissionId;
  std::shared_ptr<TransactionEntity> Transaction;
};
struct StartChoiceSignal {
  std::string ChoiceId;
};
struct RestartLastMissionSignal {};
struct SetDefaultMusicSignal {
  std::string DefaultMusicKey, DefaultAmbientSoundKey;
};
struct OnLoadSceneForMissionSignal {
  std::string SceneName;
};
struct OnAssetsForMissionLoadedSignal {};
// A story action waits for the player. Types are full class names.
struct OnExecutorExecuteSignal {
  std::string ExecutorType;
  std::any ExecutorData;
};
struct OnExecutorCancelSignal {
  std::string ExecutorType;
};
struct OnTasksManagerUpdateSignal {};
struct StartTaskAnimationStarted {};
struct StartTaskAnimationFinished {};
struct OnObjectBubblesUpdateSignal {};
struct OnNarrativesUpdatedSignal {};
struct CheckAchievementSignal {
  std::string AchievementType;
  float Amount = 0;
};

}  // namespace lumora
