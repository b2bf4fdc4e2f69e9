#pragma once
#include <memory>

#include "engine/services/container.h"
#include "framework/contracts/services.h"
#include "framework/profile/player_profile_entities_container.h"

namespace lumora {

class PlayerProfileManager : public IPlayerProfileManager {
 public:
  void Inject(Injector& needs);
  std::shared_ptr<IPlayerProfile> GetInstance() override { return playerProfile; }
  void Save() override { QVApi::SaveData(); }

 protected:
  std::shared_ptr<BasePlayerProfile> GetPart(const ClassInfo& part) override;
  void SetPart(const ClassInfo& info, std::shared_ptr<BasePlayerProfile> part) override {
    playerProfile->Set(info, std::move(part));
  }

 private:
  const std::shared_ptr<PlayerProfileEntitiesContainer> playerProfile =
      std::make_shared<PlayerProfileEntitiesContainer>();
  std::shared_ptr<ClassTable> classes;
};

}  // namespace lumora
