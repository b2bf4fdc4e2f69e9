#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/story.h"
#include "story/missions/actions/action_model.h"
#include "story/ui/dialog/dialog_slot.h"
#include "story/ui/speech/bubble_parameters.h"

// What the actions that put something on the screen are to do.
namespace lumora {

class Template;

enum class FadeType { FadeIn /*covers the screen*/, FadeOut };
template <>
inline constexpr std::string_view EnumNames<FadeType>[] = {"FadeIn", "FadeOut"};

struct ScreenFadeActionModel : ActionModel<ScreenFadeActionModel, ActionType::ScreenFade> {
  lumora::FadeType FadeType = lumora::FadeType::FadeIn;
  float FadeTimeInSeconds = 1;
  Color FadeColor{0, 0, 0, 1};  // its alpha does not matter
};

enum class LetterBoxTransitionType { Hide, Show };
template <>
inline constexpr std::string_view EnumNames<LetterBoxTransitionType>[] = {"Hide", "Show"};

struct LetterBoxActionModel : ActionModel<LetterBoxActionModel, ActionType::LetterBox> {
  LetterBoxTransitionType TransitionType = LetterBoxTransitionType::Hide;
  float TransitionTimeInSeconds = 0.3f;
  Vec2 Size{1, 1};  // heights of the top bar and of the bottom bar
};

struct VignetteActionModel : ActionModel<VignetteActionModel, ActionType::Vignette> {
  std::shared_ptr<VignetteViewData> ViewData;
  std::shared_ptr<Template> VignetteSceneObject;
  bool ShouldBeShown = false;
};

struct TextActionModel : ActionModel<TextActionModel, ActionType::Text> {
  lumora::TextEntity TextEntity;
};

struct ShowNotificationActionModel : ActionModel<ShowNotificationActionModel, ActionType::ShowNotification> {
  std::shared_ptr<Template> NotificationTemplate;
  std::shared_ptr<Sprite> BackgroundSprite, IconSprite;  // what is left out stays as in the template
  std::string TitleText, DescriptionText;
  float IdleTimeInSeconds = 1;  // 0: until it is tapped
  std::string OpenUiAlias;      // what a tap opens
};

struct BubbleNpcActionModel : ActionModel<BubbleNpcActionModel, ActionType::BubbleNPC> {
  std::string NPCName;
  lumora::BubbleType BubbleType = lumora::BubbleType::Speech;
  std::string Text;
  bool RichText = false;
  float DurationInSeconds = 4;
  BubblePlacement Placement;
};

struct DialogCommandSlotAnimation {
  int Animation = 0;
  std::string EnterTransition;
  float Duration = 0;
  void Describe(Fields& fields);
};

// Who stands in one slot of a dialog, with which portrait, and what the figure on the map does meanwhile: its
// DialogAnimation, then those of the queue. The last of all loops.
struct DialogCommandSlotModel {
  bool Enabled = false;
  std::string NpcName, NpcSpriteName;

  bool PlayDialogAnimation = false;
  int DialogAnimation = 0;
  std::string EnterTransition;
  float DialogAnimationDelay = 0, DialogAnimationDuration = 0;
  std::vector<DialogCommandSlotAnimation> AnimationQueue;

  std::shared_ptr<Template> SlotTemplate;  // only kept
  void Describe(Fields& fields);
};

struct ShowDialogActionModel : ActionModel<ShowDialogActionModel, ActionType::ShowDialog> {
  std::shared_ptr<Sprite> SplitScreenBackground;
  float SplitScreenPercent = 0;
  std::array<DialogCommandSlotModel, CHARECTER_SLOT_COUNT> Slots;
  DialogCharacterSlot ActiveSlot = DialogCharacterSlot::Slot1;
  std::string Message;
  bool RichText = false;
  BubblePlacement Placement;  // of the bubble over the speaker
  bool Close = false;         // the dialog ends with this line
  Vec2 CinematicView{100, 200};
};

}  // namespace lumora
