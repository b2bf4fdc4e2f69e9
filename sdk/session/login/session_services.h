#pragma once
#include <functional>
#include <string>

namespace lumora {

// What logging in and linking ask of the other controllers. A step that nobody fills succeeds at once.
struct SessionServices {
  using Done = std::function<void()>;
  using Step = std::function<void(Done onSuccess, Done onFail)>;
  static void NoStep(const Done& onSuccess, const Done&) { onSuccess(); }

  Step GetServerTime = NoStep;

  // --- the player's profile
  Step LoadRemotePlayerProfile = NoStep;                        // tries again by itself until it succeeds
  std::function<bool()> IsProfileInSync = [] { return true; };  // loaded, and none is being saved

  // --- the economy
  Step InitialLoadPackages = NoStep, InitialLoadEconomyProfile = NoStep;
  std::function<void()> StartEconomyQueue = [] {};
  std::function<void(Done)> SafeRetrieveFullUserProfile = [](const Done& done) { done(); };

  // --- notifications
  Step InitialLoadNotifications = NoStep;
  std::function<void(const std::string& userId)> SendUserIdToProvider = [](const std::string&) {};
};

}  // namespace lumora
