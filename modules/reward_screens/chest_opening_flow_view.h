#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/widgets/pointer.h"
#include "framework/contracts/rewards.h"
#include "framework/popups/popup.h"

namespace lumora {

class OpeningChest;
class RewardContentView;
class RewardIconsGrid;
class Text;
struct IAudioManager;
struct ILocalizationManager;

// What is heard when a chest gives something.
struct ChestRewardSoundsConfig {
  struct ChestRewardSoundKey {
    std::string ItemID, SoundKey;  // an item's name in the catalogue
    void Describe(Fields& fields);
  };
  std::string DefaultSoundKey = "Reward_Other", DialogueAdvanceSoundKey = "Dialogue_Advance";
  float DelayRewardSound = 0.2f;  // seconds after its card appears
  std::vector<ChestRewardSoundKey> RewardSoundKeyList;

  void Describe(Fields& fields);
  std::string KeyOf(const std::string& item) const;
};

struct ChestOpeningData {
  std::shared_ptr<ChestOpeningFlowEntity> Chest;
  Callback Collect;  // called once, when the last tap has been made
};

// A chest that the player taps open: its things come out one by one, then all are shown together. Each tap anywhere
// leads on, as soon as what it asked for last has happened.
class ChestOpeningFlowView final : public Popup<"LM_ChestOpeningScreen", ChestOpeningData>, public IPointerDown {
 public:
  void SkipOpeningFlow();  // to the end, while a card shows

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Open() override;
  void PointerDown(const Pointer& pointer) override;
  void Update() override;

 private:
  enum class ChestOpenFlowState { Intro, IntroToOpen, SpawnRewardIntro, SpawnRewardOutro, Results, Outro, Hidden };

  const std::vector<ChestRewardEntity>& Rewards() const { return Data().Chest->Rewards(); }
  void SpawnChest();
  void SetRewardIndex(size_t index);
  void Advance();
  void ShowCard(const ChestRewardEntity& reward);
  void LeaveCard(size_t nextIndex);
  Routine ShowResults();
  bool HasReached(AnimatorId state, double time) const;

  std::shared_ptr<Template> defaultChestTemplate, rewardContentTemplate;
  Ref<Object> chestContainer, rewardContentContainer, rewardAmountRoot;
  Ref<Text> chestName, rewardAmount;
  Ref<Animator> chestOpenFlowAnimator;
  Ref<RewardIconsGrid> rewardIconsGrid;

  std::shared_ptr<Container> container;
  std::shared_ptr<ChestTypesConfig> types;
  std::shared_ptr<ChestRewardSoundsConfig> sounds;
  std::shared_ptr<IAudioManager> audio;
  std::shared_ptr<ILocalizationManager> localization;

  Ref<OpeningChest> chest;
  Ref<RewardContentView> card;
  ChestOpenFlowState state = ChestOpenFlowState::Intro;
  size_t rewardIndex = 0;
};

}  // namespace lumora
