#pragma once
#include <memory>

#include "framework/contracts/levels.h"
#include "framework/popups/popup.h"
#include "story/ui/journal/task_views.h"

namespace lumora {

struct JournalPopupViewEntity {
  std::shared_ptr<lumora::ChapterEntity> ChapterEntity;
  lumora::TaskEntities TaskEntities;  // in the order of the rows
};

// Shows what was completed leave and what is new arrive. After that the player may start a task; whoever closes it
// before sees no more of that.
class JournalPopupView final : public Popup<"JournalPopup", JournalPopupViewEntity> {
 public:
  void Close() override;
  void Hide() override;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;

 private:
  Routine ShowNews();
  Routine AnimateRows(TaskContainerView::Views views, void (TaskView::*start)());
  Routine StartTask(Ref<TaskView> view);
  void RemoveClosedTasks();
  void OnTaskEntityClick(TaskView& view);

  Ref<ChapterView> chapterView;
  Ref<TaskContainerView> taskContainerView;
  std::shared_ptr<Container> container;
  std::shared_ptr<IComingSoonViewManager> comingSoonViewManager;
  std::shared_ptr<IHowToPlayViewManager> howToPlayViewManager;
  std::shared_ptr<ITasksManager> tasksManager;
  std::shared_ptr<SignalBus> signalBus;
  bool interactable = true, wantsToLeave = false;
};

// Tells where stars come from, and leads there.
class HowToPlayPopupView final : public Popup<"HowToPlayPopup"> {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;

 private:
  Ref<Button> playButton;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora
