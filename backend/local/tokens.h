// How callers show who they are.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "backend/api/signet.h"
#include "backend/local/hosts/host.h"

namespace lumora::backend {

// A JSON web token that holds for a day. Its key is made with the first one, and kept in the journal.
std::string IssueToken(HostState& state, const signet::PrivateIdentity& identity, const shared::AppId& app);
// From the value of the header "Authorization"; nothing for a missing, forged or expired token.
std::optional<Caller> CallerOf(HostState& state, std::string_view authorization);
void RevokeTokens(HostState& state);
std::string NewKey();  // random, in base64

// Whether the value of the header "X-Sig" belongs to the body. Its age does not count: the clocks of devices are wrong.
bool IsSignatureOf(std::string_view signature, std::string_view body);

}  // namespace lumora::backend
