#pragma once
#include <functional>
#include <memory>
#include <string>

#include "base/event.h"
#include "base/guid.h"
#include "sdk/core/runtime/safe_callback.h"
#include "sdk/economy/queue/tallyhold_request.h"
#include "sdk/session/identity/logon_strategies.h"
#include "sdk/session/profile/player_profile.h"

namespace lumora {

// The game's way to its backend. Like all facades it is for the main thread, and answers through the ApiController that
// the program has made; what cannot do without one throws.
class QVApi {
 public:
  // Loads what is saved, the profile too, then calls back.
  static void Init(std::shared_ptr<IPlayerProfile> profile, std::function<void()> onReady);
  // The same on another thread. Leave the profile alone until one of the two is called.
  static void MultiThreadInit(std::shared_ptr<IPlayerProfile> profile, std::function<void()> onReady, OnFail onFail);
  // Calls back once, whether the backend has answered or not; what has failed is tried again in the background.
  static void Login(std::function<void()> onDone);
  static void SaveData();

  static bool IsInit();
  static bool IsLogin();   // Login has called back, perhaps without the backend
  static bool IsOnline();  // the last call got an answer
  static Guid AppId();
  static Guid UserId();  // empty until the player has signed up
  static std::shared_ptr<IPlayerProfile> PlayerProfile();
  static std::string DeviceId();  // the one that the player signed up with; empty before Init

  static BaseLogonStrategy CustomLogonStrategy();
  static void SetCustomLogonStrategy(BaseLogonStrategy strategy);  // before Init

  // Without one, a refused spending takes all waiting changes of the inventory with it. Set it before Init.
  static TallyholdQueueModifierOnRequestFail CustomTallyholdQueueModifierOnRequestFail();
  static void SetCustomTallyholdQueueModifierOnRequestFail(TallyholdQueueModifierOnRequestFail modifier);

  static bool SaveUnsaved();  // at once; false when the disk refuses

  // The backend holds another copy of the profile, which only a new start can bring together with this one.
  static bool NeedsNewStart();
  static bool KnowsBackendsProfile();  // this install has once been in step with it
  static bool HasBegunAlone();         // this run began with a saved profile, without knowing the backend's
  // In this run the backend has told profile and goods, and no change of either is on its way.
  static bool IsInStep();

  static Event<>& OnInit();
  static Event<>& OnProfileUpdate();  // by what came from the backend
  static Event<bool>& FocusChanged();
};

}  // namespace lumora
