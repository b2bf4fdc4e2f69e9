// The values that players leave for each other at the host "coffer". Everybody may read one; only its author writes
// it, and its author or its target destroys it.
#include "backend/api/coffer_server.h"
#include "backend/local/hosts/host.h"

namespace lumora::backend::coffer {
namespace {

constexpr const char* Prefix = "exchange/";

// Author and target may have been guests, who have become others since.
std::string GroupKey(HostState& state, const signet::IdentityId& target, const ExchangeScope& scope,
                     const ExchangeContextId& context) {
  return Prefix + state.Current(target.Value).Text() + ToJson(scope) + ToJson(context);
}

std::string ValueKey(HostState& state, const auto& id) {
  return GroupKey(state, id.Target, id.Scope, id.ContextId) + ToJson(id.Id) + state.Current(id.Author.Value).Text();
}

struct Exchange : Hosted<ExchangeServiceServer> {
  using Hosted::Hosted;

  Answer<ExchangeService::OutSetValueSuccess> SetValue(const ICallContext& call, ExchangeId id,
                                                       ExchangeValue value) override {
    if (!IsCaller(call, id.Author)) return NotYours();
    journal.Put(ValueKey(state, id),
                IdentifiedExchangeValue{id.Author, id.Scope, id.Id, value.Values, id.Target, id.ContextId});
    return ExchangeService::OutSetValueSuccess();
  }

  Answer<ExchangeService::OutDestroyValuesSuccess> DestroyValues(const ICallContext& call,
                                                                 std::vector<ExchangeId> ids) override {
    for (const ExchangeId& id : ids) {
      if (!IsCaller(call, id.Author) && !IsCaller(call, id.Target)) return NotYours();
    }
    for (const ExchangeId& id : ids) journal.Erase(ValueKey(state, id));
    return ExchangeService::OutDestroyValuesSuccess();
  }

  Answer<std::vector<IdentifiedExchangeValue>> GetValues(const ICallContext&, signet::IdentityId target,
                                                         ExchangeScope scope, ExchangeContextId context) override {
    return journal.All<IdentifiedExchangeValue>(GroupKey(state, target, scope, context));
  }

 private:
  bool IsCaller(const ICallContext& call, const signet::IdentityId& id) {
    return state.Current(id.Value) == Who(call).player;
  }
  static shared::GenericFailure NotYours() { return Refusal(Code::AccessDenied, "This is another player's value."); }
};

}  // namespace

void TakeOverValues(HostState& state, const Guid& guest) {
  for (const std::string& key : state.journal.Keys(Prefix)) {
    if (key.find(guest.Text()) == key.npos) continue;
    const auto value = state.journal.Find<IdentifiedExchangeValue>(key);
    state.journal.Erase(key);
    if (value) state.journal.Put(ValueKey(state, *value), *value);
  }
}

void AddExchange(Dispatcher& host, HostState& state) { AddServices<Exchange>(host, state); }

}  // namespace lumora::backend::coffer
