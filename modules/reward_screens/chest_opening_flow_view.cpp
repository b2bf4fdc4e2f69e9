#include "modules/reward_screens/chest_opening_flow_view.h"

#include <algorithm>

#include "engine/animation/rehearsal.h"
#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/time/tween.h"
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"
#include "modules/reward_screens/opening_chest.h"
#include "modules/reward_screens/reward_content_view.h"
#include "modules/reward_screens/reward_icons_grid.h"

namespace lumora {

void ChestRewardSoundsConfig::ChestRewardSoundKey::Describe(Fields& fields) {
  fields("ItemID", ItemID);
  fields("SoundKey", SoundKey);
}

void ChestRewardSoundsConfig::Describe(Fields& fields) {
  fields("DefaultSoundKey", DefaultSoundKey);
  fields("DialogueAdvanceSoundKey", DialogueAdvanceSoundKey);
  fields("DelayRewardSound", DelayRewardSound);
  fields("RewardSoundKeyList", RewardSoundKeyList);
}

std::string ChestRewardSoundsConfig::KeyOf(const std::string& item) const {
  const auto found = std::ranges::find(RewardSoundKeyList, item, &ChestRewardSoundKey::ItemID);
  return found == RewardSoundKeyList.end() ? DefaultSoundKey : found->SoundKey;
}

// --- how it is made

void ChestOpeningFlowView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("defaultChestTemplate", defaultChestTemplate);
  fields("rewardContentTemplate", rewardContentTemplate);
  fields("chestContainer", chestContainer);
  fields("rewardContentContainer", rewardContentContainer);
  fields("chestName", chestName);
  fields("rewardAmount", rewardAmount);
  fields("rewardAmountRoot", rewardAmountRoot);
  fields("chestOpenFlowAnimator", chestOpenFlowAnimator);
  fields("rewardIconsGrid", rewardIconsGrid);
  fields.Operation("SkipOpeningFlow", &ChestOpeningFlowView::SkipOpeningFlow);
}

void ChestOpeningFlowView::Inject(Injector& needs) {
  needs(container);
  needs(types);
  needs(sounds);
  needs(audio);
  needs(localization);
}

void ChestOpeningFlowView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "SkipOpeningFlow");
  if (!defaultChestTemplate || !defaultChestTemplate->Top().Get<OpeningChest>() || !rewardContentTemplate ||
      !rewardContentTemplate->Top().Get<RewardContentView>())
    check.Refuse(*this,
                 "a defaultChestTemplate with an OpeningChest and a rewardContentTemplate with a "
                 "RewardContentView are needed");
  if (!chestContainer || !rewardContentContainer || !rewardAmountRoot || !chestName || !rewardAmount ||
      !rewardIconsGrid)
    check.Refuse(*this, "a container, a text or the grid is missing");
  Rehearsal flow(chestOpenFlowAnimator);
  if (!flow.Then({"IntroToOpen"}).RestsIn("Chest Open Loop") || !flow.Then({"ChestSpawn"}).RestsIn("Chest Open Loop") ||
      !flow.Then({"NoNewRewards"}).RestsIn("ResultsLoop") || !flow.Then({"TapToContinue"}).RestsIn("ExitPopup"))
    check.Refuse(*this,
                 "its animator must rest in \"Chest Open Loop\" after \"IntroToOpen\" and each \"ChestSpawn\", in "
                 "\"ResultsLoop\" after \"NoNewRewards\", and in \"ExitPopup\" after \"TapToContinue\"");
}

void ChestOpeningFlowView::Open() {
  Popup::Open();
  SpawnChest();
  const ChestTypeDefinition* const type = types->Find(Data().Chest->ChestConfigId());
  const std::string& name = (type ? *type : types->DefaultConfig).Id.Name;
  chestName->text = name.empty() ? "" : localization->GetTranslation(name);
}

void ChestOpeningFlowView::SpawnChest() {
  const std::string& id = Data().Chest->ChestConfigId();
  const ChestTypeDefinition* const type = types->Find(id);
  const auto& own = (type ? *type : types->DefaultConfig).ChestOpeningFlowTemplate;
  chest = Instantiate(*container, own ? *own : *defaultChestTemplate, chestContainer.Get()).Get<OpeningChest>();
  chest->Init(id.empty() ? types->DefaultConfig.Id.Id : id);
}

// --- the way through it

bool ChestOpeningFlowView::HasReached(AnimatorId wanted, double time) const {
  const StateInfo shown = chestOpenFlowAnimator->State();
  return shown.Is(wanted) && shown.time >= time;
}

void ChestOpeningFlowView::PointerDown(const Pointer&) {
  using enum ChestOpenFlowState;
  audio->PlaySound(sounds->DialogueAdvanceSoundKey);
  if (state == Intro) {
    chestOpenFlowAnimator->SetTrigger("IntroToOpen");
    state = IntroToOpen;
  } else if (state == SpawnRewardIntro && !card->SpawnAnimationIsActive()) {
    LeaveCard(rewardIndex + 1);
  } else if (state == Results && HasReached("ResultsLoop", 0.2)) {
    chestOpenFlowAnimator->SetTrigger("TapToContinue");
    state = Outro;
  }
}

void ChestOpeningFlowView::SkipOpeningFlow() {
  using enum ChestOpenFlowState;
  if (state == SpawnRewardOutro) return SetRewardIndex(Rewards().size());
  if (state != SpawnRewardIntro) return;
  card->FinishSpawn();
  LeaveCard(Rewards().size());
}

void ChestOpeningFlowView::Update() {
  using enum ChestOpenFlowState;
  if (state == IntroToOpen && HasReached("Chest Open Loop", 0)) {
    chest->Open();
    SetRewardIndex(0);
    Advance();
  } else if (state == SpawnRewardOutro && !card->OutroAnimationIsActive()) {
    Advance();
  } else if (state == Outro && HasReached("ExitPopup", 1)) {
    state = Hidden;
    Call(Data().Collect);  // before it closes, or a popup that waits would come between
    Close();
  }
}

void ChestOpeningFlowView::Advance() {
  if (rewardIndex < Rewards().size()) {
    state = ChestOpenFlowState::SpawnRewardIntro;
    return ShowCard(Rewards()[rewardIndex]);
  }
  state = ChestOpenFlowState::Results;
  chestOpenFlowAnimator->SetTrigger("NoNewRewards");
  Run([this] { return ShowResults(); });
}

void ChestOpeningFlowView::SetRewardIndex(size_t index) {
  rewardIndex = index;
  const int left = static_cast<int>(Rewards().size()) - static_cast<int>(index) - 1;
  if (left >= 0) rewardAmount->text = std::to_string(left);
  rewardAmountRoot->SetActive(left >= 0);
}

void ChestOpeningFlowView::ShowCard(const ChestRewardEntity& reward) {
  chestOpenFlowAnimator->SetTrigger("ChestSpawn");
  if (!card)
    card = Instantiate(*container, *rewardContentTemplate, rewardContentContainer.Get()).Get<RewardContentView>();
  card->Fill(reward);
  card->Spawn();
  GetWorld()
      .Use<Tweens>()
      .Call(sounds->DelayRewardSound, [this, key = sounds->KeyOf(reward.FullName)] { audio->PlaySound(key); })
      .LivesWith(*this);
}

void ChestOpeningFlowView::LeaveCard(size_t nextIndex) {
  SetRewardIndex(nextIndex);
  card->Leave();
  state = ChestOpenFlowState::SpawnRewardOutro;
}

Routine ChestOpeningFlowView::ShowResults() {
  co_await NextFrame();
  std::vector<InventoryItemWithIconEntity> all;
  for (const ChestRewardEntity& reward : Rewards()) all.push_back({reward.InventoryItemEntity, reward.Sprite});
  rewardIconsGrid->InstantiateItems(all, false);
}

}  // namespace lumora
