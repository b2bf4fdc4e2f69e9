#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/objects/bound_event.h"
#include "framework/contracts/popups.h"
#include "story/ui/views/base_view.h"

// Small components that views are made of.
namespace lumora {

struct IAsyncProcessor;

// Shows one view for each element of a list. It keeps them for the next list, and switches off those left over.
class ViewSpawner final : public Component {
 public:
  template <class V, class T>
  std::vector<Ref<V>> Spawn(const std::vector<T>& list, const ViewServices& services) {
    std::vector<Ref<V>> views;
    for (const T& element : list) {
      const Ref<V> view = Item(views.size()).template Get<V>();
      view->InjectServices(services);
      view->Show();
      view->Initialize(element);
      views.push_back(view);
    }
    for (size_t i = list.size(); i < cache.size(); ++i) cache[i]->SetActive(false);
    return views;
  }
  void DestroyItem(Object& item);

  void Describe(Fields& fields) override;
  void Created() override { itemTemplate->SetActive(false); }

 private:
  Object& Item(size_t index);  // active

  Ref<Object> itemTemplate, targetTransform;  // without a target: its own object
  std::vector<Ref<Object>> cache;
};

// Of the states in which a view has come, and in which it has gone: they tell when they are entered.
struct ViewCompleteState : StateBehaviour {
  Callback OnComplete;
  void Enter(Animator&, const StateInfo&, int) override { Call(Callback(OnComplete)); }
};
struct OnShowCompleteState final : ViewCompleteState {};
struct OnHideCompleteState final : ViewCompleteState {};

// Tells when an animator has shown or hidden its view. The build refuses one that lacks either state.
class ChangeViewAnimationController final : public Component {
 public:
  static constexpr std::string_view ANIMATION_PARAM_CHANGE_VIEW = "ChangeView";

  void ChangeView() { animationDriver->SetTrigger(ANIMATION_PARAM_CHANGE_VIEW); }
  Event<> OnShowComplete, OnHideComplete;

  // For CheckContent of a view that counts on this parameter.
  void Need(ContentCheck& check, std::string_view parameter = ANIMATION_PARAM_CHANGE_VIEW) const;

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Enabled() override;

 private:
  Ref<Animator> animationDriver;
};

// Runs what the template binds, and calls back "timeToFireCallback" seconds later.
class DelayedCallback : public Component {
 public:
  void Inject(Injector& needs) override;
  void Describe(Fields& fields) override;

 protected:
  void Fire(Callback callback) const;
  BoundEvent<> before;

 private:
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
  float timeToFireCallback = 0;
};
struct ShowableComponent final : DelayedCallback, IShowable<Callback> {
  void Show(Callback callback) override { Fire(std::move(callback)); }
  void Describe(Fields& fields) override;
};
struct HideableComponent final : DelayedCallback, IHideable<Callback> {
  void Hide(Callback callback) override { Fire(std::move(callback)); }
  void Describe(Fields& fields) override;
};

// With a Button on its object: a tap closes the dialog that it lies in. Unused in this game.
class DialogOverlay final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override { click.End(); }

 private:
  bool autoClose = true;
  Subscription click;
};

// Whether a state of the animator has a behaviour that fits.
bool HasStateBehaviour(const Animator& animator, const ClassInfo& behaviour);

}  // namespace lumora
