/*
 * Offers large words on the screen to the project as ITextViewManager. The installer registers the
 * canvas and the panel for the pool and provides the manager, which instantiates both when it is
 * injected and then hands each call to the ITextView on the panel.
 */
#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/module_frame/bindings.h"
#include "story/story_modules.h"
#include "story/ui/text_show/text_views.h"

namespace lumora {
namespace text_show {  // the HUD has a command of the same name

constexpr const char *CanvasId = "TextCanvas", *PanelId = "CenterTextPanel", *Bundle = "text_show_module";

struct AddBuiltinResourcesTextModuleCommand : AddBuiltInObjectsToPoolCommand {
  std::string Description() const override { return "Adding BuiltinResourcesTextModule objects to pool"; }
  std::vector<ObjectInBundle> Objects() const override { return {{CanvasId, Bundle}, {PanelId, Bundle}}; }
};

class TextShowViewManager : public ITextViewManager {
 public:
  void Inject(Injector& needs) {
    std::shared_ptr<Container> module;
    // The container is needed only to build the view, so it is not kept.
    needs(module);
    // The inner call runs first, because the canvas is to be the parent of the panel. The panel
    // must carry an ITextView, since the calls below use it unchecked.
    view = InstantiateCached(*module, PanelId, &InstantiateCached(*module, CanvasId)).Get<ITextView>();
  }
  void ShowText(const TextEntity& text, Callback onComplete) override { view->ShowText(text, std::move(onComplete)); }
  void HideText(const TextEntity& text, Callback onComplete) override { view->HideText(text, std::move(onComplete)); }

 private:
  Ref<ITextView> view;
};

struct TextShowProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFromResources(module);
    AddCommand<AddBuiltinResourcesTextModuleCommand>(module);
    Provide<TextShowViewManager, ITextViewManager>(module);
  }
};

}  // namespace text_show

ModuleLibrary TextShowModule() {
  return Library<text_show::TextShowProjectInstaller, TopCenterTextView>("Zembla-Modules-TextShow");
}

}  // namespace lumora
