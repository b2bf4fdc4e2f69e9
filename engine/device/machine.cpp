/*
 * Fills in a Device's facts about a Linux machine from system files and system calls. A fact that
 * cannot be read does no harm to the others: the model and the system's name keep what they had,
 * and the clock speed becomes 0.
 */
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <thread>

#include "base/text.h"
#include "engine/device/device.h"

namespace lumora {
namespace {

// What follows the name and the separator, in the first line of a system file that begins with that name.
std::string SystemFact(const char* file, std::string_view name = "", char separator = 0) {
  std::ifstream lines(file);
  for (std::string line; std::getline(lines, line);)
    if (line.starts_with(name)) return std::string(Trim(line.substr(separator ? line.find(separator) + 1 : 0)));
  // A file that cannot be opened ends up here as well, since it yields no lines.
  return "";
}

int ProcessorMegahertz() {
  // The kernel gives this in kilohertz: 3600000 becomes 3600. Where the file is missing, atoi
  // makes 0 of the empty text, and the processor's current speed serves instead.
  const int highest = std::atoi(SystemFact("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq").c_str()) / 1000;
  return highest ? highest : std::atoi(SystemFact("/proc/cpuinfo", "cpu MHz", ':').c_str());
}

}  // namespace

void Device::ReadMachine() {
  if (std::string name = SystemFact("/sys/devices/virtual/dmi/id/product_name"); !name.empty()) model = name;
  if (utsname system{}; uname(&system) == 0) {
    operatingSystem = std::string(system.sysname) + ' ' + system.release;
    const std::string distribution = Replace(SystemFact("/etc/os-release", "PRETTY_NAME", '='), "\"", "");
    if (!distribution.empty()) operatingSystem += ' ' + distribution;
  }
  // The shift comes after the product and turns bytes into megabytes. An unknown page count is -1
  // and is taken as 0.
  memoryMegabytes = static_cast<int>(std::max(0L, sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE) >> 20);
  // The library may answer 0 when it cannot tell.
  processorCount = std::max(1, static_cast<int>(std::thread::hardware_concurrency()));
  processorMegahertz = ProcessorMegahertz();
}

}  // namespace lumora
