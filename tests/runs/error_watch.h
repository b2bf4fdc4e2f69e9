#pragma once
#include <mutex>
#include <string>
#include <vector>

#include "base/event.h"

namespace lumora {

// Listens for errors in the log, from all threads. Each would also be reported to the game's makers, so ordinary play
// logs none.
class ErrorWatch {
 public:
  ErrorWatch();

  void Announce(std::string text);  // one error that holds the text is to come
  void Allow(std::string text);     // any number of them, or none

  // Both throw a Disappointment.
  void Check();        // for errors that came unannounced
  void CheckAtLast();  // and for announced ones that did not come

 private:
  std::mutex mutex;
  std::vector<std::string> announced, allowed, unannounced;
  Subscription listening;
};

}  // namespace lumora
