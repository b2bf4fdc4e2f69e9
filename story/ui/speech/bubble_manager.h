#pragma once
#include <memory>
#include <vector>

#include "story/ui/speech/bubble_parameters.h"
#include "story/ui/views/base_view.h"

// Speech bubbles over the people of a map.
namespace lumora {

class BubbleManager;
class StoryBubbleView;
class Template;
struct IBubbleTarget;

// Makes the bubbles below its object, which covers the screen.
class BubbleFactory final : public Component {
 public:
  StoryBubbleView& GetBubbleView(const ViewServices& services);  // throws when its template has none
  void Describe(Fields& fields) override;

 private:
  std::shared_ptr<Template> storyBubbleSceneObject;
};

// Within a panel: bubbles keep out of its rectangle, from the panel's opening until this is switched off.
class BubbleIgnoreZone final : public Component {
 public:
  void Initialize(BubbleManager& manager);
  Rect GetIgnoreZoneRect() const;  // on the screen
  void Disabled() override;

 private:
  Ref<BubbleManager> bubbleManager;
};

// One for each map scene. It is injected from the container StoryUiContainer.
class BubbleManager : public Alive {
 public:
  static constexpr float PADDING_BETWEEN_IGNORE = 0.01f;  // of the screen

  explicit BubbleManager(ViewServices services) : services(std::move(services)) {}
  void Inject(Injector& needs);

  StoryBubbleView& ShowBubble(IBubbleTarget& target, OpenBubbleParameters parameters);
  // Once a frame, after all updates: each goes to its target, within the screen and out of the zones.
  void LateUpdate();

  void OnPanelOpenHandler(Object& panel);  // finds its zones
  void Subscribe(BubbleIgnoreZone& zone);
  void Unsubscribe(BubbleIgnoreZone& zone);

 private:
  Vec2 KeptOnScreen(Vec2 position, const StoryBubbleView& bubble, Vec2 screen) const;
  Vec2 OutOfZones(Rect place, Vec2 screen) const;

  const ViewServices services;
  Ref<BubbleFactory> bubbleFactory;
  std::vector<Ref<StoryBubbleView>> bubbleList;
  std::vector<Ref<BubbleIgnoreZone>> ignoreZoneList;
  float paddingPercent = 0.01f;
};

}  // namespace lumora
