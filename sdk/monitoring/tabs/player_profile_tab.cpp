#include "sdk/monitoring/tabs/player_profile_tab.h"

#include "sdk/session/profile/player_profile_data_controller.h"

namespace lumora {
namespace {

std::string ProfileText(const IPlayerProfile* profile) {
  if (!profile) return "Null reference!";
  const Described& described = *profile;
  std::string text;
  JsonWriter out(text, true);
  Layout(described).Write(&described, out);
  return text;
}

}  // namespace

void PlayerProfileTab::Open() {
  const auto& profile = Sdk().Get<PlayerProfileDataController>().PlayerProfile();
  CreateText(ProfileText(profile.get())).GetText().rich = false;
}

}  // namespace lumora
