#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/core/matching/matching_group.h"

namespace lumora {

// The pieces of a tapped group gather where a bonus piece forms.
class PlayDestroyGroupAnimation final : public Animation<puzzle::DestroyGroupViewResult> {
  void Play(const puzzle::DestroyGroupViewResult& group, const Cue& cue) override;
};

// A piece tells which bonus a tap on its group would leave.
class PlayGroupUpdatedAnimation final : public Animation<puzzle::GroupUpdatedViewResult> {
  void Play(const puzzle::GroupUpdatedViewResult& group, const Cue& cue) override;
};

}  // namespace lumora
