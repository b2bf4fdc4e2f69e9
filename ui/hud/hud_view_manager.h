#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/story.h"
#include "ui/hud/variant_view.h"

namespace lumora {

class Canvas;
class Container;
class HudPlayButtonContainerView;
class HudVariantsContainerView;
class JournalButton;
class NewTaskNotificationView;
class SignalBus;
class SortingLayer;

// The switches of the HUD's animator, one for each of its groups.
namespace HudParameter {
inline constexpr const char *Choices = "ChoicesAreActive", *Play = "PlayIsActive", *Trophies = "TrophiesAreActive",
                            *Chests = "ChestsAreActive", *Settings = "SettingsAreActive",
                            *BoosterTray = "BoosterTrayIsActive", *GemMeter = "GemMeterIsActive",
                            *StarMeter = "StarMeterIsActive", *RTMeter = "RTMeterIsActive", *Avatar = "AvatarIsActive";
}

// Who keeps the HUD from taking touches. It takes them again when the last one lets go.
enum class HudLock { Payment, Customization, State };

// The canvas that lies over the story's maps, "HudCanvas". HudStateMachine decides which of its groups show.
class HudViewManager final : public Component {
 public:
  // --- for the states
  void Switch(std::initializer_list<const char*> parameters, bool on);
  void Trigger(const char* name) { animator->SetTrigger(name); }
  void ResetAnimator() { animator->Rebind(); }
  bool ShowsButtons() const { return animator->GetBool(HudParameter::Settings); }  // those of the map
  void LockWholeUI(HudLock lock, bool locked);
  bool IsLocked() const { return !locks.empty(); }  // also while a mission is paid for, which then begins
  void SetSettingsInteractable(bool on);
  void SetPlayInteractable(bool on);
  void UpdateLevelIndex();
  Rect MapPart() const;  // of the screen: no button lies over it while the map is the player's

  // --- the counters; they and the chests can stand over popups
  void RefreshResourcesCount();
  void SetResourceAnimatedAmount(float seconds);
  void ChangeResourcesSortingOrder(const SortingLayer& layer, int order);
  void ResetRewardsSortingOrder();

  // --- choices
  using OnVariant = std::function<void(const std::string& id)>;
  void SetVariants(const HudVariants& variants, OnVariant onConfirmed, OnVariant onSelected,
                   const std::string& question);
  void ResetVariants();
  void HideVariants();
  void SetTrophiesStatus(TrophyStatus status);
  void RebindTrophiesAfterHide();

  // --- the journal's button and the banners of new tasks
  void OnTasksUpdate();
  void UpdateJournal();
  void ShowJournalButton();
  void HideJournalButton();

  // --- buttons
  void OnPlayClick();
  void OnSettingsClick();
  void OnJournalCLick() { tasksViewManager->Open(); }
  void OnResourcesClicked();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;
  void Enabled() override;
  void Start() override;

 private:
  void PlaceHudElements();
  void ChangePlusIconVisibility(bool visible);
  void BreakTrophy();
  void OnRestoreButtonHandler(int amount);
  void OnJournalButtonWasShown();
  void OnJournalButtonWasHidden();
  void AdvanceTaskNotifications();
  void UpdateJournalAfterTutorial();
  void UpdateAvailableTasks();
  void OnTaskNotificationComplete(const std::string& taskId);

  Ref<Animator> animator;
  BoundEvent<> onTrophiesHided;
  std::vector<Ref<Object>> lockUiObjects;
  std::set<HudLock> locks;
  Ref<Object> mapPart;
  Ref<HudPlayButtonContainerView> playContainer;
  Ref<Button> settings;
  Ref<Canvas> chestsCanvas;
  Ref<Object> resourcesPlusIcon;
  std::shared_ptr<ShopOpenDataScriptableObject> shopOpenData, outOfMovesShopOpenData;  // for a tap on the crystals
  Ref<Object> choiceTitleContainer;
  Ref<Text> choiceTitleText;
  Ref<HudVariantsContainerView> hudVariantsContainerView;
  Ref<TrophiesContainerView> trophiesContainerView;
  Ref<Object> journalContainer;
  Ref<JournalButton> journalButton;
  Ref<NewTaskNotificationView> newTaskNotificationView;
  float showJournalDelay = 0.2f;  // seconds from the button's coming to the first banner

  std::shared_ptr<Container> container;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IComingSoonViewManager> comingSoonViewManager;
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<IPopupViewManager> popupViewManager;
  std::shared_ptr<IShopViewDisplayHandler> shopDisplayHandler;  // may be null
  std::shared_ptr<ITasksManager> tasksManager;
  std::shared_ptr<ITasksViewManager> tasksViewManager;
  std::shared_ptr<TrophiesManager> trophiesManager;
  std::shared_ptr<IMapTutorialsManager> tutorials;  // may be null

  Subscription selections, fadeEnds;
  Routines::Handle tutorialEnds;
  double showJournalTime = 0;
  bool journalButtonIsDisplayed = false, taskUpdateLocked = false;
};

// Whether the popup in front has this id.
bool IsCurrentPopup(IPopupViewManager& popups, std::string_view id);

}  // namespace lumora
