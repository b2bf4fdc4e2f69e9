#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/levels.h"
#include "framework/popups/popup.h"

namespace lumora {

// Knows whether levels are left.
class ComingSoonManager {
 public:
  void Inject(Injector& needs) { needs(levelManager); }
  bool IsAvailable() const { return !levelManager->GetNextLevel(levelManager->GetCurrentLevel()); }  // none is

 private:
  std::shared_ptr<ILevelManager> levelManager;
};

// Kept for games whose players have it; what this device knows holds.
struct ComingSoonPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<ComingSoonPlayerProfile> FullName =
      "Zembla.Modules.ComingSoon.Entities.ComingSoonPlayerProfile";
  bool ShouldBeShown = false;
  std::string LastCompletedLevel;
  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile&) override { return false; }
};

class ComingSoonPopupView final : public Popup<"ComingSoonPopup"> {};

// Tells players who have seen everything that more is to come. Many ask for it, some of them again and again: one popup
// answers all that ask before it closes.
class ComingSoonViewManager : public IComingSoonViewManager {
 public:
  void Inject(Injector& needs) { popups.Inject(needs); }
  void Show() override { Show({}, {}); }
  void Show(Callback onShow, Callback onHide) override;

 private:
  void OnOpened();
  void OnClosed();

  enum class State { Closed, Requested, Open } state = State::Closed;
  std::vector<Callback> shown, hidden;  // who waits to hear of it
  PopupOpener popups;
};

}  // namespace lumora
