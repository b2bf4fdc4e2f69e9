#pragma once
#include <string>
#include <vector>

#include "base/log.h"

// For tests and checks that look into the log.
namespace lumora::log {

// Keeps what the main thread writes, and keeps it out of the test's output.
class Recorder {
 public:
  Recorder() { SetPrinting(false); }
  ~Recorder() { SetPrinting(true); }
  const std::string& Text() const { return text; }  // all lines

 private:
  std::string text;
  Subscription listening = OnMainThread([this](const Line& line) { text += line.text + '\n'; });
};

// Lists the errors that the main thread writes.
class Errors : public std::vector<std::string> {
 public:
  Errors() = default;
  Errors(const Errors&) = delete;
  Errors& operator=(const Errors&) = delete;

 private:
  Subscription listening = OnMainThread([this](const Line& line) {
    if (line.level >= Level::Error) push_back(line.text);
  });
};

}  // namespace lumora::log
