/*
 * Gives typed access to JSON values that are stored under dotted names. A Trait holds just its
 * name, so it can be a compile-time constant, and its Get and Set go to the store through QVTraits
 * each time.
 */
#pragma once
#include <optional>
#include <string_view>

#include "base/json.h"

// What the backend knows of a player to choose offers, experiments and flows by.
namespace lumora {

class QVTraits {
 public:
  // Null also when there is no controller, so a caller cannot tell that from a trait that was not
  // set.
  static const Json* Find(std::string_view name);
  static void Set(std::string_view name, Json value);
};

template <class T>
struct Trait {
  std::string_view name;
  std::optional<T> Get() const {
    const Json* value = QVTraits::Find(name);
    // A stored null reads the same as a missing value; Set relies on this to clear a trait by
    // writing an empty Json.
    if (!value || value->IsNull()) return {};
    if constexpr (std::is_same_v<T, bool>) {
      return value->Bool();
    } else if constexpr (std::is_same_v<T, int>) {
      return value->Int();
    } else {
      return value->Double();
    }
  }
  void Set(std::optional<T> value) const { QVTraits::Set(name, value ? Json(*value) : Json()); }
};

namespace QVTraitsGenerated {
namespace Custom {
inline constexpr Trait<double> PreloadingTime{"Custom.PreloadingTime"};  // seconds
}
namespace Engagement {
inline constexpr Trait<int> TotalGamesPlayed{"Engagement.TotalGamesPlayed"};
}
namespace PlayerProfile {
inline constexpr Trait<bool> NotificationsAllowed{"PlayerProfile.NotificationsAllowed"};
inline constexpr Trait<bool> NotificationsEnabled{"PlayerProfile.NotificationsEnabled"};
}  // namespace PlayerProfile
namespace Progress {
inline constexpr Trait<int> MissionsCompleted{"Progress.MissionsCompleted"};
inline constexpr Trait<int> RegionsCompleted{"Progress.RegionsCompleted"};
inline constexpr Trait<int> HighestLevel_Player{"Progress.HighestLevel_Player"};
}  // namespace Progress
}  // namespace QVTraitsGenerated

}  // namespace lumora
