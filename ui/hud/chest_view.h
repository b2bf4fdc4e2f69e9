#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/shop.h"

namespace lumora {

class Button;
class ChestIcon;
class HudStateMachine;
class SignalBus;
class Text;
struct ILocalizationManager;

// One slot for a chest on the HUD, with a small popup to start its timer or to open it at once, which closes when the
// map is touched. It follows the chest only while the HUD shows itself or rewards.
class ChestView final : public Component {
 public:
  Ref<Object> flyTarget;  // for a chest that comes

  // --- the slots of a world
  static ChestView* GetViewByIndex(World& world, int slot);  // null when there is none
  static void LockUpdatesForAllEmptySlots(World& world);     // while chests are on their way
  static void UnlockUpdatesForAllSlots(World& world);
  static bool HasOpenPopup(World& world);
  void LockUpdates(bool locked) { updatesAreLocked = locked; }

  void ClosePopup();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;
  void Enabled() override;
  void Update() override;
  void Destroyed() override;

 private:
  using State = std::optional<ChestStateEnum>;  // none: the slot is empty

  // How the slot looks in one state: on the slot itself, and on the popup.
  struct Face {
    Ref<Button> button;  // opens the popup
    Ref<Text> chestName, time, price;
    Ref<Button> close, startOpen, openNow;
    Ref<Text> timePopup, pricePopup;
    void Describe(Fields& fields);
    bool IsComplete() const { return button && chestName && time && close && openNow && timePopup && pricePopup; }
  };
  void Listen(const Face& face);
  void ChangeLook(State to);
  void Fill(const Face& face, const std::string& time);

  void OpenPopup();
  void StartOpen();
  void OpenNow();
  void Claim();

  int chestSlotIndex = 0;
  std::vector<Ref<ChestIcon>> chestIcons;
  Face available, locked, unlocking;
  Ref<Button> empty;  // the popup then tells where chests come from
  Ref<Button> claimable;
  Ref<Animator> animator;
  std::shared_ptr<ShopOpenDataScriptableObject> shopOpenData;

  std::shared_ptr<IChestsManager> chestsManager;
  std::shared_ptr<HudStateMachine> hudStateMachine;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<IShopViewDisplayHandler> shop;  // may be null
  std::shared_ptr<SignalBus> signalBus;

  std::shared_ptr<IChestState> chest;  // as of this frame
  Guid shownChest;
  State cachedState;
  bool isInited = false, updatesAreLocked = false, popupOpened = false;
};

}  // namespace lumora
