#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/objects/bound_event.h"

namespace lumora {

// Tells code when the state of an animator that it is attached to is entered and left.
class OnStateCompleteBehaviour final : public StateBehaviour {
 public:
  Event<const StateInfo&> OnEnter, OnComplete;
  Event<Animator&, const StateInfo&, int /*layer*/> OnEnterExtended, OnCompleteExtended;

  void Enter(Animator& animator, const StateInfo& state, int layer) override;
  void Exit(Animator& animator, const StateInfo& state, int layer) override;
};

// Tells the same to what a template binds, for the states that stand both in `stateNames` and in their layer's config.
// Unused in this game.
class OnStateCompleteHandlerComponent final : public Component {
 public:
  struct AnimatorStateHandlerConfig {
    std::string StateName;
    BoundCalls OnStateEntered, OnStateCompleted;
    void Describe(Fields& fields);
  };
  struct AnimatorLayerHandlerConfig {
    std::string LayerName;
    std::vector<AnimatorStateHandlerConfig> ConfigInternals;
    void Describe(Fields& fields);
  };
  Ref<Animator> animator;
  std::vector<std::string> stateNames;
  std::vector<AnimatorLayerHandlerConfig> configs;

  void Log(const std::string& value);  // as an error

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Enabled() override;

 private:
  const AnimatorStateHandlerConfig* Find(const StateInfo& state, int layer) const;
};

// For content checks: whether a state of this name tells when it is left, through a behaviour with this label.
bool TellsItsEnd(const Animator* animator, AnimatorId state, std::string_view label = {});

}  // namespace lumora
