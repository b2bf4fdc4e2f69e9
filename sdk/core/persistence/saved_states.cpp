#include "sdk/core/persistence/saved_states.h"

#include "sdk/core/persistence/controller_with_save.h"

namespace lumora {

bool SavedStates::Save(const States& some) {
  for (SavingController* one : some) one->ActionBeforeSave();
  States changed;
  std::vector<SavedFiles::Change> texts;
  bool isSaved = true;
  for (SavingController* one : some) {
    if (!one->needSave) continue;
    auto text = one->Prepare();
    if (text) changed.push_back(one), texts.push_back(std::move(*text));
    isSaved &= one->needSave = text.has_value();  // one that cannot be written waits for its next change
  }
  const bool hasRoom = PersistenceManager::Write(sdk, texts);
  secondsToRetry = hasRoom ? 0 : SecondsBetweenFailedWrites;
  if (!hasRoom) return false;
  for (SavingController* one : changed) one->needSave = false;
  return isSaved;
}

void SavedStates::EndFrame(float seconds) {
  if ((secondsToRetry -= seconds) <= 0) Save();
}

}  // namespace lumora
