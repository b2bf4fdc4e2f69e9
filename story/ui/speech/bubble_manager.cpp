/*
 * Opens bubbles and once a frame gives each a place near its target, inside the screen's margin
 * and clear of the zones that panels enlist. ShowBubble takes a new view from the factory, starts
 * it on its target and lists it. LateUpdate drops what is gone or hiding, then passes each wanted
 * place through KeptOnScreen and OutOfZones before the view gets it. Inject has to come first,
 * since the factory is needed both to open bubbles and to measure the screen.
 */
#include "story/ui/speech/bubble_manager.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/views/ui_utils.h"
#include "story/ui/speech/story_bubble_view.h"

namespace lumora {

void BubbleFactory::Describe(Fields& fields) { fields("storyBubbleSceneObject", storyBubbleSceneObject); }

StoryBubbleView& BubbleFactory::GetBubbleView(const ViewServices& services) {
  const Object& source = storyBubbleSceneObject->Top();
  // Checked on the template, before cloning, so a wrong one leaves no stray copy in the world.
  if (!source.Get<StoryBubbleView>()) throw std::runtime_error(source.name + " does not have StoryBubbleView attached");
  StoryBubbleView& view = *GetWorld().Clone(source, &Owner()).Get<StoryBubbleView>();
  view.InjectServices(services);
  return view;
}

void BubbleIgnoreZone::Initialize(BubbleManager& manager) {
  bubbleManager = manager;
  manager.Subscribe(*this);
}

void BubbleIgnoreZone::Disabled() {
  if (bubbleManager) bubbleManager->Unsubscribe(*this);
}

Rect BubbleIgnoreZone::GetIgnoreZoneRect() const { return UIUtils::RectOnScreen(Owner()); }

void BubbleManager::Inject(Injector& needs) {
  std::shared_ptr<Ref<BubbleFactory>> installed;
  needs(installed);
  bubbleFactory = *installed;
}

void BubbleManager::OnPanelOpenHandler(Object& panel) {
  for (BubbleIgnoreZone* zone : panel.All<BubbleIgnoreZone>()) zone->Initialize(*this);
}

void BubbleManager::Subscribe(BubbleIgnoreZone& zone) {
  // Opening a panel again must not list its zones twice: the length of this list also limits the
  // steps in OutOfZones.
  if (std::ranges::count(ignoreZoneList, &zone, &Ref<BubbleIgnoreZone>::Get) == 0) ignoreZoneList.push_back(zone);
}

void BubbleManager::Unsubscribe(BubbleIgnoreZone& zone) {
  std::erase_if(ignoreZoneList, [&](const auto& listed) { return !listed || listed == &zone; });
}

StoryBubbleView& BubbleManager::ShowBubble(IBubbleTarget& target, OpenBubbleParameters parameters) {
  // Read here because the next call but one moves the parameters away.
  paddingPercent = parameters.Placement.Padding;
  StoryBubbleView& bubble = bubbleFactory->GetBubbleView(services);
  bubble.ShowBubble(target, std::move(parameters));
  bubbleList.push_back(bubble);
  return bubble;
}

void BubbleManager::LateUpdate() {
  std::erase_if(bubbleList, [](const auto& bubble) { return !bubble || bubble->IsHidden(); });
  for (const Ref<StoryBubbleView>& bubble : bubbleList) {
    const Vec2 screen = UIUtils::RectOnScreen(bubbleFactory->Owner()).Size(), size = bubble->GetSize();
    const Vec2 position = KeptOnScreen(bubble->GetTargetPosition(), *bubble, screen);
    bubble->SetPosition(OutOfZones({position.x, position.y, size.x, size.y}, screen));
  }
}

// Of a bubble that is too large, the right and the top edge show.
Vec2 BubbleManager::KeptOnScreen(Vec2 position, const StoryBubbleView& bubble, Vec2 screen) const {
  const Vec2 half = bubble.GetSize() / 2, offset = bubble.GetRootOffset();
  // These limits hold for the bubble's position, not its body's middle, hence the offset is taken
  // off. On a screen 1000 wide with a padding of 0.01, a body 200 wide without offset may stand
  // from 10 + 100 = 110 to 990 - 100 = 890.
  const Vec2 least = screen * paddingPercent + half - offset, most = screen * (1 - paddingPercent) - half - offset;
  return {std::min(std::max(position.x, least.x), most.x), std::min(std::max(position.y, least.y), most.y)};
}

// Always in one direction, that of the screen's middle, so no zone is met twice.
Vec2 BubbleManager::OutOfZones(Rect place, Vec2 screen) const {
  const float towardsX = 1 - (2 * place.x + place.width) / screen.x;
  const float towardsY = 1 - (2 * place.y + place.height) / screen.y;
  const Vec2 gap = screen * PADDING_BETWEEN_IGNORE;
  const auto isInTheWay = [&](const Ref<BubbleIgnoreZone>& zone) {
    return zone && zone->GetIgnoreZoneRect().Overlaps(place);
  };
  for (size_t step = 0; step < ignoreZoneList.size(); ++step) {
    const auto met = std::ranges::find_if(ignoreZoneList, isInTheWay);
    if (met == ignoreZoneList.end()) break;
    const Rect zone = (*met)->GetIgnoreZoneRect();
    // The axis on which the bubble is further from the middle, as a share of the screen, is the
    // one it moves along; a tie goes to the vertical.
    if (std::abs(towardsX) > std::abs(towardsY)) {
      place.x = towardsX > 0 ? zone.x + zone.width + gap.x : zone.x - place.width - gap.x;
    } else {
      place.y = towardsY > 0 ? zone.y + zone.height + gap.y : zone.y - place.height - gap.y;
    }
  }
  return {place.x, place.y};
}

}  // namespace lumora
