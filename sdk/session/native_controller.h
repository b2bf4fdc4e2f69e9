#pragma once
#include <memory>

namespace lumora {

struct Device;

// Three facts that each system tells in its own way. Nothing here fails.
class IPlatform {
 public:
  virtual ~IPlatform() = default;
  virtual float GetDPI() const = 0;
  virtual int GetProcessorFrequency() const = 0;  // MHz
  virtual float GetAvailableSpace() const = 0;    // MiB; the largest float when no limit is known
};

struct NativeController {
  static std::unique_ptr<IPlatform> Platform(const Device& device);  // which must outlive it
};

}  // namespace lumora
