/*
 * Keeps a popup's request, its visibility and its links to parent and child, and fires the
 * matching events. State changes before its event fires, so listeners read the new values. Through
 * SetChild a popup also follows its child's opening and closing and reports them as events of its
 * own.
 */
#include "framework/contracts/popups.h"

namespace lumora {

BasePopup::BasePopup() = default;
BasePopup::~BasePopup() = default;

void BasePopup::Describe(Fields& fields) {
  fields("muteOpenSound", muteOpenSound);
  fields("muteCloseSound", muteCloseSound);
  fields("muteButtonSounds", muteButtonSounds);
  fields("openSoundKey", openSoundKey);
  fields("closeSoundKey", closeSoundKey);
  fields("closeOnBackgroundClick", closeOnBackgroundClick);
  fields("OnInited", OnInited);
  fields("OnOpen", OnOpen);
  fields("OnClose", OnClose);
  fields("OnHide", OnHide);
  fields("OnShowAfterHided", OnShowAfterHided);
  fields("OnChildOpened", OnChildOpened);
  fields("OnChildClosed", OnChildClosed);
  fields("OnParentChanged", OnParentChanged);
  fields("OnChildChanged", OnChildChanged);
  fields.Operation("Close", &BasePopup::Close);
  fields.Operation("Hide", &BasePopup::Hide);
  fields.Operation("ShowIfHided", &BasePopup::ShowIfHided);
}

// Clears the flag without firing OnShowAfterHided, since this is a new start and no return to
// sight. Listeners of OnInited run before the derived class's Initialized().
void BasePopup::Init(PopupRequest data) {
  request = std::move(data);
  hided = false;  // when it was closed from out of sight the last time
  OnInited.Fire(*this);
  Initialized();
}

void BasePopup::Hide() {
  // The exchange sets the flag and yields its old value, so a second Hide in a row fires nothing.
  if (std::exchange(hided, true)) return;
  OnHide.Fire(*this);
}

void BasePopup::ShowIfHided() {
  if (!std::exchange(hided, false)) return;
  OnShowAfterHided.Fire(*this);
}

void BasePopup::SetParent(BasePopup* popup) {
  BasePopup* const previous = Parent();
  if (popup == previous) return;
  parent = popup;
  OnParentChanged.Fire(*this, previous);
}

void BasePopup::SetChild(BasePopup* popup) {
  BasePopup* const previous = Child();
  if (popup == previous) return;
  // Without ending these first, the former child's events would still change hasChild here.
  childOpens.End();
  childCloses.End();
  child = popup;
  if (popup) {
    // Linking a child does not set hasChild; its OnOpen does.
    childOpens = popup->OnOpen.On([this](BasePopup&) {
      hasChild = true;
      OnChildOpened.Fire(*this);
    });
    childCloses = popup->OnClose.On([this](BasePopup&) {
      hasChild = false;
      OnChildClosed.Fire(*this);
    });
  }
  OnChildChanged.Fire(*this, previous);
}

int BasePopup::CompareTo(const BasePopup* other) const {
  if (other == this) return 0;
  if (!other) return 1;
  // Different ids give -1 in both directions, "a" against "b" and "b" against "a", so sorting by
  // this would fail. A popup without a request also gives -1, except against itself.
  return request && other->request && request->PopupId == other->request->PopupId ? 0 : -1;
}

}  // namespace lumora
