#include "modules/map/map_screen.h"

#include "engine/content_check.h"

namespace lumora {

void MapScreen::Describe(Fields& fields) {
  fields("caption", caption);
  fields("play", play);
  fields("everythingPlayed", everythingPlayed);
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
  audioManager->FadeInMusic("Map");
}

void MapScreen::Play() { signalBus->Fire(LevelStartRequestSignal{levelManager->GetCurrentLevel()}); }

void MapScreen::CheckContent(ContentCheck& check) const { check.MustCall(*this, "Play"); }

}  // namespace lumora
