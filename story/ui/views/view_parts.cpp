/*
 * Holds small parts that views are built from: a spawner that reuses its items, a bridge from
 * animator states to events, callbacks that come after a delay, and an overlay that closes its
 * dialog on a click. They are set up through described fields and find their partners when enabled
 * or injected.
 */
#include "story/ui/views/view_parts.h"

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/controls.h"
#include "framework/routines/async_processor.h"

namespace lumora {

void ViewSpawner::Describe(Fields& fields) {
  fields("template", itemTemplate);
  fields("targetTransform", targetTransform);
}

Object& ViewSpawner::Item(size_t index) {
  // The index may be at most the number of items so far. With two items, 0 and 1 reuse them and 2
  // clones a third.
  if (index == cache.size()) {
    Object& item = GetWorld().Clone(*itemTemplate, targetTransform ? targetTransform.Get() : &Owner());
    // The clone's own scale and position are replaced, so each new item starts at the origin of
    // its parent.
    item.SetLocalScale({1, 1, 1});
    item.SetLocalPosition({});
    cache.push_back(item);
  }
  // A reused item may have been switched off by its user in the meantime.
  cache[index]->SetActive(true);
  return *cache[index];
}

void ViewSpawner::DestroyItem(Object& item) {
  // Later items move down by one: after the first of three is destroyed, Item(0) is the former
  // second.
  std::erase(cache, &item);
  GetWorld().Destroy(item);
}

bool HasStateBehaviour(const Animator& animator, const ClassInfo& behaviour) {
  // Reads the states of the controller, in each layer, and so does not depend on which state is
  // playing. Only the exact class counts, not one derived from it.
  if (!animator.controller) return false;
  for (const auto& layer : animator.controller->layers)
    for (const auto& state : layer.states)
      for (const auto& attached : state.behaviours)
        if (attached.type->type == behaviour.type) return true;
  return false;
}

void ChangeViewAnimationController::Describe(Fields& fields) { fields("animationDriver", animationDriver); }

void ChangeViewAnimationController::CheckContent(ContentCheck& check) const {
  // Both ends are needed, as each fires its own event. Without an animationDriver there are two
  // refusals, one for each.
  for (const ClassInfo* end : {&ClassInfo::Of<OnShowCompleteState>(), &ClassInfo::Of<OnHideCompleteState>()})
    if (!animationDriver || !HasStateBehaviour(*animationDriver, *end))
      check.Refuse(*this, "needs an animationDriver with an " + std::string(end->shortName));
}

void ChangeViewAnimationController::Need(ContentCheck& check, std::string_view parameter) const {
  if (!animationDriver || !animationDriver->HasParameter(parameter))
    check.Refuse(*this, "needs the parameter \"" + std::string(parameter) + '"');
}

void ChangeViewAnimationController::Enabled() {
  for (ViewCompleteState* state : animationDriver->Behaviours<ViewCompleteState>())
    state->OnComplete = [self = Ref(this), isShown = dynamic_cast<OnShowCompleteState*>(state) != nullptr] {
      // The state keeps this function, so it has to check that the controller still exists.
      if (self) (isShown ? self->OnShowComplete : self->OnHideComplete).Fire();
    };
}

void DelayedCallback::Inject(Injector& needs) { needs(asyncProcessor); }
void DelayedCallback::Describe(Fields& fields) { fields("timeToFireCallback", timeToFireCallback); }

void DelayedCallback::Fire(Callback callback) const {
  // Fires at once, even when there is no callback to schedule.
  before.Fire();
  if (callback) asyncProcessor->ScheduleSeconds(timeToFireCallback, std::move(callback));
}

void ShowableComponent::Describe(Fields& fields) {
  DelayedCallback::Describe(fields);
  // Both components fill the same inherited event, each under a field name of its own.
  fields("beforeShow", before);
}

void HideableComponent::Describe(Fields& fields) {
  DelayedCallback::Describe(fields);
  fields("beforeHide", before);
}

void DialogOverlay::Describe(Fields& fields) { fields("autoClose", autoClose); }

void DialogOverlay::Enabled() {
  Button* const button = Owner().Get<Button>();
  IDialog* const dialog = Owner().InParents<IDialog>();
  // Without a button on this object or a dialog above it, the overlay does nothing. The
  // subscription is kept in click, so enabling again replaces the old one.
  if (autoClose && button && dialog) click = button->onClick.On([dialog] { dialog->Close(); });
}

}  // namespace lumora
