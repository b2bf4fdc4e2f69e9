/*
 * Verbs about the player: identity, profile, linked accounts, friends and vendor data. The
 * driver's own profile type adds a level and a note, and each place that reads a profile casts to
 * it. The profile is changed in memory and then saved, whereas linking, friends and vendor data go
 * through calls that answer later.
 */
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/login/qv_linker.h"
#include "sdk/session/social/qv_society.h"
#include "sdk/whole/qv_api.h"
#include "tools/sdk_driver/driver_profile.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

// There is no profile before the SDK is initialised, and then this throws. The cast is not checked
// at run time, so it relies on the SDK having been started with a DriverProfile.
DriverProfile& OwnProfile() {
  const auto profile = QVApi::PlayerProfile();
  return profile ? static_cast<DriverProfile&>(*profile) : throw SdkNotInitedException("use the profile");
}

// "save 5 likes tea" sets the level to 5 and the note to "likes tea". Both fields are set before
// the one call that saves them.
void SaveProfile(Order& order) {
  OwnProfile().Level = order.Number(0);
  OwnProfile().Note = order.From(1);
  QVApi::SaveData();
}

std::string FriendsText(const std::vector<QVCofferData>& friends) {
  return Listed(friends,
                [](auto& one) { return one.SecondaryId + ' ' + static_cast<DriverProfile&>(*one.Profile).Text(); });
}

std::string VendorText(const QVVendorUserData::Content& content) {
  return Listed(content, [](const auto& entry) {
    const auto& [name, value] = entry;
    return name + '=' + value;
  });
}

}  // namespace

Verbs PlayerVerbs() {
  return {
      {"player", "the id; all zeros before the first login", [](Order& order) { order.Say(QVApi::UserId().Text()); }},
      {"profile", "a level, which is public, and a note", [](Order& order) { order.Say(OwnProfile().Text()); }},
      {"save LEVEL [NOTE...]", "changes the profile", SaveProfile},
      {"link ACCOUNT", "one at Facebook; if it has an owner, the player becomes that one",
       [](Order& order) { QVLinker::LinkFB(order[0], "token", order.Done(), order.Failed()); }},
      {"accounts", "those that are linked",
       [](Order& order) { order.Say(Listed(QVLinker::GetFacebookIdentifiers())); }},
      {"friends ACCOUNT...", "what others show of their profiles",
       [](Order& order) {
         // The rest of the line is split at spaces, so one request asks for all the accounts,
         // which are taken as Facebook ids.
         QVSociety::GetUsersData(Split(order.From(0), ' '), AliasIdType::Facebook, order.Telling(FriendsText),
                                 order.Failed());
       }},
      {"set-vendor KEY NAME VALUE", "keeps a vendor's data with the identity",
       [](Order& order) {
         QVVendorUserData::SetVendorUserData(order[0], {{order[1], order[2]}}, order.Done(), order.Failed());
       }},
      {"vendor KEY", "asks the server for it",
       [](Order& order) {
         QVVendorUserData::GetVendorUserDataRemote(order[0], order.Telling(VendorText), order.Failed());
       }},
  };
}

}  // namespace lumora::driver
