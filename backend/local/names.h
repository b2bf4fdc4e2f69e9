#pragma once
#include <string>

#include "backend/local/hosts/host.h"

namespace lumora::backend {

// Who knows a player's id can log in as that player. So it is told to nobody else, and even the hosts know the player
// by a name: it has the same form, but lets nobody in.
class Names {
 public:
  explicit Names(HostState& state);

  Guid NameOf(const Guid& id) const;
  Guid IdOf(const Guid& name) const;

  // In whole texts. On the way in, players' ids become names; on the way out, the reader's own name becomes his id.
  std::string WithNames(std::string question) const;
  std::string WithOwnId(std::string answer, const Guid& reader) const;

 private:
  void RenamePlayers() const;

  HostState& state;
  std::string key;
};

}  // namespace lumora::backend
