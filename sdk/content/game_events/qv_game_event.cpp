#include "sdk/content/game_events/qv_game_event.h"

#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/content/ladders/ladders_controller.h"
#include "sdk/core/sdk_exceptions.h"

namespace lumora {

QVBaseGameEvent::QVBaseGameEvent(std::shared_ptr<const RuntimeGameEventInstance> event)
    : QVConfigGroup(event->Tree->Content()),
      ActiveMutations(event->Tree->Mutations().ActiveMutations()),
      gameEvent(std::move(event)) {}

int64_t QVBaseGameEvent::Id() const { return gameEvent->Tree->Id; }
uint32_t QVBaseGameEvent::Version() const { return gameEvent->Tree->Version(); }
std::string QVBaseGameEvent::Name() const { return gameEvent->Tree->Name(); }
std::string QVBaseGameEvent::MinVersion() const { return gameEvent->Tree->MinVersion(); }
bool QVBaseGameEvent::UseDeviceTime() const { return gameEvent->Tree->UseDeviceTime(); }
DateTime QVBaseGameEvent::StartDate() const { return gameEvent->Tree->StartDate(); }
DateTime QVBaseGameEvent::EndDate() const { return gameEvent->EndDate(); }
DateTime QVBaseGameEvent::EndTime() const { return gameEvent->EndTime(); }
bool QVBaseGameEvent::UseDuration() const { return gameEvent->Tree->UseDuration(); }
int QVBaseGameEvent::Duration() const { return gameEvent->Tree->Duration(); }
bool QVBaseGameEvent::Exclusive() const { return gameEvent->Tree->Exclusive(); }
float QVBaseGameEvent::Exposure() const { return gameEvent->Tree->Exposure(); }
std::optional<Guid> QVBaseGameEvent::LadderId() const { return gameEvent->Tree->LadderId(); }

ParticipationEnum QVBaseGameEvent::Participation() const { return gameEvent->SerializedData->Participation; }
DateTime QVBaseGameEvent::ParticipationStartTime() const { return gameEvent->SerializedData->ParticipationStartTime; }
bool QVBaseGameEvent::IsFinished() const { return gameEvent->SerializedData->Finished; }

GameEventsController* QVBaseGameEvent::Controller() const {
  SdkRuntime* sdk = gameEvent->Tree->Sdk();
  return sdk ? sdk->Find<GameEventsController>() : nullptr;
}

std::shared_ptr<QVBaseLadder>& QVBaseGameEvent::KeptLadder(const Guid& ladderId) const {
  SdkRuntime* sdk = gameEvent->Tree->Sdk();
  if (!sdk) throw SdkNotInitedException("GetLadder");
  return sdk->Get<LaddersController>().GetLadder(Id(), ladderId);
}

void QVGameEvent::Finish() const {
  if (auto* events = Controller()) events->FinishGameEvent(Id());
}

void QVGameEvent::FinishAndRemove() const {
  Finish();
  if (auto* events = Controller()) events->RemoveFinishedGameEvent(Id());
}

void QVPastDueGameEvent::Remove() const {
  if (auto* events = Controller()) events->RemoveFinishedGameEvent(Id());
}

}  // namespace lumora
