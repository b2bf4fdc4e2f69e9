#pragma once
#include <optional>
#include <string>

#include "sdk/core/generic_variable.h"

// The game's own traits: what the backend knows of a player, to choose offers, experiments and flows by.
namespace lumora {

// Unused in this game.
struct QVTraits {
  static int64_t Version();  // of the declarations in the settings
  static void Flush();
};

// Both throw for a path that the settings do not declare, or declare with another kind.
struct ApiTraitsHelper {
  static void Set(const std::string& path, GenericVariable value);
  static GenericVariable Get(const std::string& path, GenericVariable emptyOfItsKind);
};

// One declared trait; T is int, int64_t, double, bool, std::string or DateTime.
template <class T>
struct UserTrait {
  using Variable = std::optional<std::conditional_t<std::is_same_v<T, int>, int64_t, T>>;
  const char* path;

  std::optional<T> Get() const { return *ApiTraitsHelper::Get(path, {Variable()}).template As<Variable>(); }
  void Set(std::optional<T> value) const { ApiTraitsHelper::Set(path, {Variable(std::move(value))}); }
};

namespace QVTraitsGenerated {
namespace Custom {
inline constexpr UserTrait<double> PreloadingTime{"Custom.PreloadingTime"};  // seconds
}
namespace Engagement {
inline constexpr UserTrait<int> TotalGamesPlayed{"Engagement.TotalGamesPlayed"};
inline constexpr UserTrait<std::string> CurrentExperiments{"Engagement.CurrentExperiments"};
}  // namespace Engagement
namespace PlayerProfile {
inline constexpr UserTrait<bool> NotificationsAllowed{"PlayerProfile.NotificationsAllowed"};
inline constexpr UserTrait<bool> NotificationsEnabled{"PlayerProfile.NotificationsEnabled"};
}  // namespace PlayerProfile
namespace Progress {
inline constexpr UserTrait<int> MissionsCompleted{"Progress.MissionsCompleted"};
inline constexpr UserTrait<int> RegionsCompleted{"Progress.RegionsCompleted"};
inline constexpr UserTrait<int> HighestLevel_Player{"Progress.HighestLevel_Player"};
}  // namespace Progress
}  // namespace QVTraitsGenerated

}  // namespace lumora
