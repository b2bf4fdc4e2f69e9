#pragma once
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "base/interface.h"
#include "engine/objects/bound_event.h"
#include "engine/objects/object.h"
#include "framework/contracts/assets.h"
#include "framework/contracts/callbacks.h"

// Every modal window is a popup. A module asks IPopupViewManager for one by id and never creates it itself;
// framework/popups/popup.h tells how to write and open one.
namespace lumora {

class BasePopup;

enum class OpenBehaviour {
  Child,  // at once, over the popup on screen
  Queue,  // when no popup is on screen
};

// What a popup is opened with. It is made for one class of popups (see PopupOpener), and only that can read it.
class PopupData {
 public:
  PopupData() = default;
  bool IsFor(const BasePopup& popup) const { return !fits || fits(popup); }

 private:
  template <class Data>
  friend class PopupWith;
  std::shared_ptr<void> value;
  bool (*fits)(const BasePopup&) = nullptr;
};

// One request to open a popup; the popup keeps it for its whole life.
struct PopupDataEntity {
  std::string PopupId;
  PopupData Data;
  bool HideFader = false;
  lumora::OpenBehaviour OpenBehaviour = lumora::OpenBehaviour::Child;
  std::shared_ptr<IAssetsManagerAsync> BundlesManagerAsync;  // where its template comes from
  std::function<void(BasePopup&)> OnOpened, OnClosed;
  std::function<bool()> IsObsolete;  // once it says so, the popup no longer waits in the queue
  bool IsAnswer = false;             // to a tap; if that is just heard, the manager finds out
};
using PopupRequest = std::shared_ptr<PopupDataEntity>;

using OnPopupDataEvent = BoundEvent<BasePopup&>;
using OnPopupDataEventWithTwoParameters = BoundEvent<BasePopup&, BasePopup*>;  // this popup and the previous other

// Base of every popup. The manager calls Init, then activates the object, then calls Open.
class BasePopup : public Component {
 public:
  BasePopup();
  ~BasePopup() override;

  OnPopupDataEvent OnInited, OnOpen, OnClose, OnHide, OnShowAfterHided, OnChildOpened, OnChildClosed;
  OnPopupDataEventWithTwoParameters OnParentChanged, OnChildChanged;

  void Describe(Fields& fields) override;

  virtual bool Accepts(const PopupRequest& request) const { return request->Data.IsFor(*this); }
  void Init(PopupRequest request);  // one that it accepts
  // Override them to animate, and call the base once the popup is open or closed.
  virtual void Open() { OnOpen.Fire(*this); }
  virtual void Close() { OnClose.Fire(*this); }
  virtual void Hide();  // stays open, but out of sight
  virtual void ShowIfHided();
  virtual void Reset() {}  // the view of a fresh instance; called when a cached one is used again

  virtual int Priority() { return 0; }              // of waiting popups the lowest opens first
  virtual bool CoversAll() const { return false; }  // nobody could see another one, whose scene may go meanwhile
  int CompareTo(const BasePopup* other) const;      // 0 for equal ids; not an order

  const PopupRequest& PopupDataEntity() const { return request; }
  bool IsHided() const { return hided; }
  BasePopup* Parent() const { return parent.Get(); }
  BasePopup* Child() const { return child.Get(); }
  void SetParent(BasePopup* popup);
  void SetChild(BasePopup* popup);
  bool HasChild() const { return hasChild; }

  bool CloseOnBackgroundClick() const { return closeOnBackgroundClick; }
  void SetCloseOnBackgroundClickParameters(bool autoClose) { closeOnBackgroundClick = autoClose; }
  bool IsMuteOpenSound() const { return muteOpenSound; }
  bool IsMuteCloseSound() const { return muteCloseSound; }
  bool IsMuteButtonSounds() const { return muteButtonSounds; }
  const std::string& OpenSoundKey() const { return openSoundKey; }  // empty: the usual one
  const std::string& CloseSoundKey() const { return closeSoundKey; }

 protected:
  virtual void Initialized() {}  // it has its request, and is not active yet: the time to fill its texts and pictures

 private:
  bool muteOpenSound = false, muteCloseSound = false, muteButtonSounds = false;
  std::string openSoundKey, closeSoundKey;
  bool closeOnBackgroundClick = true;
  PopupRequest request;
  Ref<BasePopup> parent, child;
  Subscription childOpens, childCloses;
  bool hasChild = false, hided = false;
};

enum class BaseMessagePopupType { OkButton };
struct BaseMessagePopupDataEntity {
  std::string Title, Description;
  BaseMessagePopupType PopupType = BaseMessagePopupType::OkButton;
};

struct IPopupViewManager : Interface {
  std::function<void(const PopupRequest&)> OnPopupOpenEvent, OnPopupClosedEvent;

  virtual BasePopup* CurrentOpenedPopup() = 0;  // the one that has the focus
  virtual void OpenPopup(PopupRequest request, OnFailure failure = {}) = 0;
  // Installs the named popup configuration from the request's asset source first.
  virtual void OpenPopup(PopupRequest request, const std::string& popupConfig, OnFailure failure = {}) = 0;
  void OpenPopup(PopupDataEntity request, OnFailure failure = {}) {
    OpenPopup(std::make_shared<PopupDataEntity>(std::move(request)), std::move(failure));
  }
  virtual bool IsPopups() = 0;
};
struct IMessagePopupViewManager : Interface {
  virtual void ShowPopup(const BaseMessagePopupDataEntity& message) = 0;
};

// Views that can be shown and hidden, popups or not.
template <class... Parameters>
struct IShowable : Interface {
  virtual void Show(Parameters... parameters) = 0;
};
template <class... Parameters>
struct IHideable : Interface {
  virtual void Hide(Parameters... parameters) = 0;
};
// Unused in this game.
template <class T>
struct IOpenable : Interface {
  Event<T> OnOpen;
  virtual void Open() = 0;
};
// Unused in this game.
template <class T>
struct ICloseable : Interface {
  Event<T> OnClose;
  virtual void Close() = 0;
};

// --- signals of the popup view manager

struct OnBeforeActivatePopup {
  BasePopup* Popup;
};
struct OnPopupFocusOut {
  BasePopup* Popup;
};
struct OnPopupFocusIn {
  BasePopup* Popup;
};
struct OnPopupOpenedSignal {
  BasePopup* Popup;
};
struct OnPopupClosedSignal {
  BasePopup* Popup;
};
struct OnAllPopupsClosedSignal {
  BasePopup* LastPopup;
};

}  // namespace lumora
