/*
 * Runs the player's login at the social network and links that account to the QV player.
 * InitializePlatform and Login both lead to StartToBind, whose routine waits until both sides are
 * logged in, makes the link if it is needed and ends in AfterBind, which loads the account's data
 * and announces the login. Logout goes the other way and fires its signal once the network reports
 * the end of the login. When the game gets the focus back, the token is refreshed and from time to
 * time checked. Failed answers go to the error handler, which may call Logout here in turn.
 */
#include "modules/social_network/facebook_identity_manager.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"
#include "framework/utilities/failures.h"
#include "modules/social_network/facebook_entities.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/session/login/qv_linker.h"
#include "sdk/session/social/qv_society.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

constexpr const char* VendorKey = "facebook";

SocialNetwork& Network() { return *Device::Current().socialNetwork; }
GlobalRoutiner& Routiner() { return SdkRuntime::Required().routiner; }
bool IsReachable() { return Device::Current().reachability() != Reachability::None; }
std::string Truth(bool value) { return value ? "True" : "False"; }
std::string States() { return Truth(Network().IsInitialized()) + " LoggedIn: " + Truth(Network().IsLoggedIn()); }

// An empty text stands for no token, and WaitToBind goes on waiting while it gets one.
std::string UserIdOfToken() {
  const auto token = Network().CurrentAccessToken();
  return token ? token->userId : "";
}
std::string TextOfToken() {
  const auto token = Network().CurrentAccessToken();
  return token ? token->text : "";
}

// Those of the private fields that the player lets the game read.
std::vector<std::string> GrantedFields() {
  const auto token = Network().CurrentAccessToken();
  std::vector<std::string> fields;
  // A field and its permission can differ in name: birthday is readable only with user_birthday.
  // Without a token the list stays empty.
  for (const auto& [field, permission] : {std::pair("email", "email"), std::pair("birthday", "user_birthday")})
    if (token && std::ranges::count(token->permissions, permission)) fields.push_back(field);
  return fields;
}

}  // namespace

void FacebookIdentityManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(errorHandling);
}

bool FacebookIdentityManager::IsInitialized() { return Network().IsInitialized(); }
bool FacebookIdentityManager::IsLoggedIn() { return Network().IsLoggedIn(); }

// --- the login

void FacebookIdentityManager::InitializePlatform(Callback postInitCallback) {
  log::Info("[FB] InitPlatform() [BEGIN] Initialized: " + States());
  // A repeated call only activates the app and calls back; it neither refreshes the token nor
  // starts a link.
  if (IsInitialized()) {
    ActivateApp();
    return Call(postInitCallback);
  }
  Network().Initialize({}, [this, postInitCallback] {
    ActivateApp();
    log::Info("[FB] InitPlatform() [CONTINUE] : " + States());
    if (!IsLoggedIn()) return Call(postInitCallback);
    // The link starts only if the refresh succeeds, while postInitCallback follows an answer of
    // either kind.
    RefreshAccessToken([this] { StartToBind({}, {}); }, postInitCallback);
  });
}

void FacebookIdentityManager::ActivateApp() {
  Network().autoLogsAppEvents = Network().collectsAdvertiserId = true;
  Network().ActivateApp();
}

void FacebookIdentityManager::Login(Callback onSuccess, Callback onFail, bool forceReLogin) {
  if (!QVApi::IsLogin()) {
    log::Warning("[FB] QV SDK is not logged in, can't sign into Facebook");
    return Call(onFail);
  }
  // A forced login goes on although the network still reports one; RefreshAccessToken needs this
  // to replace a token that was refused.
  if (IsLoggedIn() && !forceReLogin) return Call(onSuccess);
  syncingLogin = true;
  Network().LogInWithReadPermissions({"public_profile", "user_friends", "email"},
                                     [=, this](const SocialAnswer& answer) {
                                       syncingLogin = false;
                                       // The state of the network decides here, not the answer.
                                       if (IsLoggedIn()) return StartToBind(onSuccess, onFail);
                                       errorHandling->HandleResultError(FacebookBaseResponseDataEntity(answer));
                                       if (!onFail) return;
                                       log::Warning("Facebook Error: Failed to LogInWithReadPermissions.");
                                       onFail();
                                     });
}

void FacebookIdentityManager::Logout() {
  // The second condition makes a repeated call harmless while the first logout is still being
  // waited for; otherwise the signal could come twice.
  if (!IsLoggedIn() || waitForLogout.IsRunning()) return;
  Network().LogOut();
  log::Info("Facebook logged out.");
  const auto started = Routiner().StartGlobalRoutine([this] { return WaitForLogout(); });
  // A routine that has already ended by now isn't stored, so the handle that WaitForLogout has
  // emptied stays empty.
  if (started.IsRunning()) waitForLogout = started;
}

Routine FacebookIdentityManager::WaitForLogout() {
  while (IsLoggedIn()) co_await NextFrame();
  // Emptied before the signal, so that the handle no longer stands for this routine when the
  // listeners run.
  waitForLogout = {};
  signalBus->Fire(OnSocialLogout{});
}

void FacebookIdentityManager::OnGameFocusChanged(bool hasFocus) {
  if (!hasFocus) return;
  log::Info("[FB] The game has the focus: checking the activation");
  if (!IsInitialized()) return;
  log::Info("[FB] Initialized: " + States());
  Network().ActivateApp();
  // The check of the token runs only after a successful refresh.
  if (IsLoggedIn()) RefreshAccessToken([this] { CheckAccessTokenSometimes(); }, {});
}

void FacebookIdentityManager::RefreshAccessToken(const Callback& onSuccess, const Callback& onFinished) {
  if (!IsReachable()) return;
  Network().RefreshCurrentAccessToken([=, this](const SocialAnswer& answer) {
    if (answer.error.empty()) {
      Call(onSuccess);
      return Call(onFinished);
    }
    log::Warning("[FB] The access token of the logged-in player has an error. The player should sign in again.");
    log::Warning("[FB] " + WithoutSecrets(answer.error) + " | raw: " + WithoutSecrets(answer.raw));
    // The handler comes first, as it may log the player out; the login below is forced and so
    // doesn't depend on whether that has taken effect yet.
    errorHandling->HandleResultError(FacebookBaseResponseDataEntity(answer));
    // Being offline says nothing about the token, so the player isn't asked to log in for it. The
    // text is lowered first so that "Offline" matches too.
    if (ToLower(answer.error).find("offline") == std::string::npos) Login({}, {}, true);
    Call(onFinished);
  });
}

void FacebookIdentityManager::CheckAccessTokenSometimes() {
  const double now = SdkRuntime::Required().world.clock.real;
  // With a check at second 100 the value becomes 160: calls up to and including 160 are skipped,
  // the first one after it checks again.
  if (isDebugAccessTokenInProgress || now <= currentDebugAccessTokenTimeoutValue) return;
  // Set before the request, so a check that fails also uses up its interval.
  currentDebugAccessTokenTimeoutValue = now + FacebookSettingsDataEntity::DEBUG_ACCESS_TOKEN_TIMEOUT;
  DebugAccessToken({}, {});
}

void FacebookIdentityManager::DebugAccessToken(const Callback& onSuccess, const Callback& onFail) {
  log::Info("[FB] DebugAccessToken() Enter");
  // Holds onFail by value, because the answer can come after this method has returned and its
  // reference parameter is gone.
  const auto fail = [onFail](const std::string& why) {
    log::Warning("[FB] DebugAccessToken() Fail [" + why + "]");
    Call(onFail);
  };
  if (!IsReachable() || !IsInitialized() || !IsLoggedIn())
    return fail("CONNECTION: " + Truth(IsReachable()) + " LOGGEDIN: " + Truth(IsLoggedIn()));
  const std::string token = TextOfToken();
  if (token.empty()) return fail("null access token");
  // Set only after the early returns, since just the answer clears it; a return in between would
  // block all later checks.
  isDebugAccessTokenInProgress = true;
  Network().Request("debug_token?input_token=" + token, SocialNetwork::Method::Get, [=, this](const auto& answer) {
    isDebugAccessTokenInProgress = false;
    const FacebookBaseResponseDataEntity response(answer);
    errorHandling->HandleResultError(response);
    // Only a logout code makes the check fail. The handler has already dealt with it one line
    // above; this test chooses the callback.
    if (errorHandling->IsErrorContainLogoutCode(response)) return fail(WithoutSecrets(answer.raw));
    log::Info("[FB] DebugAccessToken() Success");
    Call(onSuccess);
  });
}

// --- the link to the player

void FacebookIdentityManager::StartToBind(const Callback& onSuccess, const Callback& onFail) {
  // A new start replaces a routine that is still waiting, and the callbacks of the old one are
  // then not called. A link already under way isn't touched, because WaitToBind empties the handle
  // before it begins.
  GlobalRoutiner::StopGlobalRoutine(waitToBind);
  const auto started = Routiner().StartGlobalRoutine([=, this] { return WaitToBind(onSuccess, onFail); });
  if (started.IsRunning()) waitToBind = started;
}

// Takes the callbacks by value: a coroutine that held references would use them after the caller's
// objects are gone.
Routine FacebookIdentityManager::WaitToBind(Callback onSuccess, Callback onFail) {
  // The SDK refuses a link while it makes another, and that would log the player out.
  while (syncingBind || !QVApi::IsLogin() || UserIdOfToken().empty()) co_await NextFrame();
  waitToBind = {};
  const std::string userId = UserIdOfToken();
  // There is nothing to link without a player id or when the identity exists already; the rest of
  // the login is done all the same.
  if (QVApi::UserId() == Guid() || QVLinker::IdentityExists(userId)) {
    log::Info("[FB] !CanBindSecondaryId Just Sync Friends");
    AfterBind();
    Call(onSuccess);
    co_return;
  }
  log::Info("[FB] CanBindSecondaryId Begin LinkFB");
  // Holds back any further WaitToBind until linked or refused clears it. Each new way out of the
  // link has to clear it too, or later logins wait forever.
  syncingBind = true;
  const Callback linked = [=, this] {
    log::Info("[FB] CanBindSecondaryId LinkFB SUCCESS");
    syncingBind = false;
    AfterBind();
    Call(onSuccess);
  };
  const OnFailure refused = [=, this](const std::exception& error) {
    log::Error("[FB] Failed to link:\n" + log::TextOf(error));
    syncingBind = false;
    // A login that couldn't be linked isn't kept. The flag is cleared before this, so neither the
    // callback nor the listeners find IsSyncing set by this link.
    Logout();
    Call(onFail);
    signalBus->Fire(OnSocialLoginFail{});
  };
  BindSecondaryIdentity(userId, TextOfToken(), linked, refused);
}

void FacebookIdentityManager::BindSecondaryIdentity(const std::string& userId, const std::string& token,
                                                    Callback onSuccess, OnFailure onFail) {
  QVLinker::LinkFB(userId, token, std::move(onSuccess), Telling(std::move(onFail)));
}

// The first two steps send requests and don't wait for the answers, so listeners to the login
// signal can't count on UserIdentity yet; OnSocialIdentityLoaded tells them when it is there.
void FacebookIdentityManager::AfterBind() {
  AddMetaDataToSignet();
  LoadUserData();
  log::Info("[FB] PostBindFacebookId Success");
  signalBus->Fire(OnSocialLoginSuccess{});
}

void FacebookIdentityManager::LoadUserData() {
  using Settings = FacebookSettingsDataEntity;
  const std::string path =
      Compose("me?fields=id,name,first_name,gender,picture.width({0}).height({1})",
              {std::to_string(Settings::PROFILE_PICTURE_WIDTH), std::to_string(Settings::PROFILE_PICTURE_HEIGHT)});
  Network().Request(path, SocialNetwork::Method::Get, [this](const SocialAnswer& answer) {
    if (answer.isCancelled || !answer.dictionary || !answer.error.empty())
      return errorHandling->HandleResultError(FacebookBaseResponseDataEntity(answer));
    // Replaced only by a good answer: after a failure the former identity stays, or null if there
    // was none.
    userIdentity = std::make_shared<FacebookIdentityDataEntity>(*answer.dictionary);
    signalBus->Fire(OnSocialIdentityLoaded{});
  });
}

void FacebookIdentityManager::AddMetaDataToSignet() {
  QVVendorUserData::Content known;
  try {
    known = QVVendorUserData::GetVendorUserData(VendorKey).value_or(QVVendorUserData::Content());
  } catch (const std::exception& error) {
    // Stops here because writing replaces the whole content: going on with an empty one would wipe
    // out what couldn't be read.
    return log::Error("Couldn't AddMetaDataToSignet, exception: " + log::TextOf(error));
  }
  // A stored e-mail address ends the work, whether or not a birthday is stored.
  if (const std::string* email = known.Find("email"); email && !email->empty()) return;
  const std::vector<std::string> fields = GrantedFields();
  if (fields.empty()) return log::Warning("Player hasn't given FB meta data related permissions");

  const std::string path = "/me?fields=" + Join(fields, ",");
  Network().Request(path, SocialNetwork::Method::Get, [known, this](const SocialAnswer& answer) {
    if (answer.isCancelled || !answer.error.empty())
      return errorHandling->HandleResultError(FacebookBaseResponseDataEntity(answer));
    QVVendorUserData::Content updated = known;  // what is written takes the place of all that was there
    bool hasNews = false;
    for (const char* field : {"email", "birthday"}) {
      const std::string value = answer.dictionary ? TextIn(*answer.dictionary, field) : "";
      // Passes over a missing value, the word null and a value that is already stored, so an
      // answer without news causes no write.
      if (value.empty() || value == "null" || updated[field] == value) continue;
      updated[field] = value;
      hasNews = true;
    }
    if (!hasNews) return;
    QVVendorUserData::SetVendorUserData(VendorKey, updated, [] { log::Info("AddMetaDataToSignet success"); }, {});
  });
}

}  // namespace lumora
