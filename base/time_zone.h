#pragma once
#include <cstdlib>
#include <string>

namespace lumora {

// For tests: the player lives there as long as this does, and then where the test has begun (cmake/test_place.cpp).
class TimeZone {
 public:
  explicit TimeZone(const std::string& name) : before(std::getenv("TZ")) { MoveTo(name); }
  ~TimeZone() { MoveTo(before); }
  TimeZone(const TimeZone&) = delete;

 private:
  static void MoveTo(const std::string& name) { setenv("TZ", name.c_str(), 1); }

  const std::string before;
};

}  // namespace lumora
