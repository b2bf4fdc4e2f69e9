#pragma once
#include "sdk/core/persistence/persistence_manager.h"
#include "sdk/core/persistence/state_loader_with_migration.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

struct BaseControllerState {
  int Version = 0;
  void Describe(Fields& fields) { fields("Version", Version); }
};

// Sees to it that a changed state reaches the disk: in the next frame, when the focus is lost, and when the program
// quits. After a failed write it stays unsaved, and tries again now and then.
class SavingController : public BaseController {
 public:
  static constexpr float SecondsBetweenFailedWrites = 5;

  bool Flush();  // writes now, changed or not
  bool SaveUnsaved() override { return !needSave || Flush(); }

 protected:
  SavingController(SdkRuntime& sdk, StateFile file);

  virtual void ActionBeforeSave() {}  // a last chance to bring the state up to date
  virtual void ActionAfterSave() {}   // it is on the disk
  // Together with the state of another file: both or neither.
  bool SaveTogetherWith(const PreparedState& other);
  Measured Measuring(std::string_view operation) const;

  PersistenceManager persistenceManager;
  bool needSave = false;

 private:
  virtual bool WriteState() = 0;
  virtual std::optional<PreparedState> PrepareState() = 0;
  bool EndSave(bool isSaved);

  float secondsToRetry = 0;
  Subscription updating, focusing;
};

// A controller with one saved state: a struct with a Describe() (see sdk/core/json/json_serializer.h). It loads the
// state in its constructor.
template <class T>
class ControllerWithSave : public SavingController {
 protected:
  ControllerWithSave(SdkRuntime& sdk, StateFile file) : SavingController(sdk, std::move(file)) {}

  bool Save() { return Flush(); }
  // When these fail, the state stays what it was: its default.
  FileLoadingResult Load(FileLoading how = {}) {
    const Measured timer = Measuring(".Load()");
    return persistenceManager.Load(State, how);
  }
  FileLoadingResult LoadWithMigration(const StateLoaderWithMigration& loader) {
    const Measured timer = Measuring(".LoadWithMigration()");
    return loader.Load(sdk, persistenceManager, State);
  }

  T State{};

 private:
  bool WriteState() final { return persistenceManager.Save(State); }
  std::optional<PreparedState> PrepareState() final { return persistenceManager.Prepare(State); }
};

// The same, but any number of changes within a frame cost one write.
template <class T>
class ControllerWithSaveRoutine : public ControllerWithSave<T> {
 protected:
  using ControllerWithSave<T>::ControllerWithSave;
  void Save() { this->needSave = true; }
};

}  // namespace lumora
