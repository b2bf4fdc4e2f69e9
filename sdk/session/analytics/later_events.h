#pragma once
#include <filesystem>
#include <functional>
#include <vector>

#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/session/analytics/analytics_state.h"

namespace lumora {

// The end of the queue, when it is long. It lies in files of a few events, of which only the last changes; so neither a
// frame nor a start pays for a player who is offline for weeks, nor does each event that is sent at last.
class LaterEvents : public ControllerWithSaveRoutine<AnalyticsStateVersion1> {
 public:
  using Events = std::vector<ClientEventQueueMember>;
  static constexpr size_t EventsInFile = 20;

  explicit LaterEvents(SdkRuntime& sdk);

  bool IsEmpty() const { return fullFiles.empty() && State.Queue.empty(); }
  void Add(ClientEventQueueMember event);
  // The oldest ones, whose file then lies there; in one step, for a kill must not double or lose them.
  Events MoveOldestTo(const std::filesystem::path& file);
  void ChangeAll(const std::function<void(ClientEventQueueMember&)>& change);

  static std::vector<std::filesystem::path> FilesIn(const SdkRuntime& sdk);  // oldest first

 private:
  std::vector<std::filesystem::path> fullFiles;
};

}  // namespace lumora
