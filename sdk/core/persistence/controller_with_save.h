#pragma once
#include "sdk/core/persistence/persistence_manager.h"
#include "sdk/core/persistence/state_loader_with_migration.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

struct BaseControllerState {
  int Version = 0;
  void Describe(Fields& fields) { fields("Version", Version); }
};

// Has a state that SavedStates brings to the disk.
class SavingController : public BaseController {
 public:
  ~SavingController() override { sdk.states.Remove(*this); }
  // Writes this state at once, changed or not, and alone: so not for what belongs together with another one. False when
  // it cannot.
  bool Flush();

  // --- for tests
  bool HasUnsaved() const { return needSave; }

 protected:
  SavingController(SdkRuntime& sdk, StateFile file);

  virtual void ActionBeforeSave() {}  // a last chance to bring the state up to date, or to mark it as changed
  Measured Measuring(std::string_view operation) const;

  PersistenceManager persistenceManager;
  bool needSave = false;

 private:
  friend class SavedStates;
  virtual std::optional<SavedFiles::Change> Prepare() const = 0;
};

// A controller with one saved state: a struct with a Describe() (see sdk/core/json/json_serializer.h). It loads the
// state in its constructor.
template <class T>
class ControllerWithSave : public SavingController {
 protected:
  ControllerWithSave(SdkRuntime& sdk, StateFile file) : SavingController(sdk, std::move(file)) {}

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
  std::optional<SavedFiles::Change> Prepare() const final {
    const Measured timer = Measuring(".Save()");
    return persistenceManager.Prepare(State);
  }
};

// The same with a Save(): at the end of the frame, in one write with all others that have changed.
template <class T>
class ControllerWithSaveRoutine : public ControllerWithSave<T> {
 protected:
  using ControllerWithSave<T>::ControllerWithSave;
  void Save() { this->needSave = true; }
};

// A further state of a controller, in a file of its own.
template <class T>
class StateStorage : public ControllerWithSaveRoutine<T> {
 public:
  StateStorage(SdkRuntime& sdk, StateFile file) : ControllerWithSaveRoutine<T>(sdk, std::move(file)) { this->Load(); }
  const T& Get() const { return this->State; }
  T& Change() {
    this->Save();
    return this->State;
  }
};

}  // namespace lumora
