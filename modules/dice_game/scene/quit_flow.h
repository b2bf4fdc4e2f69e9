/*
 * Declares the two popups and the controller between which the wish to leave passes: the
 * controller asks through the first popup, reads Result when that closes, and only on a yes fails
 * the level and opens the second. Each popup carries its data in an entity struct, named as the
 * second argument of its Popup base.
 */
#pragma once
#include <memory>

#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/popups/popup.h"

// How the player leaves a dice game that is not over.
namespace lumora::yatzy {

struct YatzyQuitPopupViewEntityResult {
  // False until Leave sets it, so a popup closed otherwise counts as a no.
  bool ShouldExit = false;
};
struct YatzyQuitPopupViewEntity {
  YatzyQuitPopupViewEntityResult Result;  // the player's answer
};

class YatzyQuitPopupView final : public Popup<"QuitGamePopup", YatzyQuitPopupViewEntity> {
 public:
  void Leave();
  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
};

struct YatzyLosePopupViewEntity {
  Level LevelConfigEntity;
  // GiveUp fills in the level alone, so these stay 0 there.
  int MovesTaken = 0, MovesAvailable = 0;
  double AverageFPS = 0, MinimalFPS = 0;
};

// Leads back to the map.
class YatzyLosePopupView final : public Popup<"LosePopup", YatzyLosePopupViewEntity> {
 public:
  void OnExitHandler();
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;

  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
};

class YatzyPlayerController final : public Component {
 public:
  void OnLevelExitHandler();  // asks first
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void GiveUp();

  PopupOpener popups;
  std::shared_ptr<ILevelManager> levelManager;
};

}  // namespace lumora::yatzy
