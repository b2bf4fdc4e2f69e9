/*
 * Shows a stretch of numbered stops around the current level and starts that level on request.
 * Once created, the screen asks the level manager whether there is a current level not yet
 * completed. That one answer decides between the play button and the closing message, and whether
 * the player's marker is shown.
 */
#include "modules/map/map_screen.h"

#include "engine/assets/content_check.h"

namespace lumora {

void MapScreen::Describe(Fields& fields) {
  fields("caption", caption);
  fields("play", play);
  fields("everythingPlayed", everythingPlayed);
  fields("stops", stops);
  fields("player", player);
  fields.Operation("Play", &MapScreen::Play);
}

void MapScreen::Inject(Injector& needs) {
  needs(audioManager);
  needs(levelManager);
  needs(signalBus);
}

void MapScreen::Created() {
  const Level level = levelManager->GetCurrentLevel();
  const bool isNew = level && !levelManager->WasCompletedBefore(level);
  play->SetActive(isNew);
  everythingPlayed->SetActive(!isNew);
  if (isNew) caption->SetLevelNumber(levelManager->GetCurrentLevelIndex());
  ShowRoad(level, isNew);
  audioManager->FadeInMusic("Map");
}

void MapScreen::ShowRoad(Level level, bool isNew) {
  player->SetActive(isNew);
  if (stops.empty()) return;
  const int current = levelManager->GetCurrentLevelIndex();
  // The road is shown in pages as long as the list of stops. With 5 stops and current level 7, it
  // starts at 7 - 6 % 5 = 6 and runs to 10.
  int number = current - (current - 1) % static_cast<int>(stops.size());
  for (const auto& stop : stops) {
    // Levels are followed only beyond the current one. When none is left, this stop and the later
    // ones are hidden. Earlier stops just need some current level to be shown.
    if (number > current && level) level = levelManager->GetNextLevel(level);
    const bool isNext = isNew && number == current;
    stop->Owner().SetActive(level != nullptr);
    // If the current level is already completed, its stop counts as passed and none is active.
    stop->Show(number, number > current ? LevelStatus::Locked : isNext ? LevelStatus::Active : LevelStatus::Passed);
    if (isNext) player->SetPosition(stop->Owner().Position());
    ++number;
  }
}

void MapScreen::Play() { signalBus->Fire(LevelStartRequestSignal{levelManager->GetCurrentLevel()}); }

void MapScreen::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "Play");
  if (stops.empty()) check.Refuse(*this, "the road needs stops");
}

}  // namespace lumora
