// The values that players leave for each other at the host "coffer". Everybody may read one; only its author writes
// it, and its author or its target destroys it.
#include "backend/api/coffer_server.h"
#include "tools/local_backend/hosts/host.h"

namespace lumora::backend::coffer {
namespace {

constexpr const char* Prefix = "exchange/";

std::string GroupKey(const signet::IdentityId& target, const ExchangeScope& scope, const ExchangeContextId& context) {
  return Prefix + target.Value.Text() + ToJson(scope) + ToJson(context);
}

// The group key stands first, so a prefix test finds all values of a group. The value's id and its
// author follow, which keeps apart the values that two authors set under the same id.
std::string ValueKey(const auto& id) {
  return GroupKey(id.Target, id.Scope, id.ContextId) + ToJson(id.Id) + id.Author.Value.Text();
}

struct Exchange : Hosted<ExchangeServiceServer> {
  using Hosted::Hosted;

  Answer<ExchangeService::OutSetValueSuccess> SetValue(const ICallContext& call, ExchangeId id,
                                                       ExchangeValue value) override {
    if (!IsCaller(call, id.Author)) return NotYours();
    journal.Put(ValueKey(id),
                IdentifiedExchangeValue{id.Author, id.Scope, id.Id, value.Values, id.Target, id.ContextId});
    return ExchangeService::OutSetValueSuccess();
  }

  Answer<ExchangeService::OutDestroyValuesSuccess> DestroyValues(const ICallContext& call,
                                                                 std::vector<ExchangeId> ids) override {
    // All ids are checked before the first value goes. A call that mixes one's own values with a
    // stranger's is refused and destroys nothing.
    for (const ExchangeId& id : ids) {
      if (!IsCaller(call, id.Author) && !IsCaller(call, id.Target)) return NotYours();
    }
    for (const ExchangeId& id : ids) {
      // A value lies under the ids that its players had when it was written, so its key cannot be
      // built from today's ids. Each stored value is compared by today's ids and erased under the
      // key it was stored with. An id that matches nothing is passed over.
      for (const IdentifiedExchangeValue& value : journal.All<IdentifiedExchangeValue>(Prefix))
        if (ValueKey(Today(value)) == ValueKey(Today(id))) journal.Erase(ValueKey(value));
    }
    return ExchangeService::OutDestroyValuesSuccess();
  }

  Answer<std::vector<IdentifiedExchangeValue>> GetValues(const ICallContext&, signet::IdentityId target,
                                                         ExchangeScope scope, ExchangeContextId context) override {
    // The target is brought up to date here as in Today() below, since the two texts are compared.
    // Values set for a guest are so found by the player whom that guest became.
    const std::string group = GroupKey({state.Current(target.Value)}, scope, context);
    auto values = journal.All<IdentifiedExchangeValue>(Prefix);
    std::erase_if(values, [&](const auto& value) { return !ValueKey(Today(value)).starts_with(group); });
    return values;
  }

 private:
  // Author and target may have been guests, who have become others since.
  template <class Named>
  Named Today(Named id) {
    id.Author.Value = state.Current(id.Author.Value);
    id.Target.Value = state.Current(id.Target.Value);
    return id;
  }
  bool IsCaller(const ICallContext& call, const signet::IdentityId& id) {
    // Only the stored id is translated; the caller's is compared as Who() tells it.
    return state.Current(id.Value) == Who(call).player;
  }
  static shared::GenericFailure NotYours() { return Refusal(Code::AccessDenied, "This is another player's value."); }
};

}  // namespace

void AddExchange(Dispatcher& host, HostState& state) { AddServices<Exchange>(host, state); }

}  // namespace lumora::backend::coffer
