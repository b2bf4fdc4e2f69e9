#pragma once
#include <memory>

#include "puzzle/view/replays/replay_storage.h"

namespace lumora {

// What a board does about replays: it either records its game or plays a stored one.
class ReplayController {
 public:
  enum class State { Idle, Recording, Playing };

  ReplayController(ReplayPlayer::PlayAction play, ReplayStorage storage)
      : player(std::move(play)), storage(std::move(storage)) {}

  State GetState() const { return state; }
  bool Any() const { return !storage.Replays().empty(); }
  std::shared_ptr<const Replay> LastStoredReplay() const { return storage.GetLastReplay(); }

  // --- recording; the last two throw unless it has started
  void StartRecord(int seed, const puzzle::Match3Level& level);
  void AddRecordAction(std::shared_ptr<puzzle::IAction> action);
  void SaveCurrentReplay();  // unless it is without actions
  std::shared_ptr<const Replay> RecordedReplay() const { return recorder.CurrentReplay; }  // so far; null without one

  // --- playing; each start answers the replay, or null when there is none, and throws for a damaged one
  std::shared_ptr<const Replay> StartPlaying(std::shared_ptr<const Replay> replay);
  std::shared_ptr<const Replay> StartPlaying(int index) { return StartPlaying(storage.GetReplay(index)); }
  std::shared_ptr<const Replay> StartPlayingLast() { return StartPlaying(LastStoredReplay()); }  // unused in this game
  std::shared_ptr<const Replay> CurrentReplay() const { return player.CurrentReplay; }
  const puzzle::IAction* NextAction() const { return state == State::Playing ? player.NextAction() : nullptr; }
  bool PlayNextAction();  // false when none is left; throws unless it has started

 private:
  void RequireRecording() const;

  ReplayPlayer player;
  ReplayRecorder recorder;
  ReplayStorage storage;
  State state = State::Idle;
};

}  // namespace lumora
