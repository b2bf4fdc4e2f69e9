#pragma once
#include <algorithm>
#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>

#include "framework/popups/animated_popup.h"

// Every new window is a popup. It names its id and the type of its data once, in its base:
//
//   class MessagePopupView final : public Popup<"MessagePopup", BaseMessagePopupDataEntity> {
//     void Initialized() override { title->text = Data().Title; }
//   };
//
// Its module lists it, a list of popups in the module's bundle leads from the id to a template, and anybody opens it:
//
//   PopupOpener popups;
//   void Inject(Injector& needs) { popups.Inject(needs); }
//   ...
//   popups.Open<MessagePopupView>({"Oops!", "Something went wrong."}, {.OpenBehaviour = OpenBehaviour::Queue});
//
// A test of what it shows fills it with InitWith (testing.h).
// Rooms that stand below the class know it by its base: using WinPopup = Popup<"WinPopup", ZudaDerWinPopupViewEntity>;
// One whose id only the configuration knows derives from PopupWith<Data>, and is opened with OpenAs.
//
// The popup manager builds it, not its module. So it can ask only for what the project's container has, and cannot load
// from its module's bundle. A popup that it opens in its turn therefore stands in the list of popups with its template,
// as in {"popupId": "MoreInfo", "templateToInstantiate": "MoreInfo"}, and not with a "templatePath".
namespace lumora {

class Container;

struct NoPopupData {};
const PopupDataEntity& RequestOf(const BasePopup& popup);  // throws for one that was not opened

// The half of a popup that knows its data.
template <class T>
class PopupWith : public AnimatedPopup {
 public:
  using DataType = T;

  // Whoever opened it may read afterwards what the popup has written here. Throws when nobody did.
  T& Data() const { return *static_cast<T*>(RequestOf(*this).Data.value.get()); }
  bool Accepts(const PopupRequest& request) const final {
    return BasePopup::Accepts(request) && (std::is_same_v<T, NoPopupData> || request->Data.value);
  }
  template <std::derived_from<PopupWith> View>
  static PopupData DataFor(T data) {  // what a request for this popup carries
    PopupData made;
    made.value = std::make_shared<T>(std::move(data));
    made.fits = [](const BasePopup& popup) { return dynamic_cast<const View*>(&popup) != nullptr; };
    return made;
  }
};

template <size_t Size>
struct PopupIdText {
  constexpr PopupIdText(const char (&id)[Size]) { std::copy_n(id, Size, text); }
  char text[Size];
};

template <PopupIdText Id, class Data = NoPopupData>
class Popup : public PopupWith<Data> {
 public:
  static constexpr const char* PopupId = Id.text;
};

template <class View>
struct PopupOptions {
  bool HideFader = false;
  bool IsAnswer = false;  // to a tap that has come before
  lumora::OpenBehaviour OpenBehaviour = lumora::OpenBehaviour::Child;
  std::function<void(View&)> OnOpened, OnClosed;
  OnFailure OnFailed;
  std::shared_ptr<IAssetsManagerAsync> BundlesManagerAsync;  // to load from, in the place of the module's bundle
  std::string PopupConfig;                                   // a list of popups in it that is to be installed first
};

// Opens popups from the bundle of its owner's module. One that has to wait does so through any change of scene, unless
// the owner belongs to the scene that went.
class PopupOpener {
 public:
  void Inject(Injector& needs);
  void InjectOptional(Injector& needs);  // for those who also work where there are no popups: then nothing opens

  template <class View>
  void Open(typename View::DataType data, PopupOptions<View> options = {}) const {
    OpenAs<View>(View::PopupId, std::move(data), std::move(options));
  }
  template <std::derived_from<PopupWith<NoPopupData>> View>
  void Open() const {
    Open<View>({});
  }
  // Under any id. It fails when that leads to a popup that is no View.
  template <class View>
  void OpenAs(std::string id, typename View::DataType data, PopupOptions<View> options = {}) const {
    Open({.PopupId = std::move(id),
          .Data = View::template DataFor<View>(std::move(data)),
          .HideFader = options.HideFader,
          .OpenBehaviour = options.OpenBehaviour,
          .BundlesManagerAsync = std::move(options.BundlesManagerAsync),
          .OnOpened = ForAny(std::move(options.OnOpened)),
          .OnClosed = ForAny(std::move(options.OnClosed)),
          .IsAnswer = options.IsAnswer},
         options.PopupConfig, std::move(options.OnFailed));
  }

 private:
  template <class View>
  static std::function<void(BasePopup&)> ForAny(std::function<void(View&)> callback) {
    return [callback = std::move(callback)](BasePopup& popup) { Call(callback, dynamic_cast<View&>(popup)); };
  }
  void Open(PopupDataEntity request, const std::string& popupConfig, OnFailure failure) const;

  std::shared_ptr<IPopupViewManager> manager;
  std::shared_ptr<IAssetsManagerAsync> assets;
  std::weak_ptr<Container> owner;
};

}  // namespace lumora
