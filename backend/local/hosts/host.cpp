#include "backend/local/hosts/host.h"

namespace lumora::backend {

DateTime HostState::Now() const {
  const DateTime now = DateTime::UtcNow() + clockAhead;
  return now - TimeSpan(now.Ticks()) % std::chrono::milliseconds(1);
}

Guid HostState::Current(Guid identity) {
  while (const auto next = journal.Find<Guid>(PlayerKey(identity, "successor"))) identity = *next;
  return identity;
}

bool HostState::Exists(const Guid& identity) { return journal.Text(PlayerKey(Current(identity), "identity")); }

std::string PlayerKey(const Guid& player, std::string_view what) {
  return "player/" + player.Text() + '/' + std::string(what);
}

}  // namespace lumora::backend
