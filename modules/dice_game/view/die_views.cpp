/*
 * Shows dice from their holders and lets them tumble. The manager makes one view per holder on the
 * first UpdateView and passes presses on with the die's index; RollNewIcons needs those views, so
 * it must come after. Within a die the new face is set at once, while a tumble hides it behind the
 * blur until Land.
 */
#include "modules/dice_game/view/die_views.h"

#include <random>

#include "engine/animation/animator.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/controls.h"

namespace lumora::yatzy {

void DieHolderView::Describe(Fields& fields) {
  fields("icon", icon);
  fields("blurredDie", blurredDie);
  fields("overlayImage", overlayImage);
  fields("scoreSprites", scoreSprites);
}

void DieHolderView::UpdateInitLockView(const DieHolder& holder) {
  // Score 1 takes sprite 0, score 6 sprite 5. Even a die not yet Inited needs a score of at least
  // 1, since 0 would wrap round to a huge index and at() would throw.
  icon->sprite = scoreSprites.at(static_cast<size_t>(holder.Die.Score - 1));
  icon->Owner().SetActive(holder.Inited);
  overlayImage->SetActive(holder.IsLocked);
}

// Each in its own way, and a little shorter or longer than the others.
void DieHolderView::Tumble() {
  static std::minstd_rand random(std::random_device{}());
  const double seconds = std::uniform_real_distribution(0.35, 0.65)(random);
  blurredDie->SetLocalEuler({0, 0, std::uniform_real_distribution(0.f, 360.f)(random)});
  // Else the Land of an earlier tumble would cut this one short.
  tumbling.Stop();
  tumbling = Run([=, this]() -> Routine {
    // The image is disabled, not its object, which UpdateInitLockView switches by Inited.
    icon->SetEnabled(false);
    blurredDie->SetActive(true);
    co_await Seconds(seconds);
    Land();
    if (auto* const player = Owner().Get<ClipPlayer>()) player->Play();
  });
}

// Disabled calls this too, so a die switched off in mid-tumble does not come back blurred.
void DieHolderView::Land() {
  icon->SetEnabled(true);
  blurredDie->SetActive(false);
}

// --- five of them

void DiceHolderViewManager::Describe(Fields& fields) { fields("die", die); }

void DiceHolderViewManager::Inject(Injector& needs) { needs(container); }

void DiceHolderViewManager::UpdateView(const Holders& holders) {
  if (dieHolderViews.empty())
    for (int index = 0; index < static_cast<int>(holders.size()); ++index) {
      Object& view = Instantiate(*container, *die, &Owner());
      view.name = "Die" + std::to_string(index + 1);
      // The index is copied, so each button keeps its own; without a Button the die is only shown.
      if (auto* const button = view.Get<Button>())
        Keep(button->onClick.On([=, this] { OnDieHolderClick.Fire(index); }));
      dieHolderViews.emplace_back(view.Get<DieHolderView>());
    }
  for (size_t i = 0; i < holders.size(); ++i) dieHolderViews[i]->UpdateInitLockView(holders[i]);
}

void DiceHolderViewManager::RollNewIcons(const Holders& holders) {
  for (size_t i = 0; i < holders.size(); ++i)
    if (!holders[i].IsLocked) dieHolderViews[i]->Tumble();
}

}  // namespace lumora::yatzy
