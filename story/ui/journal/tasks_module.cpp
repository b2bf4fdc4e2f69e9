/*
 * Opens the journal and the how-to-play popup, and binds the task services that feed them. The
 * story's signals are handled by TasksManager, whose chapter and tasks the journal reads only at
 * the moment it opens. The services are bound in the module's container, the config groups in the
 * project's.
 */
#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "story/ui/journal/journal_popup.h"
#include "story/ui/journal/tasks_manager.h"

namespace lumora {
namespace {

class TasksViewManager : public ITasksViewManager {
 public:
  void Inject(Injector& needs) {
    popups.Inject(needs);
    needs(comingSoonViewManager);
    needs(tasksManager);
  }
  // Without a present chapter nothing opens at all. With one but no task to show, the coming soon
  // view takes the journal's place.
  void Open() override {
    JournalPopupViewEntity journal{tasksManager->GetCurrentChapter(), {}};
    if (!journal.ChapterEntity) return;
    // One pass for each status sets the order, and within a status the manager's order stays.
    // Available A, just completed B and just unlocked C are listed as B, A, C. Tasks of another
    // status are left out.
    for (const TaskStatus rank : {TaskStatus::JustCompleted, TaskStatus::Available, TaskStatus::JustUnlocked})
      for (const auto& task : tasksManager->TaskList())
        if (task->TaskStatus == rank && task->IsDisplayedInUI) journal.TaskEntities.push_back(task);
    if (journal.TaskEntities.empty()) return comingSoonViewManager->Show();
    popups.Open<JournalPopupView>(std::move(journal), {.OpenBehaviour = OpenBehaviour::Queue});
  }

 private:
  PopupOpener popups;
  std::shared_ptr<IComingSoonViewManager> comingSoonViewManager;
  std::shared_ptr<TasksManager> tasksManager;
};

class HowToPlayViewManager : public IHowToPlayViewManager {
 public:
  void Inject(Injector& needs) { popups.Inject(needs); }
  void Open() override { popups.Open<HowToPlayPopupView>({}, {.OpenBehaviour = OpenBehaviour::Queue}); }

 private:
  PopupOpener popups;
};

struct TasksProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 2;
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom(module, "tasks_module");
    InstallConfig<class TasksInstallPopupsScriptableObjectCommand>(module, "PopupsConfig");
    Provide<TasksManager, ITasksManager>(module);
    Provide<TasksViewManager, ITasksViewManager>(module);
    Provide<HowToPlayViewManager, IHowToPlayViewManager>(module);
    BindGroups<TasksConfigEntity>(project, "tasks_module_config");

    // The first four handlers bring the lists from which the tasks are made, so none of them can
    // be dropped without leaving the journal empty.
    Handle(module, &TasksManager::SetAllChapters);
    Handle(module, &TasksManager::SetCurrentChapter);
    Handle(module, &TasksManager::SetAllMissionWithChoices);
    Handle(module, &TasksManager::SetAllMissionWithDecor);
    Handle(module, &TasksManager::SetTaskAvailable);
    Handle(module, &TasksManager::OnMissionStarted);
    Handle(module, &TasksManager::OnMissionComplete);
  }
};

}  // namespace

ModuleLibrary TasksModule() {
  return Library<TasksProjectInstaller, TasksPlayerProfile, JournalPopupView, HowToPlayPopupView, ChapterView,
                 TaskContainerView, TaskView>("Zembla-Modules-Tasks");
}

}  // namespace lumora
