#include "puzzle/view/replays/replay_controller.h"

#include <stdexcept>

namespace lumora {

void ReplayController::StartRecord(int seed, const puzzle::Match3Level& level) {
  recorder.CreateNewReplay(seed, level);
  player.Reset();
  state = State::Recording;
}

void ReplayController::RequireRecording() const {
  if (state != State::Recording) throw std::logic_error("Recording is not initialized.");
}

void ReplayController::AddRecordAction(std::shared_ptr<puzzle::IAction> action) {
  RequireRecording();
  recorder.AddRecordAction(std::move(action));
}

void ReplayController::SaveCurrentReplay() {
  RequireRecording();
  if (!recorder.CurrentReplay->Actions.empty()) storage.AddReplay(*recorder.CurrentReplay);
}

std::shared_ptr<const Replay> ReplayController::StartPlaying(std::shared_ptr<const Replay> replay) {
  if (!replay) return nullptr;
  state = State::Playing;
  recorder.Reset();
  player.Reset();
  return player.CurrentReplay = std::move(replay);
}

bool ReplayController::PlayNextAction() {
  if (state != State::Playing) throw std::logic_error("Playing is not initialized.");
  return player.PlayNextAction();
}

}  // namespace lumora
