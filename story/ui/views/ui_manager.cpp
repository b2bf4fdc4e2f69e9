/*
 * Opens, orders and closes the views of the story. CreateView finds a template, checks its class,
 * instantiates it below the UIRoot and injects the services; the method for each kind then shows,
 * sorts and records the view in a history of its own. Closing goes through that history, which
 * also destroys the object. Initialize has to come first, since CreateView uses its container.
 */
#include "story/ui/views/ui_manager.h"

#include <stdexcept>

#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"

namespace lumora {
namespace {

void SortView(BaseView& view, int order) {
  // Only the order within the present layer changes; a view without a Canvas is left as it is.
  if (Canvas* canvas = view.Owner().Get<Canvas>()) canvas->SetSorting(canvas->sortingLayer, order);
}

}  // namespace

UIRoot& UIRoot::Of(World& world) {
  // Looked up at each call, so no pointer to a root outlives its scene.
  UIRoot* found = world.First<UIRoot>();
  return found ? *found : world.Create("UIRoot").Add<UIRoot>();
}

Object& UIRoot::GetContainer(const std::string& name) {
  Object* found = Owner().FindChild(name);
  return found ? *found : GetWorld().Create(name, &Owner());
}

std::vector<Ref<BaseView>> ViewHistory::History() const {
  std::vector<Ref<BaseView>> open = views;
  // The Ref of a destroyed view equals null, so this drops views that went without being closed.
  std::erase(open, nullptr);
  return open;
}

BaseView* ViewHistory::FromEnd(size_t place) const {
  const auto open = History();
  // Places count from 1 at the end: of three views, 1 is index 2, 2 is index 1, and 4 gives null.
  // A place of 0 is not allowed.
  return place <= open.size() ? open[open.size() - place].Get() : nullptr;
}

BaseView* ViewHistory::GetViewByType(const ClassInfo& type) const {
  for (const Ref<BaseView>& view : views)
    if (view && view->Class().type == type.type) return view.Get();
  return nullptr;
}

void ViewHistory::AddInHistory(BaseView& view) {
  views = History();
  views.push_back(view);
}

bool ViewHistory::RemoveFromHistory(BaseView& view) {
  // Leaves the list before it is destroyed, so whatever runs on its closing no longer finds it
  // here.
  if (std::erase(views, &view) == 0) return false;
  view.GetWorld().Destroy(view.Owner());
  return true;
}

// Removes the last but one until a single view is left: A, B, C loses B, then A, and keeps C.
void ViewHistory::CleanHistory() {
  while (BaseView* earlier = PreviousView()) RemoveFromHistory(*earlier);
}

void UIManager::Initialize(std::shared_ptr<Container> from, ViewServices given) {
  container = std::move(from);
  services = std::move(given);
  // The open views are not destroyed here, they only leave the histories.
  PanelsManager = DialogManager = ScreenManager = {};
  dialogOrder = FirstDialogOrder;
}

BaseView& UIManager::CreateView(const std::string& kind, const ClassInfo& type, const Template* source) {
  // For an UpgradePanel of the kind "Panels" the path is "UI/Panels/UpgradePanel".
  const std::string name(type.shortName), path = std::string(PARENT_FOLDER) + '/' + kind + '/' + name;
  // Must live to the end of the method, because source may point into it.
  const auto loaded = source ? nullptr : world.Use<Assets>().Load<Template>(path);
  if (loaded) source = loaded.get();
  if (!source) throw std::runtime_error("There is no template \"" + path + '"');
  // Checked before anything is instantiated, so a wrong template leaves nothing in the scene. The
  // callers rely on it for their static_cast.
  if (const BaseView* view = source->Top().Get<BaseView>(); !view || view->Class().type != type.type)
    throw std::runtime_error("The template \"" + source->Top().name + "\" has no " + name);

  Object& made = Instantiate(*container, *source, &UIRoot::Of(world).GetContainer(kind));
  // The template starts active; switching it off lets its components be enabled again by Show,
  // when the services are there.
  made.SetActive(false);
  BaseView& view = *made.Get<BaseView>();
  view.InjectServices(services);
  return view;
}

BaseView& UIManager::OpenPanel(const ClassInfo& type, const Template* source, bool show) {
  auto& panel = static_cast<BasePanel&>(CreateView("Panels", type, source));
  if (show) panel.Show();
  SortView(panel, panel.sortingOrder);
  // A panel opened with show false is recorded too, so it can be found and closed while hidden.
  PanelsManager.AddInHistory(panel);
  return panel;
}

BaseView& UIManager::OpenPanelIfExist(const ClassInfo& type, bool show) {
  BaseView* open = PanelsManager.GetViewByType(type);
  if (!open) return OpenPanel(type, nullptr, true);
  open->InjectServices(services);
  if (show) open->Show();
  return *open;
}

void UIManager::CloseAll() {
  // History returns a copy, so closing may erase from the real list during the loop.
  for (const Ref<BaseView>& panel : PanelsManager.History()) ClosePanel(*panel);
}

BaseView& UIManager::OpenDialog(const ClassInfo& type) {
  auto& dialog = static_cast<BaseDialog&>(CreateView("Dialogs", type));
  dialog.Show();
  // The first dialog gets 501 and the next 502; one with a fixed order leaves the counter alone.
  SortView(dialog, dialog.FixedSortingOrder() >= 1 ? dialog.FixedSortingOrder() : ++dialogOrder);
  DialogManager.AddInHistory(dialog);
  return dialog;
}

void UIManager::CloseDialog(BaseView& view) {
  if (DialogManager.RemoveFromHistory(view) && static_cast<BaseDialog&>(view).FixedSortingOrder() < 1) --dialogOrder;
}

BaseView& UIManager::OpenScreen(const ClassInfo& type) {
  // Read before the new screen is added, which then is the current one itself.
  BaseView* const before = ScreenManager.CurrentView();
  auto& screen = static_cast<BaseScreen&>(CreateView("Screens", type));
  ScreenManager.AddInHistory(screen);
  if (screen.CleanHistory) {
    // This destroys the earlier screens, before among them, so hiding it is left to the other
    // branch.
    ScreenManager.CleanHistory();
  } else if (before) {
    before->Hide();
  }
  screen.Show();
  return screen;
}

void UIManager::BackScreen() {
  BaseView* const before = ScreenManager.PreviousView();
  // The first screen stays, as there is nothing to go back to.
  if (!before) return;
  ScreenManager.RemoveFromHistory(*ScreenManager.CurrentView());
  // OpenScreen only hid this screen, so showing it again brings back its listeners too.
  before->Show();
}

}  // namespace lumora
