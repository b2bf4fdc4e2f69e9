#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/story.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"

// CheckAchievementSignal, which nothing in this game fires, counts up each achievement of its type and shows it.
namespace lumora {

class Slider;
class Text;

struct AchievementConfigEntity : BaseAchievementConfigEntity {
  std::string Type, Message;
  double CountToUnlock = 0;
  void Describe(Fields& fields);
};

struct AchievementPlayerProfileEntity {
  lumora::AchievementConfigEntity AchievementConfigEntity;  // as it was at the first progress
  double CurrentCount = 0;
  bool IsCollected = false;
  void Describe(Fields& fields);
};
struct AchievementPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<AchievementPlayerProfile> FullName =
      "Zembla.Modules.Achievements.Entities.AchievementPlayerProfile";

  std::vector<AchievementPlayerProfileEntity> AchievementPlayerProfileEntities;
  void Describe(Fields& fields) override {
    fields("AchievementPlayerProfileEntities", AchievementPlayerProfileEntities);
  }
  bool Merge(const BasePlayerProfile& other) override;  // the higher count of each
};

class AchievementsManager {
 public:
  void Inject(Injector& needs);
  // Answers those that have counted it: all of the type that were not collected before.
  std::vector<AchievementPlayerProfileEntity> TryToUpdateAchievements(const std::string& type, double amount);

 private:
  std::shared_ptr<IRepository<AchievementConfigEntity>> achievementsRepository;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
};

class AchievementPopup final : public Popup<"AchievementPopup", AchievementPlayerProfileEntity> {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  void Initialized() override;

  Ref<Text> message, count;
  Ref<Slider> progress;
  std::shared_ptr<ILocalizationManager> localization;
};

}  // namespace lumora
