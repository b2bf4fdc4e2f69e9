/*
 * Resolves aliases to primary ids and reads the public profiles behind them. GetPublicCofferData
 * chains two requests: the ids found by GetPrimaryIds choose the coffers to fetch, and Read
 * matches the answer to those ids again. A player who is lost on the way is left out, while a
 * failed request goes to onFail.
 */
#include "sdk/session/social/society_controller.h"

#include <algorithm>

#include "sdk/core/sdk_exceptions.h"
#include "sdk/session/profile/coffer_records_converter.h"
#include "sdk/session/profile/player_profile_data_controller.h"

namespace lumora {

void SocietyController::GetPrimaryIds(AliasIdType type, const std::vector<std::string>& ids,
                                      std::function<void(const QVSociety::PrimaryIds&)> onSuccess, OnFail onFail) {
  // No ids count as success with an empty map, and no request is sent.
  if (ids.empty()) return SafeCallback::Call(onSuccess, QVSociety::PrimaryIds());
  std::vector<signet::AliasId> aliases;
  // One id that cannot be turned into an alias fails the whole list before anything is sent.
  try {
    for (const std::string& id : ids) aliases.push_back(IdentityAliasFactory::AliasFromRaw(type, id).Id);
  } catch (const std::exception&) {
    return SafeCallback::Call(onFail, std::current_exception());
  }
  const auto resolved = [onSuccess](const signet::ResolvedAliasesResponse& answer) {
    QVSociety::PrimaryIds found;
    // The map is keyed by the raw id taken back out of the Sid. An alias without such an id, or
    // without a current identity, is skipped.
    for (const signet::ResolvedAlias& alias : answer.Resolved)
      if (const auto id = IdentityHelper::FindId(alias.Sid); id && alias.CurrentId) found[*id] = alias.CurrentId->Value;
    SafeCallback::Call(onSuccess, found);
  };
  identity.ResolveAliases(std::move(aliases), resolved, onFail);
}

void SocietyController::GetPublicCofferData(AliasIdType type, const std::vector<std::string>& ids,
                                            std::function<void(const std::vector<QVCofferData>&)> onSuccess,
                                            OnFail onFail) {
  // Holds this as a plain pointer, so the controller must outlive the request.
  const auto fetch = [=, this](const QVSociety::PrimaryIds& players) {
    if (players.Empty()) return SafeCallback::Call(onSuccess, std::vector<QVCofferData>());
    backend::coffer::CofferPublicQuery wanted;
    for (const auto& [id, player] : players) wanted.Ids.push_back({{player}, {sdk.Settings().AppId()}});
    const auto answered = [=, this](const auto& answer) {
      if (answer.IsRight()) return SafeCallback::Call(onSuccess, Read(players, answer.GetRight()));
      SafeCallback::Call(onFail, std::make_exception_ptr(GenericFailureException(answer.GetLeft())));
    };
    query.FetchFilteredPublic(std::move(wanted), answered, onFail);
  };
  GetPrimaryIds(type, ids, fetch, onFail);
}

std::vector<QVCofferData> SocietyController::Read(const QVSociety::PrimaryIds& players,
                                                  const std::vector<backend::coffer::FilteredCoffer>& coffers) {
  std::vector<QVCofferData> all;
  // Walks the resolved players and not the coffers, so the result follows the map's order and a
  // coffer of anybody else is ignored.
  for (const auto& [id, player] : players) {
    const auto coffer = std::ranges::find(coffers, player, [](const auto& one) { return one.Id.Owner.Value; });
    if (coffer == coffers.end()) continue;
    // The try is inside the loop so that one unreadable profile costs that player alone and not
    // the whole list.
    try {
      all.push_back({id, player, profiles.GetProfileFromJson(CofferRecordsConverter::ToJson(coffer->Records))});
    } catch (const std::exception&) {  // another player's records may hold anything
    }
  }
  return all;
}

}  // namespace lumora
