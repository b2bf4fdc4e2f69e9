#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "framework/contracts/callbacks.h"

// What the story itself shows over its map, such as talks, bubbles and letter boxes, is a view, at the top of a
// template that is stored active. It belongs to the map's scene. Services, showing, hiding and data pass from a view to
// the views below it. A window that the player opens and closes is a popup instead: framework/popups/popup.h.
namespace lumora {

class Button;
class ConfigService;
class InputField;
class Toggle;
struct ILocalization;

struct ViewServices {
  std::shared_ptr<ILocalization> localization;
  std::shared_ptr<ConfigService> configService;
};

// Begins to listen to a control; its view calls it whenever it is shown, and ends the listening when it is hidden.
using AutoListener = std::function<std::vector<Subscription>()>;
AutoListener ButtonAutoListener(Button& button, Callback handler);
AutoListener ToggleAutoListener(Toggle& toggle, OnSuccess<bool> handler);
AutoListener InputFieldAutoListener(InputField& field, OnSuccess<std::string> onValueChanged,
                                    OnSuccess<std::string> onEndEdit);

namespace ViewUtils {
// The nearest ones below the object, inactive ones too: what lies below one that is found is left to it.
template <class T>
std::vector<Ref<T>> FindChildren(const Object& object) {
  std::vector<Ref<T>> found;
  object.ForEachChild([&](Object& child) {
    if (T* own = child.Get<T>()) return found.push_back(own);
    for (Ref<T>& deeper : FindChildren<T>(child)) found.push_back(std::move(deeper));
  });
  return found;
}
}  // namespace ViewUtils

class BaseView : public Component {
 public:
  void InjectServices(const ViewServices& given);
  const ViewServices& Services() const { return services; }

  void AddAutoListener(AutoListener listener);
  void AddView(BaseView& view) { views.push_back(view); }

  // They switch its object only once it has been created.
  virtual void Show();
  virtual void Hide();
  bool IsShown() const { return Owner().IsActive(); }

  Event<> shownActions, hideActions;  // once for each change
  Event<> closeActions;               // when it is destroyed
  int Depth = 0;

  void Created() override;
  void Destroyed() override;

 protected:
  virtual void OnCreate() {}
  virtual void OnShow() {}  // these two at every call
  virtual void OnHide() {}
  virtual void OnClose() {}
  virtual void AddChildrenView();

 private:
  void Subscribe(const AutoListener& listener);
  void ForEachView(const std::function<void(BaseView&)>& visit) const;

  ViewServices services;
  std::vector<Ref<BaseView>> views;
  std::vector<AutoListener> listeners;
  std::vector<Subscription> listening;
  bool isAlive = false, isSubscribed = false;
};
using IView = BaseView;

// --- the kinds that UIManager opens. Each has a Canvas on its object.

class BasePanel : public BaseView {
 public:
  int sortingOrder = 0;
  void Close();
  void Describe(Fields& fields) override;
};

class BaseDialog : public BaseView {
 public:
  virtual int FixedSortingOrder() const { return 0; }  // below 1: over the dialogs that are open
  virtual bool CanBackButtonClose() const { return true; }
  void Close();
};
using IDialog = BaseDialog;

class BaseScreen : public BaseView {
 public:
  bool CleanHistory = false;  // there is no way back from it
  void Describe(Fields& fields) override;
};

// --- views of one piece of data, which they hand to the views of the same data below them

template <class T>
struct IDataContextView {
  virtual ~IDataContextView() = default;
  virtual void Initialize(const T& data) = 0;
};

template <class T, class Kind = BaseView>
class BaseDataContextView : public Kind, public IDataContextView<T> {
 public:
  std::optional<T> ContextData;

  void Initialize(const T& data) override {
    Uninitialize();
    ContextData = data;
    for (const auto& view : std::vector(dataViews))
      if (view) view->Initialize(data);
    OnInitialize();
  }
  void AddDataView(IDataContextView<T>& view) { dataViews.push_back(view); }

  void Destroyed() override {
    Kind::Destroyed();
    Uninitialize();
  }

 protected:
  virtual void OnInitialize() {}
  virtual void OnUninitialize() {}
  void AddChildrenView() override {
    Kind::AddChildrenView();
    for (const auto& view : ViewUtils::FindChildren<IDataContextView<T>>(this->Owner())) AddDataView(*view);
  }

 private:
  void Uninitialize() {
    if (ContextData) OnUninitialize();
  }
  std::vector<Ref<IDataContextView<T>>> dataViews;
};

template <class T>
using BaseDataContextPanel = BaseDataContextView<T, BasePanel>;
template <class T>
using BaseDataContextDialog = BaseDataContextView<T, BaseDialog>;
template <class T>
using BaseDataContextScreen = BaseDataContextView<T, BaseScreen>;

}  // namespace lumora
