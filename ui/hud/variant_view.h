#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ui/hud/trophies.h"

namespace lumora {

class Image;
class Sprite;
class Text;

enum class HudVariantType { Submission, Upgrade };  // an answer to a story choice, or a look of a map object
enum class HudVariantState { Default, Select, Fade, ForceFade };
template <>
inline constexpr std::string_view EnumNames<HudVariantState>[] = {"Default", "Select", "Fade", "ForceFade"};

struct HudVariantViewEntity {
  std::string MissionId;  // of a look: its index
  bool WasCompleted = false;
  std::shared_ptr<lumora::Sprite> Sprite;
  bool IsWin = false;
  std::string Description = {};
  HudVariantType VariantType = HudVariantType::Upgrade;
  bool IsWorn = false;  // the map object has this look already
};
using HudVariants = std::vector<std::shared_ptr<HudVariantViewEntity>>;

// One option of a choice. Its animations follow OnStateChanged; "Fade" has to lead through a state "callout" with an
// OnStateCompleteBehaviour.
class HudVariantView final : public Component {
 public:
  std::shared_ptr<HudVariantViewEntity> CachedEntity;
  std::function<void(HudVariantView&)> OnSelected;
  BoundEvent<> OnFadeComplete;

  void Set(std::shared_ptr<HudVariantViewEntity> entity);
  void SetTrophy(TrophyStatus status);  // shows the one that was lost
  void SetState(HudVariantState state);
  HudVariantState GetCurrentState() const { return state; }  // unused in this game
  bool IsFaded() const { return state == HudVariantState::Fade || state == HudVariantState::ForceFade; }
  void OnSelectedHandler();
  void Rebind() { animator->Rebind(); }

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;

 private:
  struct StateSerialized {
    Ref<Image> MainImage;
    void Describe(Fields& fields);
  };
  Ref<Animator> animator;
  BoundEvent<const std::string&> OnStateChanged;
  Ref<Object> selectedArrow, trophyIconGold, trophyIconSilver;
  std::vector<StateSerialized> statesConfig;
  HudVariantState state = HudVariantState::Default;
};

// The bubble that tells what the selected answer is, and points at it.
class HudVariantDescription final : public Component {
 public:
  void Set(const HudVariantViewEntity& entity, size_t index);
  void Describe(Fields& fields) override;

 private:
  Ref<Text> descriptionText;
  Ref<Object> tailLeft, tailCenter, tailRight;
};

}  // namespace lumora
