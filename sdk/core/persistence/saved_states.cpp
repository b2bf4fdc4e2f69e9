#include "sdk/core/persistence/saved_states.h"

#include "base/log.h"
#include "sdk/core/persistence/controller_with_save.h"

namespace lumora {

bool SavedStates::Save(const States& some) try {
  secondsToRetry = SecondsBetweenFailedWrites;  // unless all goes well
  for (SavingController* one : some) one->ActionBeforeSave();
  States changed;
  std::vector<SavedFiles::Change> texts;
  for (SavingController* one : some) {
    if (!one->needSave) continue;
    auto text = one->Prepare();
    if (!text) return false;
    changed.push_back(one), texts.push_back(std::move(*text));
  }
  if (!PersistenceManager::Write(sdk, texts)) return false;
  for (SavingController* one : changed) one->needSave = false;
  secondsToRetry = 0;
  return true;
} catch (const std::exception& error) {
  log::Exception(error);
  return false;
}

void SavedStates::EndFrame(float seconds) {
  if ((secondsToRetry -= seconds) <= 0) Save();
}

}  // namespace lumora
