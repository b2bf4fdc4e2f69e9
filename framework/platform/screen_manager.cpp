#include "framework/platform/screen_manager.h"

#include <utility>

#include "base/zembla_logger.h"

namespace lumora {

int ScreenManager::Register(IBaseScreen& screen) {
  screens[++lastId] = &screen;
  return lastId;
}

bool ScreenManager::Remove(int id) { return screens.Remove(id); }

void ScreenManager::Show(int id) {
  IBaseScreen** const found = screens.Find(id);
  if (!found) return ZemblaLogger::LogError("Can't find screen with id: \"" + std::to_string(id) + '"');
  IBaseScreen& screen = **found;
  if (currentScreen) {
    if (currentScreen->Id() == screen.Id()) return;
    currentScreen->Close();
  }
  currentScreen = &screen;
  screen.Open();
  signalBus->Fire(OnScreenOpenedSignal{screen.Id()});
}

void ScreenManager::HideCurrentScreen() {
  if (IBaseScreen* const screen = std::exchange(currentScreen, nullptr)) screen->Close();
}

}  // namespace lumora
