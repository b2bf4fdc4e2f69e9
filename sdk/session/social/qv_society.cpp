/*
 * Connects the static social facades to the controllers that do the work. A call first gets its
 * controller through AfterInit or, for vendor data, AfterLogin; without one it does nothing more,
 * or returns an empty value where it has a result to return. Data is converted here between the
 * backend's contexts and the facade's own maps.
 */
#include "sdk/session/social/qv_society.h"

#include "sdk/core/sdk_state_checker.h"
#include "sdk/session/social/society_controller.h"

namespace lumora {
namespace {

QVVendorUserData::Content ContentOfContext(const signet::Context& context) {
  QVVendorUserData::Content content;
  for (const auto& [key, text] : context.Data) content[key] = text;
  return content;
}

// The pointer to a member lets one template serve all the Facebook getters. Without a controller
// the result is T(): an empty optional, 0, or FacebookGender::unknown, which must therefore stay
// the first enumerator.
template <class T>
T FacebookFact(std::string_view action, T FacebookController::*fact) {
  const auto* facebook = AfterInit<FacebookController>(action);
  return facebook ? facebook->*fact : T();
}

}  // namespace

void QVSociety::GetUsersData(const std::vector<std::string>& ids, AliasIdType idType,
                             std::function<void(const std::vector<QVCofferData>&)> onSuccess, OnFail onFail) {
  if (auto* society = AfterInit<SocietyController>("get user data", onFail))
    society->GetPublicCofferData(idType, ids, SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail));
}

void QVSociety::GetPrimaryIdByFb(const std::string& facebookId, std::function<void(Guid)> onSuccess, OnFail onFail) {
  // Captures copies of the id and both callbacks, because the answer can come after this function
  // has returned.
  const auto lookUp = [=](const PrimaryIds& ids) {
    // An id that was not resolved is merely absent from the map, which the list version counts as
    // success. Here, where one id was asked for, it becomes a failure.
    if (const Guid* id = ids.Find(facebookId)) return SafeCallback::Call(onSuccess, *id);
    const std::runtime_error unknown('\'' + facebookId + "' is not presented in the dictionary!");
    SafeCallback::Call(onFail, std::make_exception_ptr(unknown));
  };
  GetPrimaryIdByFb(std::vector{facebookId}, lookUp, onFail);
}

void QVSociety::GetPrimaryIdByFb(const std::vector<std::string>& facebookIds,
                                 std::function<void(const PrimaryIds&)> onSuccess, OnFail onFail) {
  if (auto* society = AfterInit<SocietyController>("get primary id by fb", onFail))
    society->GetPrimaryIds(AliasIdType::Facebook, facebookIds, SafeCallback::Wrap(onSuccess),
                           SafeCallback::Wrap(onFail));
}

// Looks through the contexts that the controller already holds, so it needs no callback. No login,
// no contexts and an unknown key all give an empty result.
std::optional<QVVendorUserData::Content> QVVendorUserData::GetVendorUserData(const std::string& key) {
  const auto* identity = AfterLogin<IdentityController>("get vendor user data");
  if (const auto* contexts = identity ? identity->GetIdentityContexts() : nullptr)
    for (const signet::Context& context : *contexts)
      if (context.Id.Value == key) return ContentOfContext(context);
  return {};
}

void QVVendorUserData::GetVendorUserDataRemote(const std::string& key, std::function<void(const Content&)> onSuccess,
                                               OnFail onFail) {
  // Converts the context before the caller sees it, so signet types stay out of the facade.
  const auto tell = [onSuccess](const signet::Context& context) {
    SafeCallback::Call(onSuccess, ContentOfContext(context));
  };
  if (auto* identity = AfterLogin<IdentityController>("get vendor user data remote", onFail))
    identity->GetVendorUserData({key}, tell, SafeCallback::Wrap(onFail));
}

void QVVendorUserData::SetVendorUserData(const std::string& key, const Content& content,
                                         std::function<void()> onSuccess, OnFail onFail) {
  signet::ContextData data;
  for (const auto& [name, text] : content) data.Data[name] = text;
  if (auto* identity = AfterLogin<IdentityController>("set vendor user data", onFail))
    identity->SetVendorUserData({key}, std::move(data), SafeCallback::Wrap(onSuccess), SafeCallback::Wrap(onFail));
}

std::optional<std::string> QVFacebook::Name() { return FacebookFact("get fb name", &FacebookController::Name); }
std::optional<std::string> QVFacebook::Id() { return FacebookFact("get fb id", &FacebookController::Id); }
std::optional<std::string> QVFacebook::Email() { return FacebookFact("get fb email", &FacebookController::Email); }
FacebookGender QVFacebook::Gender() { return FacebookFact("get fb gender", &FacebookController::Gender); }
int QVFacebook::FriendsCount() { return FacebookFact("get friends count", &FacebookController::FriendsCount); }

}  // namespace lumora
