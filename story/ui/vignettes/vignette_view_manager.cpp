/*
 * Shows and hides vignettes as copies under one canvas, found again by the name of their template.
 * A callback goes to the animator state that ends the animation if the copy has one, and otherwise
 * to the copy's showable or hideable. The exit state's callback is what removes the copy.
 */
#include "story/ui/vignettes/vignette_view_manager.h"

#include "base/zembla_logger.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "story/ui/views/view_parts.h"
#include "story/ui/vignettes/vignette_views.h"

namespace lumora {
namespace {

std::string InstanceName(const Template& vignette) { return vignette.Top().name + "_instantiated"; }

template <class State>
State* VignetteState(const Object& instance) {
  Animator* const animator = instance.InChildren<Animator>(Include::Inactive);
  return animator ? animator->Behaviour<State>() : nullptr;
}

}  // namespace

void VignetteViewManager::Inject(Injector& needs) {
  needs(container);
  canvas = InstantiateCached(*container, CanvasId);
}

// An exit state is not asked for, because Hide falls back on the hideable, which is needed anyway
// to start the animation.
bool VignetteViewManager::CallsBack(const Template& vignette) {
  const Object& top = vignette.Top();
  const Animator* const animator = top.InChildren<Animator>(Include::Inactive);
  const auto has = [&](const ClassInfo& state) { return animator && HasStateBehaviour(*animator, state); };
  return (has(ClassInfo::Of<VignetteEntryStateComplete>()) || top.Get<IShowable<Callback>>()) &&
         top.Get<IHideable<Callback>>();
}

// Asking adds an empty entry for an unknown name, so an entry alone does not mean that a copy
// exists.
bool VignetteViewManager::IsOpened(const Template& vignette) { return bool(vignettes[InstanceName(vignette)]); }

void VignetteViewManager::Show(const Template& vignette, Callback onShown, std::shared_ptr<VignetteViewData> data) {
  Ref<Object>& instance = vignettes[InstanceName(vignette)];
  if (!instance) {
    instance = Instantiate(*container, vignette, canvas.Get());
    instance->name = InstanceName(vignette);
  }
  auto* const entry = VignetteState<VignetteEntryStateComplete>(*instance);
  if (entry) {
    // Calls the callback still waiting from an earlier Show before Init replaces it.
    entry->ForceComplete();
    // Leaves onShown empty, so the showable below starts the animation without calling back a
    // second time.
    entry->Init(std::exchange(onShown, {}));
  }
  if (auto* view = instance->InChildren<IVignetteViewWithData>(); view && data) view->Init(*data, entry);
  if (auto* showable = instance->Get<IShowable<Callback>>()) showable->Show(std::move(onShown));
}

void VignetteViewManager::Hide(const Template& vignette, Callback onHidden) {
  const std::string name = InstanceName(vignette);
  const Ref<Object> instance = vignettes[name];
  if (!instance) {
    ZemblaLogger::LogError("VignetteViewManager:: Can't hide vignette " + name +
                           " - vignette was not created by Vignette Manager");
    // The caller still hears back, so a story that waits for the end goes on.
    return Call(onHidden);
  }
  if (auto* entry = VignetteState<VignetteEntryStateComplete>(*instance)) entry->ForceComplete();
  if (auto* exit = VignetteState<VignetteExitStateComplete>(*instance))
    exit->Init([this, name, instance, onGone = std::exchange(onHidden, {})] {
      vignettes.erase(name);
      instance->GetWorld().Destroy(*instance);
      Call(onGone);
    });
  if (auto* hideable = instance->Get<IHideable<Callback>>()) hideable->Hide(std::move(onHidden));
}

}  // namespace lumora
