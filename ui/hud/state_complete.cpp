#include "ui/hud/state_complete.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"

namespace lumora {

void OnStateCompleteBehaviour::Enter(Animator& animator, const StateInfo& state, int layer) {
  OnEnter.Fire(state);
  OnEnterExtended.Fire(animator, state, layer);
}

void OnStateCompleteBehaviour::Exit(Animator& animator, const StateInfo& state, int layer) {
  OnComplete.Fire(state);
  OnCompleteExtended.Fire(animator, state, layer);
}

void OnStateCompleteHandlerComponent::AnimatorStateHandlerConfig::Describe(Fields& fields) {
  fields("StateName", StateName);
  fields("OnStateEntered", OnStateEntered);
  fields("OnStateCompleted", OnStateCompleted);
}

void OnStateCompleteHandlerComponent::AnimatorLayerHandlerConfig::Describe(Fields& fields) {
  fields("LayerName", LayerName);
  fields("ConfigInternals", ConfigInternals);
}

void OnStateCompleteHandlerComponent::Describe(Fields& fields) {
  fields("animator", animator);
  fields("stateNames", stateNames);
  fields("configs", configs);
  fields.Operation("Log", &OnStateCompleteHandlerComponent::Log);
}

void OnStateCompleteHandlerComponent::CheckContent(ContentCheck& check) const {
  for (const auto& config : configs)
    if (std::ranges::count(configs, config.LayerName, &AnimatorLayerHandlerConfig::LayerName) > 1)
      return check.Refuse(*this, "the layer \"" + config.LayerName + "\" has two configs");
}

void OnStateCompleteHandlerComponent::Log(const std::string& value) { ZemblaLogger::LogError(value); }

void OnStateCompleteHandlerComponent::Enabled() {
  for (auto* behaviour : animator->Behaviours<OnStateCompleteBehaviour>()) {
    Keep(behaviour->OnEnterExtended.On([this](Animator&, const StateInfo& state, int layer) {
      if (const auto* config = Find(state, layer)) config->OnStateEntered.Invoke();
    }));
    Keep(behaviour->OnCompleteExtended.On([this](Animator&, const StateInfo& state, int layer) {
      if (const auto* config = Find(state, layer)) config->OnStateCompleted.Invoke();
    }));
  }
}

const OnStateCompleteHandlerComponent::AnimatorStateHandlerConfig* OnStateCompleteHandlerComponent::Find(
    const StateInfo& state, int layer) const {
  for (const auto& config : configs)
    if (animator->LayerName(layer) == AnimatorId(config.LayerName))
      for (const auto& entry : config.ConfigInternals)
        if (state.Is(entry.StateName) && std::ranges::count(stateNames, entry.StateName)) return &entry;
  return nullptr;
}

bool TellsItsEnd(const Animator* animator, AnimatorId name, std::string_view label) {
  if (!animator || !animator->controller) return false;
  for (const auto& layer : animator->controller->layers)
    for (const auto& state : layer.states)
      for (const auto& behaviour : state.behaviours)
        if (state.name == name && behaviour.type->type == typeid(OnStateCompleteBehaviour) &&
            (label.empty() || behaviour.original->label == label))
          return true;
  return false;
}

}  // namespace lumora
