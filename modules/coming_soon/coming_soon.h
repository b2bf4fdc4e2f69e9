#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/services.h"
#include "framework/contracts/story.h"
#include "framework/popups/popup.h"

namespace lumora {

// Knows whether levels are left. Unused in this game.
class ComingSoonManager {
 public:
  void Inject(Injector& needs) { needs(levelManager); }
  bool IsAvailable() const { return !levelManager->GetNextLevel(levelManager->GetCurrentLevel()); }  // none is

 private:
  std::shared_ptr<ILevelManager> levelManager;
};

// What this device knows holds.
struct ComingSoonPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<ComingSoonPlayerProfile> FullName =
      "Zembla.Modules.ComingSoon.Entities.ComingSoonPlayerProfile";
  int ToldChapters = 0;        // that the story had when the player was told of its end
  bool ShouldBeShown = false;  // only kept, like the next one
  std::string LastCompletedLevel;
  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile&) override { return false; }
};

class ComingSoonPopupView final : public Popup<"ComingSoonPopup"> {};

// Tells players who have seen everything that more is to come: once at the story's end, and whenever somebody asks.
// Some ask again and again: one popup answers all that ask before it closes.
class ComingSoonViewManager : public IComingSoonViewManager {
 public:
  void Inject(Injector& needs);
  void OnTasksUpdated(const OnTasksManagerUpdateSignal&);
  void Show() override { Show({}, {}); }
  void Show(Callback onShow, Callback onHide) override;

 private:
  void OnOpened();
  void OnClosed();

  enum class State { Closed, Requested, Open } state = State::Closed;
  std::vector<Callback> shown, hidden;  // who waits to hear of it
  PopupOpener popups;
  std::shared_ptr<IPlayerProfileManager> profile;
  std::shared_ptr<ITasksManager> tasks;
};

}  // namespace lumora
