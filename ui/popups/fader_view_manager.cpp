#include "ui/popups/fader_view_manager.h"

#include <algorithm>

#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"

namespace lumora {

void FaderViewManager::Created() {
  pattern = GetWorld().Use<Assets>().Load<Template>(FaderTemplate);
  for (size_t i = 0; i < InitialCount; ++i)
    if (FaderView* const fader = Make()) free.emplace_back(fader);
}

FaderView* FaderViewManager::Make() {
  if (!pattern) return nullptr;
  Object& object = Instantiate(*container, *pattern, &Owner());
  object.SetActive(false);
  return object.Get<FaderView>();
}

FaderView* FaderViewManager::Take() {
  // A popup that goes with its scene takes its fader along.
  std::erase_if(free, [](const auto& fader) { return !fader; });
  std::erase_if(faders, [](const Used& used) { return !used.fader; });
  if (free.empty()) return Make();
  FaderView* const fader = free.back().Get();
  free.pop_back();
  return fader;
}

FaderViewManager::Used* FaderViewManager::Find(Object& popup) {
  const auto found =
      std::ranges::find_if(faders, [&](const Used& used) { return used.popup == &popup && !used.isLeaving; });
  if (found != faders.end()) return &*found;
  log::Error(popup.name + " hasn't been registered with FaderViewManager");
  return nullptr;
}

void FaderViewManager::SetFader(Object& popup) {
  FaderView* const fader = Take();
  if (!fader) return ZemblaLogger::LogError("faderView == null");
  fader->Owner().SetParent(&popup);
  fader->Owner().SetSiblingIndex(0);  // behind everything else of the popup
  fader->Owner().SetActive(true);
  fader->PlayIntro();
  if (auto* const view = popup.Get<BasePopup>()) fader->Init(*view);
  faders.push_back({popup, fader});
}

void FaderViewManager::ReParentFader(Object& popup, Object* newParent) {
  Used* const used = Find(popup);
  if (!used || !used->fader) return;
  // It goes on as it was seen until now: no darker than the popup let it be, and behind whatever lies over the popup.
  const size_t layer = popup.Parent() == newParent ? popup.SiblingIndex() : 0;
  if (const auto* group = popup.Get<CanvasGroup>()) used->fader->Dim(group->alpha);
  used->fader->Owner().SetParent(newParent);
  used->fader->Owner().SetSiblingIndex(layer);
}

void FaderViewManager::Disable(Object& popup) {
  Used* const used = Find(popup);
  if (!used) return;
  if (!used->fader) return ZemblaLogger::LogError("popupsFader is null");
  used->isLeaving = true;
  used->fader->Close([this, fader = used->fader] {
    if (fader) Return(*fader);
  });
}

void FaderViewManager::Return(FaderView& fader) {
  fader.Free();
  fader.Owner().SetActive(false);
  fader.Owner().SetParent(&Owner());
  std::erase_if(faders, [&](const Used& used) { return used.fader == &fader; });
  free.emplace_back(fader);
}

}  // namespace lumora
