#pragma once
#include <string>

#include "tools/local_backend/hosts/host.h"

namespace lumora::backend {

// Who knows a player's id can log in as that player. So others are told a name in its place: it has the same form and
// leads to the player, but lets nobody in.
class Names {
 public:
  explicit Names(HostState& state);

  Guid NameOf(const Guid& id) const;

  // In whole texts: what players ask with names, the hosts hear with ids; and of what these answer, the reader sees the
  // names of all others.
  std::string WithIds(std::string question) const;
  std::string WithNames(std::string answer, const Guid& reader) const;

 private:
  HostState& state;
  std::string key;
};

}  // namespace lumora::backend
