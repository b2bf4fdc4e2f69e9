#include "base/log.h"
#include "framework/module_frame/bindings.h"
#include "modules/coming_soon/coming_soon.h"

namespace lumora {

void ComingSoonPlayerProfile::Describe(Fields& fields) {
  fields("ToldChapters", ToldChapters);
  fields("ShouldBeShown", ShouldBeShown);
  fields("LastCompletedLevel", LastCompletedLevel);
}

void ComingSoonViewManager::Inject(Injector& needs) {
  popups.Inject(needs);
  needs(profile);
  needs(tasks);
}

// When another chapter has come and is played, too, its end is told anew.
void ComingSoonViewManager::OnTasksUpdated(const OnTasksManagerUpdateSignal&) {
  if (!tasks->AllTasksCompleted() || !tasks->AllChaptersCompleted()) return;
  const auto chapters = [this] { return tasks->CompletedChaptersAmount() + 1; };
  if (profile->GetOrEmpty<ComingSoonPlayerProfile>()->ToldChapters >= chapters()) return;
  const auto note = [this, chapters] {
    profile->GetOrEmpty<ComingSoonPlayerProfile>()->ToldChapters = chapters();
    profile->Save();
  };
  Show(note, {});
}

void ComingSoonViewManager::Show(Callback onShow, Callback onHide) {
  hidden.push_back(std::move(onHide));
  if (state == State::Open) return Call(onShow);
  shown.push_back(std::move(onShow));
  if (state == State::Requested) return;
  state = State::Requested;
  popups.Open<ComingSoonPopupView>({}, {.OpenBehaviour = OpenBehaviour::Queue,
                                        .OnOpened = [this](auto&) { OnOpened(); },
                                        .OnClosed = [this](auto&) { OnClosed(); },
                                        .OnFailed = [this](auto&) { OnClosed(); }});
}

void ComingSoonViewManager::OnOpened() {
  state = State::Open;
  for (const Callback& callback : std::exchange(shown, {})) log::Guarded([&] { Call(callback); });
}

void ComingSoonViewManager::OnClosed() {
  state = State::Closed;
  shown.clear();
  for (const Callback& callback : std::exchange(hidden, {})) log::Guarded([&] { Call(callback); });
}

namespace {

constexpr const char* ComingSoonContainer = "ComingSoonContainer";

struct ComingSoonProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<ComingSoonManager>().ToSelf();
    project.Bind<Container>(ComingSoonContainer).Instance(module.Unowned());
  }
};

struct ComingSoonViewProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallBindings(Container& project) override {
    Container& module = *project.Get<Container>(ComingSoonContainer)->Child();
    LoadFrom(module, "coming_soon_module");
    Provide<ComingSoonViewManager, IComingSoonViewManager>(module);
    InstallConfig<class ComingSoonInstallScriptableObjectCommand>(module, "ComingSoonPopupsConfig");
    Handle(module, &ComingSoonViewManager::OnTasksUpdated);
  }
};

}  // namespace

// A kind word at the end of the levels and of the story.
ModuleLibrary ComingSoonModule() {
  return Library<ComingSoonProjectInstaller, ComingSoonPlayerProfile, ComingSoonViewProjectInstaller,
                 ComingSoonPopupView>("Zembla-Modules-ComingSoon");
}

}  // namespace lumora
