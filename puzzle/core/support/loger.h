#pragma once

#include <string_view>

namespace lumora::puzzle {

// Where a core reports what it cannot do. Each core has its own; without one, nothing is written.
class ILoger {
 public:
  virtual ~ILoger() = default;
  virtual void Log(std::string_view text) = 0;
  virtual void LogWarning(std::string_view text) = 0;
  virtual void LogError(std::string_view text) = 0;
};

class EmptyLoger final : public ILoger {
 public:
  void Log(std::string_view) override {}
  void LogWarning(std::string_view) override {}
  void LogError(std::string_view) override {}
};

}  // namespace lumora::puzzle
