#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/random.h"
#include "engine/services/container.h"
#include "framework/contracts/services.h"

namespace lumora {

// Continues a sequence of its own; a call with a seed always gives the same answer.
class CustomRandomManager : public IRandomManager {
 public:
  CustomRandomManager();
  double Next(double from, double to, std::optional<int> seed = {}) override;
  int NextInt(int min, int max, std::optional<int> seed = {}) override;

 private:
  SeededRandom random;
};

// Seeds that are the same for the same player on every device and at every launch.
class UserRewardSeedManager : public ISeedManager {
 public:
  void Inject(Injector& needs);
  int Generate(const std::string& base) override;
  int GenerateRandom() override;

 private:
  std::shared_ptr<IUserInfoManager> userInfoManager;
  std::shared_ptr<IRandomManager> randomManager;
};

}  // namespace lumora
