#pragma once
#include <functional>
#include <memory>

#include "base/date_time.h"
#include "base/guid.h"
#include "engine/objects/describe.h"

// The game's way to its backend. So far it answers as it does with no connection.
namespace lumora {

// The game's player profile as the SDK saves it: its described fields. A map marked with Marks::ExpandDictionary is
// saved entry by entry.
class IPlayerProfile : public Described {
 public:
  virtual bool Merge(IPlayerProfile& other) = 0;  // takes in another copy; true when this one changed
};

class QVApi {
 public:
  // Loads the saved profile into the given one, then calls back. Throws when the program made no ApiController.
  static void Init(std::shared_ptr<IPlayerProfile> profile, std::function<void()> onReady);
  // Calls back once, whether the player is logged in or not.
  static void Login(std::function<void()> onDone);
  static void SaveData();
  static Guid UserId();
  static bool IsInit();
};

struct QVTime {
  static DateTime ReliableUtcNow();  // corrected by the server; the smallest date-time before the SDK is ready
};

}  // namespace lumora
