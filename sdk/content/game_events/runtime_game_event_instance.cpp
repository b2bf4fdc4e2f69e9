#include "sdk/content/game_events/runtime_game_event_instance.h"

#include "sdk/core/logging/qv_debug.h"

namespace lumora {

void CachedMutationData::Describe(Fields& fields) {
  fields("MutationId", MutationId);
  fields("SegmentId", SegmentId);
}

void SerializedGameEventData::Describe(Fields& fields) {
  fields("GameEventId", Id);
  fields("CachedMutationData", CachedMutationData);
  fields("Participation", Participation);
  fields("ParticipationStartTime", ParticipationStartTime);
  fields("IsDeletedFromServer", IsDeletedFromServer);
  fields("Finished", Finished);
  fields("Version", Version);
  fields("ListedVersion", ListedVersion);
  fields("ListedEnd", ListedEnd);
}

bool SerializedGameEventData::Hear(uint32_t version, DateTime end) {
  const bool isOther = std::exchange(ListedVersion, version) != version;
  return std::exchange(ListedEnd, end) != end || isOther;
}

bool RuntimeGameEventInstance::IsSound() const {
  const std::string flaw = Tree->Flaw();
  if (!flaw.empty() && !std::exchange(hasComplained, true))
    QVDebug::Bundles.LogError("GameEventsController:: Game event {0} is left out. {1}",
                              {std::to_string(Tree->Id), flaw});
  return flaw.empty();
}

DateTime RuntimeGameEventInstance::EndDate() const {
  return SerializedData->ListedVersion > Tree->Version() ? SerializedData->ListedEnd : Tree->EndDate();
}

DateTime RuntimeGameEventInstance::EndTime() const {
  return RunsByDuration() ? SerializedData->ParticipationStartTime.ToUtc() + std::chrono::seconds(Tree->Duration())
                          : EndDate().ToUtc();
}

bool RuntimeGameEventInstance::ApplyMutations() {
  if (std::exchange(mutationsApplied, true)) return false;
  auto& frozen = SerializedData->CachedMutationData;
  if (frozen) {
    for (const auto& [mutationId, segmentId] : *frozen) Tree->Mutations().ForceActivate(mutationId, segmentId);
    return false;
  }
  Tree->RecalculateMutations();
  frozen.emplace();
  for (const QVMutation& active : Tree->Mutations().ActiveMutations())
    frozen->push_back({active.MutationId, active.SegmentId});
  return true;
}

}  // namespace lumora
