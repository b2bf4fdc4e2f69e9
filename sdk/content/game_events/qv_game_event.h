#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "sdk/content/config/mutations_tree.h"
#include "sdk/content/config/qv_config_group.h"
#include "sdk/content/participation.h"

namespace lumora {

class GameEventsController;
class QVBaseLadder;
class RuntimeGameEventInstance;

// One version of a game event: its settings, the player's part in it as it is now, and, as a group, its "content". It
// may be kept for ever, but does not follow an update.
class QVBaseGameEvent : public QVConfigGroup {
 public:
  int64_t Id() const;
  uint32_t Version() const;
  std::string Name() const;
  std::string MinVersion() const;
  bool UseDeviceTime() const;  // the dates are those of the clock on the wall
  DateTime StartDate() const;
  DateTime EndDate() const;
  DateTime EndTime() const;  // for this player, in UTC
  bool UseDuration() const;  // it runs for so many seconds from the player's entry, whatever its end date
  int Duration() const;
  bool Exclusive() const;
  float Exposure() const;
  std::optional<Guid> LadderId() const;

  ParticipationEnum Participation() const;
  DateTime ParticipationStartTime() const;  // local time
  bool IsFinished() const;
  std::vector<QVMutation> ActiveMutations;  // when this was made

  QVConfigGroup GetRoot() const { return *this; }

  // The event's ladder, or another one within it, as a class that is made of the ids of event and ladder. There is one
  // such object, as long as the same class is asked for. Throws std::bad_optional_access without any id.
  template <std::derived_from<QVBaseLadder> T>
  std::shared_ptr<T> GetLadder(std::optional<Guid> customLadderId = {}) const {
    const Guid ladderId = customLadderId ? *customLadderId : LadderId().value();
    std::shared_ptr<QVBaseLadder>& ladder = KeptLadder(ladderId);
    if (!std::dynamic_pointer_cast<T>(ladder)) ladder = std::make_shared<T>(Id(), ladderId);
    return std::static_pointer_cast<T>(ladder);
  }
  template <std::derived_from<QVBaseLadder> T>
  std::shared_ptr<T> TryGetLadder(std::optional<Guid> customLadderId = {}) const try {
    return GetLadder<T>(customLadderId);
  } catch (const std::exception&) {
    return nullptr;
  }

 protected:
  explicit QVBaseGameEvent(std::shared_ptr<const RuntimeGameEventInstance> gameEvent);
  GameEventsController* Controller() const;  // null once the SDK has ended

 private:
  std::shared_ptr<QVBaseLadder>& KeptLadder(const Guid& ladderId) const;

  std::shared_ptr<const RuntimeGameEventInstance> gameEvent;
};

// One that runs, or may yet.
struct QVGameEvent : QVBaseGameEvent {
  explicit QVGameEvent(std::shared_ptr<const RuntimeGameEventInstance> event) : QVBaseGameEvent(std::move(event)) {}
  void Finish() const;  // ends it for this player
  void FinishAndRemove() const;
};

// One that is over. It stays, also through restarts, until the game has settled with the player and removes it.
struct QVPastDueGameEvent : QVBaseGameEvent {
  explicit QVPastDueGameEvent(std::shared_ptr<const RuntimeGameEventInstance> event)
      : QVBaseGameEvent(std::move(event)) {}
  void Remove() const;
};

}  // namespace lumora
