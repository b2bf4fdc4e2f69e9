#pragma once
#include <string>

#include "base/log.h"

namespace lumora::log {

// For tests that expect something in the log: keeps what the main thread writes, and keeps it out of their output.
class Recorder {
 public:
  Recorder() { SetPrinting(false); }
  ~Recorder() { SetPrinting(true); }
  const std::string& Text() const { return text; }  // all lines

 private:
  std::string text;
  Subscription listening = OnMainThread([this](const Line& line) { text += line.text + '\n'; });
};

}  // namespace lumora::log
