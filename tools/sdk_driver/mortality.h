#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/files.h"

namespace lumora {
class IAppStore;
struct Device;
}  // namespace lumora

namespace lumora::driver {

// Watches the points at which the death of the program matters, and can have it killed at one. They come in pairs
// around each write, move and removal of a file and each answer of the store: "before:credentials.qv",
// "after:move-current-flows-7", "after:ProcessPurchase".
class Mortality {
 public:
  // The real things, but watched; for the main thread.
  AroundWrite Writer();
  std::function<bool(const std::filesystem::path&, const std::filesystem::path&)> Mover();
  std::function<bool(const std::filesystem::path&)> Remover();
  std::shared_ptr<IAppStore> MakeStore(const Device& device);

  void DieAt(std::string point, int visit);  // the first visit from now on is 1
  const std::vector<std::string>& Passed() const { return passed; }

 private:
  class Store;
  bool AroundFile(const char* change, const std::filesystem::path& file, const std::function<bool()>& action);
  void Around(const std::string& name, const std::function<void()>& action);
  void Pass(std::string point);

  std::vector<std::string> passed;
  std::string fatalPoint;
  int visitsLeft = 0;
};

}  // namespace lumora::driver
