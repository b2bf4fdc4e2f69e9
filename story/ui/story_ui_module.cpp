/*
 * Assembles the library of the story's interface: an installer, the types its views are made of,
 * and the nodes that AddScreenNodes and AddSpeechNodes add. The installer publishes the module's
 * container to the project, loads the module's resources and registers two commands. One command
 * names the bubble canvas and its bundle for the pool; the other instantiates that canvas and
 * binds the BubbleFactory found through it, so both depend on the same id.
 */
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/module_frame/bindings.h"
#include "story/story_modules.h"
#include "story/ui/actions/ui_nodes.h"
#include "story/ui/dialog/character_slots.h"
#include "story/ui/dialog/dialog_view.h"
#include "story/ui/panels/hud_panel.h"
#include "story/ui/panels/notification_panel.h"
#include "story/ui/panels/screen_effects.h"
#include "story/ui/panels/ui_navigation.h"
#include "story/ui/panels/upgrade_panel.h"
#include "story/ui/speech/bubble_manager.h"
#include "story/ui/speech/bubble_target.h"
#include "story/ui/speech/story_bubble_view.h"
#include "story/ui/views/localization.h"
#include "story/ui/views/ui_manager.h"
#include "story/ui/views/view_parts.h"

namespace lumora {
namespace {

constexpr const char* BubbleCanvas = "VarovUvazedeUICanvas";

struct AddBuiltInVarovUvazedeUIToPoolCommand : AddBuiltInObjectsToPoolCommand {
  std::string Description() const override { return "Adding BuiltInVarovUvazedeUI objects to pool"; }
  // The id has to be the one that the installer command passes to InstantiateCached.
  std::vector<ObjectInBundle> Objects() const override { return {{BubbleCanvas, "story_builder_ui_module"}}; }
};

// Follows the one above, by its name.
struct VarovUvazedeUICommandInstaller : SimpleCommand {
  void Inject(Injector& needs) { needs(module); }
  std::string Description() const override { return "Installing Story Builder UI"; }
  void Run() override {
    // The factory is a component that comes with the canvas, so there is nothing to bind until the
    // canvas has been instantiated.
    module->Rebind<Ref<BubbleFactory>>().Value(InstantiateCached(*module, BubbleCanvas).InChildren<BubbleFactory>());
  }
  std::shared_ptr<Container> module;
};

struct VarovUvazedeUIProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    // Code that holds only the project container reaches this module's bindings through the id
    // StoryUiContainer.
    project.Bind<Container>(StoryUiContainer).Instance(module.Unowned());
    LoadFromResources(module);
    AddCommand<AddBuiltInVarovUvazedeUIToPoolCommand>(module);
    AddCommand<VarovUvazedeUICommandInstaller>(module);
  }
};

}  // namespace

ModuleLibrary VarovUvazedeUIModule() {
  // A new view, state behaviour or command of this module has to be named in this list to belong
  // to the library.
  ModuleLibrary library =
      Library<VarovUvazedeUIProjectInstaller,
              // what views are made of
              UIRoot, ViewSpawner, ChangeViewAnimationController, OnShowCompleteState, OnHideCompleteState,
              ShowableComponent, HideableComponent, DialogOverlay, LocalizedText, TextTranslator,
              // panels
              OpenUiConfigModel, OpenMissionsUiCommand, HudPanel, AnimatedPosition, LetterBoxView, ScreenFadeView,
              NotificationPanel, UpgradePanel, UpgradeStateView, ResourcePackItemView,
              // dialogs and speech bubbles
              DialogView, CharacterSlotsView, CharacterSlotView, CharacterSlotTitleView, BubbleFactory, StoryBubbleView,
              BubbleTarget, BubbleIgnoreZone>("Zembla-Modules-VarovUvazedeUI");
  // The nodes are added to the library in place, which is why it is a local variable first.
  AddScreenNodes(library);
  AddSpeechNodes(library);
  return library;
}

}  // namespace lumora
