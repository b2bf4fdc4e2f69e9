#include "modules/level_map/view/level_view.h"

#include "engine/assets/content_check.h"
#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "engine/time/tween.h"
#include "framework/views/buttons.h"
#include "modules/level_map/map_player_profile.h"

namespace lumora {

void LevelView::Describe(Fields& fields) {
  fields("label", label);
  fields("popupId", popupId);
  fields("cameraName", cameraName);
  fields.Operation("OnClick", &LevelView::OnClick);
}

void LevelView::Inject(Injector& needs) {
  popups.Inject(needs);
  needs(popupManager);
  needs(profileManager);
  needs(cameraManager);
}

void LevelView::Created() {
  if (auto* const touched = Owner().Get<SimpleButton>()) Keep(touched->OnTouchDown.On([this] { OnClick(); }));
}

void LevelView::SetLevel(MapLevelViewEntity level) {
  entity = std::move(level);
  if (label) label->text = std::to_string(entity.LevelConfigEntity->Index);
  if (cameraName.empty()) return;
  if (entity.Status == LevelStatus::JustUnlocked) Run([this] { return GlideOnce(); });
  if (entity.Status == LevelStatus::Active || entity.Status == LevelStatus::Passed) PlaceCamera();
}

void LevelView::OnClick() {
  Clicked.Fire(entity);
  if (entity.Status == LevelStatus::None || entity.Status == LevelStatus::Locked) return Refuse();
  popups.OpenAs<PopupWith<MapLevelViewEntity>>(popupId, entity, {.OpenBehaviour = OpenBehaviour::Queue});
}

// It trembles, so that the player knows that he was heard.
void LevelView::Refuse() {
  Tweens& tweens = GetWorld().Use<Tweens>();
  tweens.Kill(Owner());
  Owner().SetLocalScale({1, 1, 1});
  tween::ShakeScale(Owner(), {.seconds = 0.35, .strength = {0.12f, 0.12f, 0}, .vibrato = 12});
}

void LevelView::PlaceCamera() const {
  if (Camera* const camera = cameraManager->FindCamera(cameraName)) camera->Owner().SetPosition(Owner().Position());
}

// The player should see it: nothing moves behind a popup or a loading screen.
Routine LevelView::GlideOnce() {
  constexpr float GlideSeconds = 2;
  co_await Until([this] { return !popupManager->IsPopups(); });
  const std::string index = std::to_string(entity.LevelConfigEntity->BaseLevelConfigEntity.levelId.Index);
  const auto saved = profileManager->GetOrEmpty<MapLevelsPlayerProfileEntity>();
  if (saved->LastShownTransition == index) {
    PlaceCamera();
  } else {
    cameraManager->MoveTo(Owner().Position(), GlideSeconds, {}, cameraName);
    saved->LastShownTransition = index;
    profileManager->Save();
  }
}

void LevelView::CheckContent(ContentCheck& check) const {
  if (!Owner().Get<SimpleButton>()) check.MustCall(*this, "OnClick");
  if (popupId.empty()) check.Refuse(*this, "it needs the id of its popup (popupId)");
}

}  // namespace lumora
