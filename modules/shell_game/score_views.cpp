/*
 * Shows found rewards and misses as rows of marks, and flies a copy of a found reward to its mark.
 * A group clones its items when the game is initialized and refills them whenever its count
 * changes. Misses follow the game's lives at once, but check marks have a count of their own,
 * which a flight raises at its end, so they lag behind the game. A restart zeroes that count and
 * drops the flights.
 */
#include "modules/shell_game/score_views.h"

#include "base/log.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/widgets/layout.h"

namespace lumora::shell_game {

// --- marks

void ToggleableItem::SetFilled(bool filled) {
  isFilled = filled;
  fill->SetActive(filled);
}

void ToggleableItem::CheckContent(ContentCheck& check) const {
  if (!fill) check.Refuse(*this, "a fill is needed");
}

void ToggleableGroup::Inject(Injector& needs) {
  needs(game);
  needs(settings);
}

void ToggleableGroup::Created() {
  Keep(game->Initialized.On([this] { Initialize(); }));
  Keep(ItemsCountChanged().On([this] { ShowCount(); }));
}

void ToggleableGroup::Initialize() {
  // A later initialization keeps the items that are there.
  if (!items.empty()) return;
  const auto pattern = ItemTemplate();
  for (int i = 0; i < ItemsMaxCount(); ++i)
    items.emplace_back(*GetWorld().Clone(pattern->Top(), &Owner()).Get<ToggleableItem>());
  const float room = Owner().GetRect().width, needed = PreferredWidth(Owner());
  if (needed > room && room > 0) Owner().SetLocalScale({room / needed, room / needed, 1});  // there may be any number
  ShowCount();
}

void ToggleableGroup::ShowCount() {
  for (size_t i = 0; i < items.size(); ++i) items[i]->SetFilled(static_cast<int>(i) < ItemsCount());
}

void CheckMarkGroup::Created() {
  ToggleableGroup::Created();
  Keep(game->Restarted.On([this] { SetItemsCount(0); }));
}

void CheckMarkGroup::SetItemsCount(int count) {
  itemsCount = count;
  changed.Fire();
}

// --- flights

void RewardFlyAnimation::Inject(Injector& needs) {
  needs(game);
  needs(settings);
}

void RewardFlyAnimation::Created() {
  Keep(game->ChestClickedAnimationFinished.On([this](IChest& chest) {
    if (chest.HasReward()) Run([this, model = Ref(*chest.RewardObject())] { return Fly(model); });
  }));
  Keep(game->Restarted.On([this] { DropAll(); }));
}

void RewardFlyAnimation::DropAll() {
  // Stopped first, or a routine could go on to move a copy that is destroyed.
  StopRoutines();
  // A copy may be gone yet still listed, in the frame between Destroy and erase in Fly.
  for (const auto& reward : std::exchange(flying, {}))
    if (reward) GetWorld().Destroy(*reward);
}

Routine RewardFlyAnimation::Fly(Ref<Object> model) {
  auto& marks = *Owner().Get<CheckMarkGroup>();
  // With one mark filled and one copy in flight this is 2, the index of the third mark.
  const size_t next = static_cast<size_t>(marks.ItemsCount()) + flying.size();  // others may be on their way
  if (next >= marks.Items().size()) {
    log::Error("trying to apply fly reward animation, but there is no unchecked checkboxes");
    co_return;
  }
  const Vec3 start = model->Position(), target = marks.Items()[next]->Owner().Position();
  const Ref<Object> reward = GetWorld().Clone(*model);
  reward->SetRotation(model->Rotation());
  reward->SetLocalScale(model->WorldScale());
  reward->SetPosition(start);
  flying.push_back(reward);
  model->SetActive(false);

  const auto along = [](const Curve& curve, float share) { return curve.keys.empty() ? share : curve.At(share); };
  const double begin = GetWorld().clock.now;
  for (;;) {
    const double elapsed = GetWorld().clock.now - begin;
    if (elapsed > settings->FlyDuration) break;
    // The break above keeps it at 1 or less. After 0.25 seconds of 0.5 it is 0.5, and an axis
    // without keys is halfway.
    const auto share = static_cast<float>(elapsed / settings->FlyDuration);
    const Vec3 way = target - start;
    reward->SetPosition(start + Vec3(way.x * along(settings->MovementX, share),
                                     way.y * along(settings->MovementY, share),
                                     way.z * along(settings->MovementZ, share)));
    co_await NextFrame();
  }
  GetWorld().Destroy(*reward);
  co_await NextFrame();
  // No wait lies between this and the new count, so no other flight can be given the same mark.
  std::erase(flying, reward);
  marks.SetItemsCount(marks.ItemsCount() + 1);
}

}  // namespace lumora::shell_game
