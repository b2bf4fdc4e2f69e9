#include "sdk/session/profile/player_profile_states.h"

#include <algorithm>

namespace lumora {

void LocalPlayerProfileDataState::Describe(Fields& fields) {
  fields("Local", Local);
  fields("LocalIgnore", LocalIgnore);
}

void RemotePlayerProfileDataState::Describe(Fields& fields) {
  fields("LastKnownRemoteSave", LastKnownRemoteSave);
  fields("LastKnownRemoteSaveVersion", LastKnownRemoteSaveVersion);
  fields("Owner", Owner);
  fields("TakenIn", TakenIn);
}

void RemotePlayerProfileDataState::Impose(const SharedJson& stored) {
  for (const auto& [name, value] : stored->Members()) LastKnownRemoteSave[name] = SharedJson(stored, &value);
}

Json RemotePlayerProfileDataState::ToJson() const {
  Json stored = Json::Object();
  for (const auto& [name, value] : LastKnownRemoteSave) stored.Members().push_back({name, *value});
  return stored;
}

void UnansweredUpdatesState::Update::Describe(Fields& fields) {
  fields("ExpectedVersion", ExpectedVersion);
  fields("Records", Records);
}

// Those that the backend can no longer have taken up make room, and then those behind the first: once it has taken that
// up, it refuses them.
void UnansweredUpdatesState::Add(Update update) {
  constexpr size_t Most = 10;
  std::erase_if(Updates, [&](const Update& old) { return old.ExpectedVersion != update.ExpectedVersion; });
  if (Updates.size() == Most) Updates.erase(Updates.begin() + 1);
  Updates.push_back(std::move(update));
}

}  // namespace lumora
