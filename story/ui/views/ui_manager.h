#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "story/ui/views/base_view.h"

namespace lumora {

class Container;
class Template;

// The one object of a scene below which its views stand, in a container for each kind.
class UIRoot final : public Component {
 public:
  static UIRoot& Of(World& world);  // is made when there is none
  Object& GetContainer(const std::string& name);
};

// The open views of one kind, oldest first. Those that went with their scene are forgotten.
class ViewHistory {
 public:
  std::vector<Ref<BaseView>> History() const;
  BaseView* CurrentView() const { return FromEnd(1); }
  BaseView* PreviousView() const { return FromEnd(2); }
  BaseView* GetViewByType(const ClassInfo& type) const;  // the oldest of exactly this class

  void AddInHistory(BaseView& view);
  bool RemoveFromHistory(BaseView& view);  // destroys it; false, and nothing happens, when it is not among them
  void CleanHistory();                     // all but the last

 private:
  BaseView* FromEnd(size_t place) const;
  std::vector<Ref<BaseView>> views;
};

// Opens views from the resources "UI/Panels/CLASS", "UI/Dialogs/CLASS" and "UI/Screens/CLASS", and throws when there
// is no such template. The story goes through UINavigationService.
//
//   GetWorld().Use<UIManager>().OpenPanel<UpgradePanel>()
class UIManager {
 public:
  static constexpr std::string_view PARENT_FOLDER = "UI";

  explicit UIManager(World& world) : world(world) {}
  // Forgets the views that are open. New ones get their needs from the container.
  void Initialize(std::shared_ptr<Container> container, ViewServices services);

  ViewHistory PanelsManager, DialogManager, ScreenManager;

  // --- panels sort by their own order
  template <class P>
  P& OpenPanel(bool show = true) {
    return static_cast<P&>(OpenPanel(ClassInfo::Of<P>(), nullptr, show));
  }
  template <class P>
  P& OpenPanelFromTemplate(const Template& source, bool show = true) {
    return static_cast<P&>(OpenPanel(ClassInfo::Of<P>(), &source, show));
  }
  template <class P>
  P& OpenPanelIfExist(bool show = true) {  // or else a new one, which is always shown
    return static_cast<P&>(OpenPanelIfExist(ClassInfo::Of<P>(), show));
  }
  void ClosePanel(BaseView& view) { PanelsManager.RemoveFromHistory(view); }
  void CloseAll();  // panels only

  // --- a dialog lies over those before it
  template <class D>
  D& OpenDialog() {
    return static_cast<D&>(OpenDialog(ClassInfo::Of<D>()));
  }
  void CloseDialog(BaseView& view);

  // --- a screen takes the place of the one before it
  template <class S>
  S& OpenScreen() {
    return static_cast<S&>(OpenScreen(ClassInfo::Of<S>()));
  }
  void BackScreen();

 private:
  static constexpr int FirstDialogOrder = 500;

  BaseView& CreateView(const std::string& kind, const ClassInfo& type, const Template* source = nullptr);
  BaseView& OpenPanel(const ClassInfo& type, const Template* source, bool show);
  BaseView& OpenPanelIfExist(const ClassInfo& type, bool show);
  BaseView& OpenDialog(const ClassInfo& type);
  BaseView& OpenScreen(const ClassInfo& type);

  World& world;
  std::shared_ptr<Container> container;
  ViewServices services;
  int dialogOrder = FirstDialogOrder;
};

}  // namespace lumora
