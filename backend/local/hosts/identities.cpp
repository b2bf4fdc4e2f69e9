// The host "signet". An alias belongs to one identity. A player who binds another identity's alias becomes part of that
// identity, with all aliases, goods and exchange values; the records wait to be merged by the game.
#include <algorithm>

#include "backend/api/signet_server.h"
#include "backend/local/hosts/account.h"
#include "backend/local/hosts/host.h"
#include "backend/local/hosts/social_people.h"
#include "backend/local/names.h"
#include "backend/local/tokens.h"

namespace lumora::backend::signet {
namespace {

std::string AliasKey(const AliasId& alias) { return "alias/" + ToJson(alias); }

std::optional<Guid> OwnerOf(HostState& state, const AliasId& alias) {
  const auto* own = alias.As<AliasId::IdentityId>();
  const std::optional<Guid> first = own ? own->Value.Value : state.journal.Find<Guid>(AliasKey(alias));
  return first && state.Exists(*first) ? std::optional(state.Current(*first)) : std::nullopt;
}

PrivateIdentity IdentityOf(HostState& state, const Guid& player) {
  return state.journal.Get<PrivateIdentity>(PlayerKey(player, "identity"));
}

void AddAlias(HostState& state, PrivateIdentity& identity, const Alias& alias) {
  identity.Aliases.push_back({.Alias = alias, .AddedAt = state.Now()});
  state.journal.Put(AliasKey(alias.Id), identity.Identity.Value);
}

Context* FindContext(PrivateIdentity& identity, const ContextId& id) {
  const auto found = std::ranges::find(identity.Contexts, id, &Context::Id);
  return found == identity.Contexts.end() ? nullptr : &*found;
}

PrivateIdentity Absorb(HostState& state, const PrivateIdentity& guest, const Guid& owner, const AliasId& link,
                       const shared::AppId& app) {
  PrivateIdentity identity = IdentityOf(state, owner);
  for (const AliasBinding& binding : guest.Aliases) identity.Aliases.push_back(binding);
  for (const AliasIdLink& earlier : guest.History) identity.History.push_back(earlier);
  identity.History.push_back({.Primary = {guest.Identity}, .Sid = link});
  for (const Context& context : guest.Contexts) {
    if (!FindContext(identity, context.Id)) identity.Contexts.push_back(context);
  }
  tallyhold::Account(state, owner, app.App).TakeOver(guest.Identity.Value);
  state.journal.Erase(PlayerKey(guest.Identity.Value, "identity"));
  state.journal.Put(PlayerKey(guest.Identity.Value, "successor"), owner);
  coffer::TakeOverValues(state, guest.Identity.Value);
  return identity;
}

// Keeps the identity as it is now, and gives its player a new token.
IdentificationResponse Identify(HostState& state, PrivateIdentity identity, const shared::AppId& app,
                                const std::vector<ExtraId>& extras) {
  if (!identity.Applications.Contains(app.ToString())) identity.Applications[app.ToString()] = {state.Now()};
  state.journal.Put(PlayerKey(identity.Identity.Value, "identity"), identity);
  IdentificationResponse response{.Token = IssueToken(state, identity, app), .Identity = identity};
  if (std::ranges::count(extras, ExtraId::GeoIP))
    response.Extras.push_back(
        Extra::ExtraGeoIP{{"127.0.0.1", GeoIPCity{.Name = "Home"}, GeoIPCountry{"Unknown", "ZZ"}}});
  return FromJson<IdentificationResponse>(Names(state).WithOwnId(ToJson(response), identity.Identity.Value));
}

// Everybody may know a player's name, which has the same form, so it proves nothing.
shared::GenericFailure IdIsNoAlias() { return Refusal(Code::ConditionNotMet, "An identity's id is no alias."); }

// Friends know each other's ids at the social network, so only a token proves that an account is the player's.
bool IsProven(HostState& state, const Alias& alias) {
  const auto* account = alias.Id.As<AliasId::AliasFacebook>();
  const auto* data = alias.Data.As<AliasData::FacebookAliasData>();
  return !account ||
         social::MaySpeakFor(state, std::string(account->Value.Value), data ? std::string(data->Value.Token) : "");
}
shared::GenericFailure NotYourAccount() { return Refusal(Code::AccessDenied, "This is another player's account."); }

struct Signups : Hosted<SignupServiceServer> {
  using Hosted::Hosted;

  Answer<IdentificationResponse> Signup(const ICallContext&, shared::AppId app, Alias sid,
                                        std::vector<ExtraId> extras) override {
    if (sid.Id.As<AliasId::IdentityId>()) return IdIsNoAlias();
    if (!IsProven(state, sid)) return NotYourAccount();
    if (const auto owner = OwnerOf(state, sid.Id)) return Identify(state, IdentityOf(state, *owner), app, extras);
    PrivateIdentity identity{.Meta = {state.Now()}, .Identity = {Guid::New()}};
    AddAlias(state, identity, sid);
    auto players = journal.Get<std::vector<Guid>>("players");
    players.push_back(identity.Identity.Value);
    journal.Put("players", players);
    return Identify(state, identity, app, extras);
  }
};

struct Logins : Hosted<LoginServiceServer> {
  using Hosted::Hosted;

  Answer<IdentificationResponse> LoginWithPrimaryId(const ICallContext&, shared::AppId app, IdentityId id,
                                                    std::vector<ExtraId> extras) override {
    const Guid player = Names(state).NameOf(id.Value);
    if (!state.Exists(player)) return Refusal(Code::EntityNotFound, "There is no such identity.");
    return Identify(state, IdentityOf(state, state.Current(player)), app, extras);
  }
};

struct Mutations : Hosted<MutationsServiceServer> {
  using Hosted::Hosted;

  Answer<IdentificationResponse> Bind(const ICallContext& call, shared::AppId app, IdentityId id, Alias sid,
                                      bool dryRun, std::vector<ExtraId> extras) override {
    auto identity = Own(call, id);
    if (!identity) return NotYours();
    if (dryRun) return NoDryRuns();
    if (sid.Id.As<AliasId::IdentityId>()) return IdIsNoAlias();
    if (!IsProven(state, sid)) return NotYourAccount();
    const auto owner = OwnerOf(state, sid.Id);
    if (!owner) AddAlias(state, *identity, sid);
    if (owner && owner != Who(call).player) identity = Absorb(state, *identity, *owner, sid.Id, app);
    return Identify(state, *identity, app, extras);
  }

  Answer<IdentificationResponse> Unbind(const ICallContext& call, shared::AppId app, IdentityId id, Alias sid,
                                        bool dryRun, std::vector<ExtraId> extras) override {
    auto identity = Own(call, id);
    if (!identity) return NotYours();
    if (dryRun) return NoDryRuns();
    const std::string key = AliasKey(sid.Id);
    if (!std::erase_if(identity->Aliases, [&](auto& binding) { return AliasKey(binding.Alias.Id) == key; })) {
      return Refusal(Code::EntityNotFound, "The identity has no such alias.");
    }
    journal.Erase(key);
    return Identify(state, *identity, app, extras);
  }

  Answer<Context> ReadContext(const ICallContext& call, IdentityId id, ContextId contextId, shared::AppId) override {
    auto identity = Own(call, id);
    if (!identity) return NotYours();
    if (const Context* context = FindContext(*identity, contextId)) return *context;
    return Refusal(Code::EntityNotFound, "The identity has no such context.");
  }

  Answer<IdentificationResponse> SaveContext(const ICallContext& call, IdentityId id, ContextId contextId,
                                             shared::AppId app, ContextData data,
                                             std::vector<ExtraId> extras) override {
    auto identity = Own(call, id);
    if (!identity) return NotYours();
    if (!FindContext(*identity, contextId)) {
      identity->Contexts.push_back({.CreatedByApp = app, .CreatedAt = state.Now(), .Id = contextId});
    }
    FindContext(*identity, contextId)->Data = data.Data;
    return Identify(state, *identity, app, extras);
  }

 private:
  std::optional<PrivateIdentity> Own(const ICallContext& call, const IdentityId& id) {
    if (state.Current(id.Value) != Who(call).player) return std::nullopt;
    return IdentityOf(state, Who(call).player);
  }
  static shared::GenericFailure NotYours() { return Refusal(Code::AccessDenied, "This is another player's identity."); }
  static shared::GenericFailure NoDryRuns() { return Refusal(Code::ConditionNotMet, "This server makes no dry runs."); }
};

struct Tools : Hosted<IdentityToolsServiceServer> {
  using Hosted::Hosted;

  Answer<ResolvedAliasesResponse> ResolveAliases(const ICallContext&, shared::AppId,
                                                 std::vector<AliasId> aliases) override {
    ResolvedAliasesResponse response;
    for (const AliasId& alias : aliases) {
      ResolvedAlias& resolved = response.Resolved.emplace_back(ResolvedAlias{.Sid = alias});
      const auto owner = OwnerOf(state, alias);
      if (!owner) continue;
      resolved.CurrentId = IdentityId{*owner};
      for (const AliasIdLink& link : IdentityOf(state, *owner).History) resolved.PreviousIds.push_back(link.Primary[0]);
    }
    return response;
  }
};

}  // namespace

void AddIdentities(Dispatcher& host, HostState& state) { AddServices<Signups, Logins, Mutations, Tools>(host, state); }

}  // namespace lumora::backend::signet
