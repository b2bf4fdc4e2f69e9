#pragma once

#include "base/event.h"
#include "puzzle/core/support/loger.h"

namespace lumora::puzzle {

// Errors go to the game's log, everything else nowhere.
class DefaultLoger : public ILoger {
 public:
  void Log(std::string_view) override {}
  void LogWarning(std::string_view) override {}
  void LogError(std::string_view text) override;
};

// Hands every line to whoever listens. Unused in this game.
class DebugLoger : public ILoger {
 public:
  Event<std::string_view> OnLog, OnWarning, OnError;
  void Log(std::string_view text) override { OnLog.Fire(text); }
  void LogWarning(std::string_view text) override { OnWarning.Fire(text); }
  void LogError(std::string_view text) override { OnError.Fire(text); }
};

}  // namespace lumora::puzzle
