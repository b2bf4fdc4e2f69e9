/*
 * Runs the life of a view. When created it collects the nearest views below it, and from then on
 * services, showing and hiding pass down through that list. Auto listeners are kept as functions:
 * showing runs them and stores the subscriptions, hiding drops these. isSubscribed tells a real
 * change from a repeated call.
 */
#include "story/ui/views/base_view.h"

#include "engine/objects/world.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/input_field.h"
#include "story/ui/views/ui_manager.h"

namespace lumora {
namespace {

template <class... Args>
void ListenIfSet(std::vector<Subscription>& into, Event<Args...>& event, const std::function<void(Args...)>& handler) {
  // Without a handler nothing is subscribed, since calling an empty std::function would throw.
  if (handler) into.push_back(event.On(handler));
}

}  // namespace

AutoListener ButtonAutoListener(Button& button, Callback handler) {
  // The Ref is tested at each showing, so a button that has been destroyed by then is skipped.
  return [button = Ref(button), handler] {
    std::vector<Subscription> made;
    if (button) ListenIfSet(made, button->onClick, handler);
    return made;
  };
}

AutoListener ToggleAutoListener(Toggle& toggle, OnSuccess<bool> handler) {
  return [toggle = Ref(toggle), handler] {
    std::vector<Subscription> made;
    if (toggle) ListenIfSet(made, toggle->onChanged, handler);
    return made;
  };
}

AutoListener InputFieldAutoListener(InputField& field, OnSuccess<std::string> onValueChanged,
                                    OnSuccess<std::string> onEndEdit) {
  return [field = Ref(field), onValueChanged, onEndEdit] {
    std::vector<Subscription> made;
    if (!field) return made;
    ListenIfSet(made, field->onChanged, onValueChanged);
    ListenIfSet(made, field->onEndEdit, onEndEdit);
    return made;
  };
}

void BaseView::Created() {
  isAlive = true;
  OnCreate();
  // Comes after OnCreate so that views which OnCreate makes below this one are found too.
  AddChildrenView();
}

void BaseView::Destroyed() {
  if (!std::exchange(isAlive, false)) return;
  closeActions.Fire();
  OnClose();
}

void BaseView::AddChildrenView() {
  for (const Ref<BaseView>& view : ViewUtils::FindChildren<BaseView>(Owner())) AddView(*view);
}

void BaseView::ForEachView(const std::function<void(BaseView&)>& visit) const {
  // Goes over a copy, so a visited view may add views to the list meanwhile.
  for (const Ref<BaseView>& view : std::vector(views))
    if (view) visit(*view);
}

void BaseView::InjectServices(const ViewServices& given) {
  // Only views already in the list get the services; AddView does not pass them on later.
  services = given;
  ForEachView([&](BaseView& view) { view.InjectServices(given); });
}

void BaseView::AddAutoListener(AutoListener listener) {
  // A view that is shown listens at once; the listener is also kept for the next showing.
  if (isSubscribed) Subscribe(listener);
  listeners.push_back(std::move(listener));
}

void BaseView::Subscribe(const AutoListener& listener) {
  for (Subscription& subscription : listener()) listening.push_back(std::move(subscription));
}

void BaseView::Show() {
  if (isAlive && !IsShown()) Owner().SetActive(true);
  // A second Show in a row skips this block and only calls OnShow.
  if (!std::exchange(isSubscribed, true)) {
    for (const AutoListener& listener : listeners) Subscribe(listener);
    ForEachView(&BaseView::Show);
    shownActions.Fire();
  }
  OnShow();
}

void BaseView::Hide() {
  if (isAlive && IsShown()) Owner().SetActive(false);
  // A view that was never shown is still switched off, but hideActions does not fire.
  if (std::exchange(isSubscribed, false)) {
    listening.clear();
    ForEachView(&BaseView::Hide);
    hideActions.Fire();
  }
  OnHide();
}

// The manager destroys only panels in its own history, so one that it did not open stays.
void BasePanel::Close() { GetWorld().Use<UIManager>().ClosePanel(*this); }
void BasePanel::Describe(Fields& fields) { fields("sortingOrder", sortingOrder); }

void BaseDialog::Close() { GetWorld().Use<UIManager>().CloseDialog(*this); }

void BaseScreen::Describe(Fields& fields) { fields("CleanHistory", CleanHistory); }

}  // namespace lumora
