#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

using LadderValues = std::map<std::string, std::string>;

// One player's entry.
template <class T>
struct QVLadderUserData {
  Guid IdentityId;
  uint64_t Rank = 0, Score = 0;
  DateTime CreatedAt;
  T UserData;
};

template <class T>
struct QVLadderUsers {
  std::optional<QVLadderUserData<T>> Me;  // the player, or the one who was asked about
  std::vector<QVLadderUserData<T>> Others;
};

// What all of the game's ladders share; derive from QVLadder or QVEventDrivenLadder. Before the SDK is initialised a
// ladder looks closed, and takes nothing.
class QVBaseLadder {
 public:
  static constexpr DateTime Never{3'155'378'975'999'999'999};  // the end of the calendar

  virtual ~QVBaseLadder() = default;
  QVBaseLadder(const QVBaseLadder&) = delete;

  const Guid LadderId;
  std::optional<LadderValues> MetaData() const;  // of its definition
  bool HaveNotSentResults() const;
  std::optional<int> Capacity() const { return GetCapacity(LadderId); }
  static std::optional<int> GetCapacity(const Guid& ladderId);
  std::optional<std::string> CurrentSegment() const;  // one that was set or locked
  DateTime StartDate() const;
  DateTime EndDate() const;
  bool IsSendingResultsAvailable() const;
  bool IsGettingResultsAvailable() const;

 protected:
  using EventId = std::optional<int64_t>;

  explicit QVBaseLadder(const Guid& ladderId) : LadderId(ladderId) {}
  // A game event's ladder, which follows the definition of a bundled one.
  QVBaseLadder(const Guid& ladderId, int64_t gameEventId, const Guid& referenceId);
  const EventId gameEventId;

  // Scores wait on the device until they have reached the server, which decides whether they count.
  void UpdateScore(uint64_t score, EventId eventId = {}) const;
  void SetSegment(const std::string& segment, EventId eventId = {}) const;

  // The player's data, which travels with the scores.
  void SetUserData(const LadderValues& all, EventId eventId = {}) const;
  void SetUserData(const std::string& key, const std::string& value, EventId eventId = {}) const;
  void SetUserData(const std::string& key, const char* value, EventId eventId = {}) const;
  void SetUserData(const std::string& key, int32_t value, EventId eventId = {}) const;
  void SetUserData(const std::string& key, int64_t value, EventId eventId = {}) const;
  void SetUserData(const std::string& key, double value, EventId eventId = {}) const;
  void SetUserData(const std::string& key, bool value, EventId eventId = {}) const;
  void SetUserData(const std::string& key, DateTime value, EventId eventId = {}) const;

  // What is missing or unreadable is 0, false, or the start of the calendar.
  static int32_t GetUserDataInt(const LadderValues& data, const std::string& key);
  static int64_t GetUserDataLong(const LadderValues& data, const std::string& key);
  static double GetUserDataDouble(const LadderValues& data, const std::string& key);
  static bool GetUserDataBool(const LadderValues& data, const std::string& key);
  static DateTime GetUserDataDateTime(const LadderValues& data, const std::string& key);
  static std::optional<std::string> GetUserDataString(const LadderValues& data, const std::string& key);

 private:
  template <class T>
  friend class QVLadder;

  enum class Query { Rank, All, Top, Nearby, Above, Below };
  using Users = QVLadderUsers<LadderValues>;
  void Fetch(Query query, const Guid& user, int limit, EventId eventId, std::function<void(const Users&)> onSuccess,
             OnFail onFail) const;
  std::optional<Users> CachedScores(EventId eventId) const;

  const std::shared_ptr<bool> alive = std::make_shared<bool>();
};

}  // namespace lumora
