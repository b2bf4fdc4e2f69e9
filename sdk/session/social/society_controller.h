/*
 * Declares the controllers behind the social facades. SocietyController works in two steps, from
 * aliases to players and from players to their public data, and FacebookController is a plain
 * holder of values with empty defaults.
 */
#pragma once
#include "backend/api/coffer.h"
#include "sdk/session/identity/identity_controller.h"
#include "sdk/session/social/qv_society.h"

namespace lumora {

class IPlayerProfileConverter;

// Finds other players by their aliases, and reads what they show of their profiles.
class SocietyController : public BaseController {
 public:
  SocietyController(SdkRuntime& sdk, IdentityController& identity, backend::coffer::CofferQueryServiceClient query,
                    IPlayerProfileConverter& profiles)
      : BaseController(sdk), identity(identity), query(std::move(query)), profiles(profiles) {}

  void GetPrimaryIds(AliasIdType type, const std::vector<std::string>& ids,
                     std::function<void(const QVSociety::PrimaryIds&)> onSuccess, OnFail onFail);
  void GetPublicCofferData(AliasIdType type, const std::vector<std::string>& ids,
                           std::function<void(const std::vector<QVCofferData>&)> onSuccess, OnFail onFail);

 private:
  std::vector<QVCofferData> Read(const QVSociety::PrimaryIds& players,
                                 const std::vector<backend::coffer::FilteredCoffer>& coffers);

  // The identity controller and the converter belong to others and must outlive this object; the
  // query client is its own.
  IdentityController& identity;
  const backend::coffer::CofferQueryServiceClient query;
  IPlayerProfileConverter& profiles;
};

struct FacebookController : BaseController {
  explicit FacebookController(SdkRuntime& sdk) : BaseController(sdk) {}
  std::optional<std::string> Name, Id, Email;
  // The braces give the enumerator with value 0, which is unknown.
  FacebookGender Gender{};
  int FriendsCount = 0;
};

}  // namespace lumora
