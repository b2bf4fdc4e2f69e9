#include "sdk/monitoring/tabs/player_profile_tab.h"

#include "sdk/core/qv_api.h"

namespace lumora {
namespace {

std::string ProfileText() {
  const auto profile = QVApi::PlayerProfile();
  if (!profile) return "Null reference!";
  const Described& described = *profile;
  std::string text;
  JsonWriter out(text, true);
  Layout(described).Write(&described, out);
  return text;
}

}  // namespace

void PlayerProfileTab::Open() { CreateText(ProfileText()).GetText().rich = false; }

}  // namespace lumora
