#pragma once
#include <atomic>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>

namespace lumora {

// Times named operations within each other, on each thread apart. While it is off, that costs the reading of a flag.
class MeasureController {
 public:
  struct MeasurementData {
    std::string Id, Path;  // the path: all ids that were open, as in "InternalInit() / TraitsController()"
    int StackLength = 0;
    uint64_t Counter = 0, Min = 0, Max = 0, Avg = 0, Budget = 0;  // milliseconds, but for the counter
  };

  static inline std::atomic<bool> IsMeasureEnabled = false;

  static void MeasureStart(std::string_view id, uint64_t budget = 0);
  static void MeasureEnd(std::string_view id);                   // ends the innermost one
  static std::map<std::string, MeasurementData> Measurements();  // by path
};

// Measures its own lifetime.
class Measured {
 public:
  explicit Measured(std::string_view name, std::string_view ending = "");
  ~Measured();
  Measured(const Measured&) = delete;

 private:
  std::string id;  // empty while measuring is off
};

}  // namespace lumora
