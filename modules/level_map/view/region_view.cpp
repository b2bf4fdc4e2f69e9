#include "modules/level_map/view/region_view.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/time/tween.h"
#include "engine/widgets/layout.h"
#include "engine/widgets/scroll_view.h"

namespace lumora {

void RegionView::Describe(Fields& fields) {
  fields("label", label);
  fields("regionName", regionName);
  fields("picture", picture);
  fields("pictures", pictures);
  fields("lock", lock);
  fields("check", check);
  fields("button", button);
  fields("levels", levels);
  fields("completionAnimation", completionAnimation);
  fields.Operation("ClickHandler", &RegionView::ClickHandler);
  fields.Operation("RequestLevels", &RegionView::RequestLevels);
}

void RegionView::Inject(Injector& needs) {
  needs(container);
  needs(signalBus);
  needs(popupManager);
  needs(localization);
  needs(regions);
}

void RegionView::Set(RegionViewEntity region) {
  entity = std::move(region);
  if (entity.RegionStatus == RegionStatus::JustCompleted) OnRegionCompleted();
  if (label)
    label->text = localization->GetTranslation(label->term) + std::to_string(entity.MapRegionConfigEntity->Index);
  if (picture && !pictures.empty())
    picture->sprite =
        pictures[static_cast<size_t>(std::max(entity.MapRegionConfigEntity->Index, 1) - 1) % pictures.size()];
  if (lock) lock->SetActive(entity.RegionStatus == RegionStatus::None);
  if (check) check->SetActive(entity.RegionStatus == RegionStatus::Completed);
  if (regionName) regionName->text = localization->GetTranslation(entity.MapRegionConfigEntity->Name);
}

void RegionView::RequestLevels() { signalBus->Fire(SeparatedMapRequestSignal{entity.MapRegionConfigEntity->LevelIds}); }

void RegionView::OnRegionCompleted() {
  Run([this] { return Celebrate(); });
}

bool RegionView::IsAnyCelebrating() const {
  return std::ranges::any_of(GetWorld().All<RegionView>(), &RegionView::isCelebrating);
}

Routine RegionView::Celebrate() {
  constexpr float Fading = 0.5f;
  constexpr double Showing = 1;
  co_await Until([this] { return !popupManager->IsPopups() && !IsAnyCelebrating(); });
  if (entity.AfterCelebration) regions->SetStatus(entity.MapRegionConfigEntity->Index, *entity.AfterCelebration);
  if (!completionAnimation) co_return;
  isCelebrating = true;
  Object& effect = Instantiate(*container, *completionAnimation, &Owner());
  if (Text* const text = effect.InChildren<Text>()) {
    text->color.a = 0;
    Tween words = GetWorld().Use<Tweens>().Timeline();
    words.Append(tween::Fade(*text, 1, Fading));
    words.Insert(Fading + Showing, tween::Fade(*text, 0, Fading));
    words.LivesWith(*text).Unscaled();
    co_await Done(words);
  }
  GetWorld().DestroyNow(effect);
  isCelebrating = false;
}

void RegionView::CheckContent(ContentCheck& check) const {
  if (!button) return;
  const auto& calls = button->onClick.bound.calls;
  const auto handler = std::ranges::find(calls, "ClickHandler", &BoundCalls::BoundCall::operation);
  if (std::find_if(handler, calls.end(), [](const auto& call) { return call.operation == "RequestLevels"; }) ==
      calls.end())
    check.Refuse(*this, "its button must call ClickHandler, and then RequestLevels");
}

void ScrollToRegion(Object& list, int playedRegion) {
  const RegionView* seen = nullptr;
  int importance = 0;
  for (const RegionView* region : list.All<RegionView>()) {
    const RegionStatus status = region->Entity().RegionStatus;
    const bool wasPlayed = region->Entity().MapRegionConfigEntity->Index == playedRegion;
    const int own = status == RegionStatus::JustCompleted ? 3 : wasPlayed ? 2 : 1;
    if (status != RegionStatus::None && own >= importance) seen = region, importance = own;
  }
  auto* const area = list.InChildren<ScrollView>();
  if (!seen || !area) return;
  RebuildLayout(list);
  const float height = area->viewport->GetRect().height, hidden = area->content->GetRect().height - height;
  if (hidden <= 0) return;
  const float middle = -area->content->ToLocal(seen->Owner().Position()).y;  // from the upper end
  area->SetPosition({0, 1 - std::clamp((middle - height / 2) / hidden, 0.0f, 1.0f)});
}

}  // namespace lumora
