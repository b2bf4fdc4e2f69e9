#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/ordered_map.h"
#include "sdk/core/qv_api.h"
#include "sdk/flows/qv_flows.h"

namespace lumora {

class IQVBinaries;

// What the SDK keeps while the game runs. The program makes one, and the static facades answer through it.
class ApiController {
 public:
  // `folder` holds the saved profile; without one, nothing is saved. `config` is the configuration that the game brings
  // along.
  explicit ApiController(std::filesystem::path folder, Json config = Json::Object());
  ~ApiController();
  ApiController(const ApiController&) = delete;
  ApiController& operator=(const ApiController&) = delete;

  static ApiController* Current();
  // The same, but null and a line in the log as long as the SDK is not initialised.
  static ApiController* Ready(std::string_view action);

  void Init(std::shared_ptr<IPlayerProfile> profile);
  bool SaveProfile();  // false, and a line in the log, when it cannot be written
  bool IsInit() const { return profile != nullptr; }

  const std::shared_ptr<const Json> config;
  std::shared_ptr<IQVBinaries> binaries;  // of the configuration; may be missing
  OrderedMap<std::string, Json> traits;
  std::vector<std::shared_ptr<QVFlow>> flows;

 private:
  void LoadProfile();
  std::filesystem::path ProfileFile() const { return folder / "player_profile.json"; }

  const std::filesystem::path folder;
  std::shared_ptr<IPlayerProfile> profile;
};

}  // namespace lumora
