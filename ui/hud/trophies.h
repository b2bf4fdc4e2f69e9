#pragma once
#include <functional>
#include <memory>
#include <string>

#include "base/ordered_map.h"
#include "engine/animation/animator.h"
#include "engine/objects/bound_event.h"
#include "framework/contracts/services.h"

// A story choice is a small quiz. It begins with a golden trophy; each wrong try costs a grade, and each restore gives
// one back.
namespace lumora {

class Button;
class Injector;

enum class TrophyStatus { Bronze, Silver, Golden };
template <>
inline constexpr std::string_view EnumNames<TrophyStatus>[] = {"Bronze", "Silver", "Golden"};
TrophyStatus Raised(TrophyStatus status, int grades);  // or lowered; within the grades that there are

struct TrophiesPlayerProfileEntity {
  OrderedMap<std::string, int> Trophies;  // how many were won, by the names of the grades
  int RestoredAmount = 0;                 // bought and not used
  void Describe(Fields& fields);
};
struct TrophiesPlayerProfile : ProfilePartOf<ProfileLine::Story> {
  static constexpr NameOf<TrophiesPlayerProfile> FullName = "Modules.HudModule.Entities.TrophiesPlayerProfile";

  TrophiesPlayerProfileEntity Trophies;
  void Describe(Fields& fields) override { fields("Trophies", Trophies); }
};

class TrophiesManager {
 public:
  void Inject(Injector& needs);

  int GetAvailableRestoreAmount() const { return Saved().RestoredAmount; }
  int BuyRestoreItems(int amount);  // for nothing; answers how many there are now
  void ConsumeBoughtRestore(int amountToUse) { BuyRestoreItems(-amountToUse); }

  int GetTrophiesCount(TrophyStatus status) const;
  void AddTrophy(TrophyStatus status);  // goes to the disk with the next save

 private:
  TrophiesPlayerProfileEntity& Saved() const;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
};

// The trophy that is at stake. Its template makes triggers of the commands: "Show_Silver" shows that one, and
// "Animate_Silver" breaks the better one and has to tell its end through an OnStateCompleteBehaviour.
class TrophiesContainerView final : public Component {
 public:
  TrophyStatus CurrentStatus = TrophyStatus::Bronze;
  BoundEvent<> OnAnimationComplete;
  std::function<void(int amount)> OnRestoreClick;

  void Set(TrophyStatus status) { CurrentStatus = status; }  // shows nothing yet
  void JustShow();
  void AnimateBreak();
  void Rebind() { trophiesAnimator->Rebind(); }
  void BindAnimationBehaviour();  // once more at each call

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;
  void Enabled() override { BindAnimationBehaviour(); }

 private:
  void Command(const std::string& verb, int grade);

  BoundEvent<const std::string&> onTrophiesSet;
  Ref<Button> RestoreButton;
  Ref<Animator> trophiesAnimator;
};

}  // namespace lumora
