#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/obstacles/mobile_blocker.h"
#include "puzzle/view/board/chip_views.h"

// Tickets, which fall like pieces and go when something bursts beside them.
namespace lumora {

class PathMovementView;

class TicketBlockerChipView final : public BaseChipView, public IFallible, public IPressable {
 public:
  static constexpr const char* POOL_KEY = "TicketBlockerPoolKey";

  void Spawn(Vec3 startPosition, Vec3 targetPosition);
  void Hide() { Owner().SetActive(false); }
  void Show() { Owner().SetActive(true); }
  void PlayDestroy();  // where it was flying to
  void PlayPressTicket();
  void PlayPress() override { PlayPressTicket(); }
  void StartFalling() override;
  void StopFalling() override;

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return POOL_KEY; }
  void Created() override;
  void OnAddToPool(Object& poolRoot) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::string pressTicket = "NonTap";
  Ref<Animator> animator;
  Ref<PathMovementView> movementHelper;
};

// A ticket that nobody collects falls to pieces.
class PlayDestroyMobileBlocker final : public Animation<puzzle::MobileBlockerDestroyedViewResult> {
  void Play(const puzzle::MobileBlockerDestroyedViewResult& ticket, const Cue& cue) override;
};

}  // namespace lumora
