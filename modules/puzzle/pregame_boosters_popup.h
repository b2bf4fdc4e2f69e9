#pragma once
#include <vector>

#include "engine/animation/animator.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/assets.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "puzzle/view/pre_game_boosters.h"

// Boosters that the player may use before the first move.
namespace lumora {

class World;

class ZudaDerPregameBoostersManager : public IZudaDerPregameBoostersManager {
 public:
  void Inject(Injector& needs) { needs(container); }
  void OpenPregameBoosterPopup() override;  // if any booster is enabled

 private:
  std::shared_ptr<Container> container;
};

// One booster. Its template lets the player check it only while there are any; `animator` knows "BoostAmount",
// "Unlocked" and "Active".
class PregameBoosterButtonView final : public Component {
 public:
  Ref<Text> amountLabel;
  Ref<Image> iconImage;
  Ref<Animator> animator;

  using Configs = std::vector<std::shared_ptr<BoosterConfigEntity>>;
  void Init(const Guid& item, puzzle::PreGameBoosterType type, Configs configs);
  void TurnOnBooster() { Check(true); }
  void TurnOffBooster() { Check(false); }
  void Toggle();             // what the player does with it
  void ShopButtonClicked();  // buys more

  puzzle::PreGameBoosterType BoosterType() const { return boosterType; }
  const Guid& ItemId() const { return itemId; }
  bool IsChecked() const { return isChecked; }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  void UpdateView();
  void Check(bool on);
  int Amount() const;

  std::shared_ptr<SignalBus> signalBus;
  PopupOpener popups;
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;
  Configs boosterConfig;
  puzzle::PreGameBoosterType boosterType{};
  Guid itemId;
  bool isChecked = false, isUnlocked = false;
};

class ZudaDerPregameBoosterPopupView final : public PregameBoosterPopup {
 public:
  Ref<Object> buttonsLayout;
  Ref<Object> boosterButtonTemplate;  // copied for each booster
  Ref<CanvasGroup> shade;             // over the board, but not over the goals

  void Open() override;
  void Close() override;
  void OnPlayButtonClicked();  // spends what is checked, each by itself: the server may refuse one
  std::vector<puzzle::PreGameBoosterType> GetCheckedPregameBoosters() const override;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::shared_ptr<Container> container;
  std::shared_ptr<IItemsManager> itemsManager;
  std::vector<Ref<PregameBoosterButtonView>> instantiatedButtons;
};

}  // namespace lumora
