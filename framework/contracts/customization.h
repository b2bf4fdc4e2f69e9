#pragma once
#include <memory>
#include <optional>
#include <string>
#include <typeinfo>
#include <vector>

#include "base/event.h"
#include "base/interface.h"
#include "engine/draw/drawable.h"
#include "engine/objects/object.h"
#include "framework/contracts/callbacks.h"
#include "framework/contracts/inventory.h"

// The player's avatar and its outfits, and the mini-games that story missions lead into.
namespace lumora {

class Sprite;
struct OnMissionNodeCompletedSignal;

enum class Gender { Female, Male };
enum class ApplicableToGender { Male, Female, Both };
enum class CustomizationCategoryDisplayType { Icon, Color };

struct BaseCustomizationEntity {
  virtual ~BaseCustomizationEntity() = default;
  std::string Id;
};
// The avatar's figure in a scene, on which a customization shows.
struct BasePlayerCustomizationInstance : Component {};
// The one on the story's map, which always wears the saved look. What is asked of its pieces also holds for later ones.
struct IActivePlayerCustomizationInstance : Interface {
  Event<const std::string&> NameUpdated;
  virtual void SetVisible(bool visible) = 0;
  virtual void SetupLayerName(SortingLayer layer) = 0;
  virtual void SetStencil(int mask) = 0;      // the mask with this number cuts them; 0: none does
  virtual bool Covers(Vec2 world) const = 0;  // roughly, as a finger needs it
};

struct IPlayerCustomizationEntity : Interface {
  virtual std::string Id() = 0;
  virtual std::shared_ptr<Sprite> Icon() = 0;
  virtual Color IconColor() = 0;
  virtual int Order() = 0;
  virtual ApplicableToGender AvailableForGender() = 0;
  virtual bool IsGranted() = 0;
};
struct ICustomizationCategory : Interface {
  virtual std::string Id() = 0;
  virtual std::string Name() = 0;
  virtual CustomizationCategoryDisplayType Type() = 0;
  virtual bool HiddenLabel() = 0;
  virtual int Order() = 0;
  virtual std::vector<std::shared_ptr<IPlayerCustomizationEntity>> ItemList() = 0;
};

struct IPlayerCustomizationManager : Interface {
  using Instance = BasePlayerCustomizationInstance;
  using Shown = std::vector<std::pair<std::string, std::string>>;  // category and item
  virtual std::vector<std::shared_ptr<ICustomizationCategory>> GetAvailableCustomizations() = 0;
  virtual std::string Name() = 0;
  virtual void SetName(const std::string& name) = 0;
  virtual lumora::Gender Gender() = 0;
  virtual void SetGender(lumora::Gender gender) = 0;
  virtual bool IsRandomCustomization() = 0;
  virtual void ApplyCustomizationToPreview(Instance& instance, const std::string& category,
                                           const std::string& item) = 0;
  virtual void AddItemAndSave(const std::string& categoryId, const std::string& itemId) = 0;
  virtual void Save(Instance& instance, bool random) = 0;
  virtual void Reset() = 0;
  virtual Shown RandomizePreview(Instance& instance, lumora::Gender gender) = 0;
  virtual Shown InitializePreview(Instance& instance, lumora::Gender gender) = 0;
  virtual Shown InitializePreviewBasedOnSavedProfile(Instance& instance) = 0;
  virtual void UnregisterActiveInstance(Instance& instance) = 0;
  virtual void InitializeActiveInstance(Instance& instance) = 0;
  virtual bool IsItemGranted(const std::string& categoryId, const std::string& itemId) = 0;
  virtual bool GrantItem(const std::string& categoryId, const std::string& itemId, bool markAsNew) = 0;
  virtual std::shared_ptr<IPlayerCustomizationEntity> GetItemInfo(const std::string& categoryId,
                                                                  const std::string& itemId) = 0;
  virtual bool IsAnyItemNew() = 0;
  virtual bool IsItemNew(const std::string& categoryId, const std::string& itemId) = 0;
  virtual void MarkItemNewState(const std::string& categoryId, const std::string& itemId, bool isNew) = 0;
};

// The story's way to the screen on which the player makes the avatar.
struct ICustomizationFlowManager : Interface {
  virtual void StartCustomization(Callback onComplete) = 0;  // whether or not the player has confirmed
  virtual bool HasCompletedCustomization() = 0;
};
// Anybody may open it: Popup<"LM_CustomizationScreen", CustomizationPopupData>
struct CustomizationPopupData {
  enum class WindowType {
    Start,  // the figure is made, and gets its name
    InGame  // the saved figure is changed
  } Type{};
};
struct IRandomNameSelector : Interface {
  virtual std::string GetRandomName() = 0;
};

// Shows an outfit that was won and lets the player put it on.
struct IOutfitRewardScreenManager : Interface {
  virtual void ShowOutfit(const std::string& text, const std::string& categoryId, const std::string& itemId,
                          Callback onClose, std::function<void(bool)> onChoice) = 0;
};

// --- mini-games

struct GameResult {
  bool Win = false;
  std::shared_ptr<TransactionEntity> Transaction;
};

// Each mini-game derives one class; two types are equal when their classes are.
struct MiniGameType {
  virtual ~MiniGameType() = default;
  virtual std::string MiniGameSceneName() const = 0;
  bool operator==(const MiniGameType& other) const { return typeid(*this) == typeid(other); }
};

struct IMiniGameInfo : Interface {
  virtual std::shared_ptr<lumora::MiniGameType> MiniGameType() = 0;
  virtual std::string WinRewardConfigName() = 0;
  virtual std::string LoseRewardConfigName() = 0;
  virtual std::string GamePlayMusic() = 0;
  virtual std::string WinMusic() = 0;
  virtual std::string LoseMusic() = 0;
  std::optional<lumora::GameResult> GameResult;  // once it has ended
  bool WasClose = false;                         // it was lost, but all save one thing was found
};
using MiniGameInfo = std::shared_ptr<IMiniGameInfo>;

struct IMiniGame : Interface {
  Event<const MiniGameInfo&, bool> Finished;  // with whether it was won
  Event<> ReadyToStart;
  virtual void MakeReadyToStart() = 0;
  virtual void StartGame() = 0;
};

// --- signals

struct CustomizationStartedSignal {};
struct CustomizationFinishedSignal {};
struct LoadMiniGameSceneSignal {
  std::shared_ptr<IMiniGameInfo> MiniGameInfo;
};
struct MiniGameInitializedSignal {
  std::shared_ptr<IMiniGame> MiniGame;
};
struct MiniGameStartedSignal {};  // the player has closed its callout
struct ExitMiniGameSceneSignal {
  std::shared_ptr<IMiniGameInfo> MinigameInfo;
};
struct SetMissionsSuspendedStateSignal {
  bool IsSuspended = false;
};

struct IMiniGameLauncher : Interface {
  Items ReceivedRewards;
  virtual bool LaunchGame(const MiniGameInfo& info) = 0;  // false: one is running already
  virtual void OnMiniGameInitialized(const MiniGameInitializedSignal& signal) = 0;
};
// Starts the mini-game that a completed mission node calls for.
struct IMiniGameConsumer : Interface {
  virtual void OnMissionNodeCompleted(const OnMissionNodeCompletedSignal& signal) = 0;
};

}  // namespace lumora
