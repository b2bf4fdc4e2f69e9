/*
 * Gives the game static calls for linking accounts and for asking which are linked, and passes
 * them to the session's BackendController. Links run through LinkAccount, which needs a finished
 * login, while the questions need only an initialised SDK and are answered at once. The public
 * methods differ just in the kind of alias they build or ask for.
 */
#include "sdk/session/login/qv_linker.h"

#include "sdk/core/sdk_state_checker.h"
#include "sdk/session/login/backend_controller.h"

namespace lumora {
namespace {

void LinkAccount(const signet::Alias& alias, QVLinker::Done onSuccess, OnFail onFail) {
  // AfterLogin receives the name of the action and onFail, as nothing is called from here when it
  // yields no session. That is also why onFail is copied there and moved only in the branch below.
  if (auto* session = AfterLogin<BackendController>("link secondary identity", onFail))
    session->LinkAlias(alias, std::move(onSuccess), std::move(onFail));
}

std::vector<std::string> LinkedIdentifiers(AliasIdType type, std::string_view action) {
  const auto* session = AfterInit<BackendController>(action);
  // Before the initialisation the list is empty, which a caller cannot tell from a player without
  // such accounts.
  return session ? session->GetSecondaryIdentifiers(type) : std::vector<std::string>();
}

}  // namespace

void QVLinker::LinkFB(const std::string& userId, const std::string& token, Done onSuccess, OnFail onFail) {
  // Facebook is the one kind that carries a token beside the ID; the platform links pass the ID
  // alone.
  LinkAccount(IdentityAliasFactory::AliasFromRaw(AliasIdType::Facebook, userId, token, nullptr, nullptr), onSuccess,
              onFail);
}

void QVLinker::LinkAndroid(const std::string& id, Done onSuccess, OnFail onFail) {
  LinkAccount(IdentityAliasFactory::AliasFromRaw(AliasIdType::PlatformAndroid, id), onSuccess, onFail);
}

void QVLinker::LinkIOs(const std::string& id, Done onSuccess, OnFail onFail) {
  LinkAccount(IdentityAliasFactory::AliasFromRaw(AliasIdType::PlatformIos, id), onSuccess, onFail);
}

void QVLinker::LinkLinux(const std::string& id, Done onSuccess, OnFail onFail) {
  LinkAccount(IdentityAliasFactory::AliasFromRaw(AliasIdType::PlatformLinux, id), onSuccess, onFail);
}

void QVLinker::LinkMac(const std::string& id, Done onSuccess, OnFail onFail) {
  LinkAccount(IdentityAliasFactory::AliasFromRaw(AliasIdType::PlatformMac, id), onSuccess, onFail);
}

void QVLinker::LinkWebGL(const std::string& id, Done onSuccess, OnFail onFail) {
  LinkAccount(IdentityAliasFactory::AliasFromRaw(AliasIdType::PlatformWebgl, id), onSuccess, onFail);
}

void QVLinker::LinkWindows(const std::string& id, Done onSuccess, OnFail onFail) {
  LinkAccount(IdentityAliasFactory::AliasFromRaw(AliasIdType::PlatformWindows, id), onSuccess, onFail);
}

bool QVLinker::IdentityExists(const std::string& id) {
  const auto* session = AfterInit<BackendController>("check identity existence");
  // Without a session the answer is false, just as for an unknown ID.
  return session && session->IdentityExists(id);
}

std::vector<std::string> QVLinker::GetPrimaryIdentifiers() {
  // The second argument only names the action for AfterInit and has no part in the search.
  return LinkedIdentifiers(AliasIdType::Primary, "get primary identifiers");
}

std::vector<std::string> QVLinker::GetFacebookIdentifiers() {
  return LinkedIdentifiers(AliasIdType::Facebook, "get facebook identifiers");
}

std::vector<std::string> QVLinker::GetIosIdentifiers() {
  return LinkedIdentifiers(AliasIdType::PlatformIos, "get ios identifiers");
}

std::vector<std::string> QVLinker::GetAndroidIdentifiers() {
  return LinkedIdentifiers(AliasIdType::PlatformAndroid, "get android identifiers");
}

}  // namespace lumora
