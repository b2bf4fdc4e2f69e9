#pragma once
#include <memory>
#include <string>

namespace lumora {

class LocalBackend;

// The server that the option --backend asks for. Unless it names another or none, the local backend runs for as long as
// this lasts, with its data beside the device's files: it survives when those are cleared.
class ChosenBackend {
 public:
  explicit ChosenBackend(const std::string& option);
  ~ChosenBackend();

  const std::string& Address() const { return address; }  // empty for none
  LocalBackend* Local() const { return local.get(); }

 private:
  std::unique_ptr<LocalBackend> local;
  std::string address;
};

}  // namespace lumora
