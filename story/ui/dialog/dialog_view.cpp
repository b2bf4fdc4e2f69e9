/*
 * Runs the stage of a dialog: letter box, split screen, portraits, message box and text. The Setup
 * methods store what the next line needs; ShowDialog() then runs ShowMessage(), which opens the
 * stage if necessary, moves the box to the speaker, prints, waits for a tap and ends or closes.
 * One `routine` holds either this or the closing, and a new call stops it at whatever step it has
 * reached. What has to outlive such a stop, such as `isStaged`, `boxSlot` and `messageBoxShowed`,
 * is therefore kept in the view.
 */
#include "story/ui/dialog/dialog_view.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "engine/device/input.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/image.h"
#include "engine/widgets/pointer.h"
#include "engine/widgets/text.h"
#include "framework/contracts/popups.h"
#include "framework/views/ui_utils.h"
#include "story/ui/dialog/character_slots.h"
#include "story/ui/panels/screen_effects.h"
#include "story/ui/views/localization.h"
#include "story/ui/views/view_parts.h"

namespace lumora {
namespace {

// In the order of DialogCharacterSlot, whose value is the index here.
constexpr const char* BoxParameters[CHARECTER_SLOT_COUNT] = {"Show01", "Show02", "Show03", "Show04"};
constexpr float BoxSpeed = 3, SplitScreenMoveBetweenMessages = 0.2f;

// Seconds for which all of a message shows before a tap goes on: whoever taps twice, or just when the last letters
// come, would never read it.
constexpr double TimeToSee = 0.3, TimeToSeeAfterTap = 0.4;

}  // namespace

void DialogView::Describe(Fields& fields) {
  fields("letterBoxShowTime", letterBoxShowTime);
  fields("letterBoxHideTime", letterBoxHideTime);
  fields("CHARECTER_HOLDER_ANIMATION", CHARECTER_HOLDER_ANIMATION);
  fields("characterHideTimeDelay", characterHideTimeDelay);
  fields("charsInFrameSpeed", charsInFrameSpeed);
  fields("characterSlotsView", characterSlotsView);
  fields("letterBoxView", letterBoxView);
  fields("messageAnimationController", messageAnimationController);
  fields("messageViewAnimationController", messageViewAnimationController);
  fields("messageText", messageText);
  fields("splitScreenImage", splitScreenImage);
  fields("splitScreenRectTransform", splitScreenRectTransform);
  fields("skipSceneObject", skipSceneObject);
  fields("mapPart", mapPart);
  fields("OnSplitScreenStartShow", OnSplitScreenStartShow);
  fields("OnSplitScreenStartHide", OnSplitScreenStartHide);
}

void DialogView::CheckContent(ContentCheck& check) const {
  if (!messageViewAnimationController) return check.Refuse(*this, "needs a messageViewAnimationController");
  for (const char* parameter : BoxParameters) messageViewAnimationController->Need(check, parameter);
}

void DialogView::OnCreate() {
  // MoveMessageBox() and HideMessageBox() wait for this flag, so both animations have to report
  // their end.
  Keep(messageViewAnimationController->OnShowComplete.On([this] { messageBoxShowed = true; }));
  Keep(messageViewAnimationController->OnHideComplete.On([this] { messageBoxShowed = false; }));
}

void DialogView::Init() {
  messageAnimationController->speed = BoxSpeed;
  messageText->text.clear();
}

void DialogView::SetupSplitScreenSprite(std::shared_ptr<Sprite> sprite) {
  // Asks before the move below, which leaves `sprite` null.
  splitScreenImage->Owner().SetActive(sprite != nullptr);
  splitScreenImage->sprite = std::move(sprite);
}

// 50 becomes 0.5; 400 becomes 1. Nothing moves until MoveSplitScreen() runs.
void DialogView::SetupTargetSplitPosition(float percents) { targetSplitScreenPosition = Clamp01(percents / 100); }

void DialogView::SetupDialogCharacterInSlot(DialogCharacterSlot slot, bool enabled, CharacterSlotViewModel model) {
  characterSlotsView->SetupCharacterInSlot(slot, enabled, std::move(model));
}

void DialogView::SetupActiveSlot(DialogCharacterSlot slot) { characterSlotsView->activeCharacterSlot = slot; }

void DialogView::SetupMessage(const std::string& key, bool richText) {
  messageText->rich = richText;
  // Held back until Print(), while the line before may still be showing.
  messageToPrint = Services().localization->Get(key);
}

void DialogView::SetupMessageseHandlers(Callback onStart, Callback onEnd) {
  onStartMessage = std::move(onStart);
  onEndMessage = std::move(onEnd);
}

void DialogView::SetupCinematicView(Vec2 size) { letterBoxView->SetupSize(size); }

Rect DialogView::MapPart() const { return UIUtils::RectOnScreen(mapPart ? *mapPart : Owner()); }

void DialogView::ShowDialog() {
  routine.Stop();
  routine = Run([this] { return ShowMessage(); });
}

void DialogView::CloseDialog() {
  routine.Stop();
  // The stopped routine can no longer do this itself.
  SetWaitingForTap(false);
  routine = Run([this] { return Close(); });
}

Routine DialogView::ShowMessage() {
  messageText->text.clear();
  SetWaitingForTap(false);
  characterSlotsView->ShowCharactersInSlots();
  // Also false if an opening was stopped before the letter box was in, or once a closing has begun
  // to clear the stage; then the stage is opened again.
  if (isStaged) {
    MoveSplitScreen(SplitScreenMoveBetweenMessages);
  } else {
    co_await Open();
  }
  // A speaker in the same slot keeps the box where it is. After HideMessageBox() `boxSlot` is
  // empty, so the box always comes back.
  if (boxSlot != characterSlotsView->activeCharacterSlot) co_await MoveMessageBox();
  characterSlotsView->ShowTitles();
  co_await Print();

  // Taps are not looked at during the rest at the end of Print(), so an early one is lost instead
  // of skipping the line.
  SetWaitingForTap(true);
  while (!IsSkipTap()) co_await NextFrame();
  SetWaitingForTap(false);

  // Close() calls `onEndMessage` itself, once the box is gone, so it runs once on either way.
  if (autoClose) {
    co_await Close();
  } else {
    Call(onEndMessage);
  }
  // Must come before the callback: that may call ShowDialog(), which stops `routine` and puts a
  // new one there. Clearing it afterwards would drop the new message.
  routine = {};
  Call(Callback(onCompleteCallback));  // a copy, since it may set up the next message
}

Routine DialogView::Open() {
  active = true;
  // Starts from the edge, wherever the last dialog left it.
  if (splitScreenImage->sprite) SetSplitScreenPosition(0);
  letterBoxView->ShowLetterBox(letterBoxShowTime);
  co_await Seconds(letterBoxShowTime);
  isStaged = true;
  OnSplitScreenStartShow.Fire();
  MoveSplitScreen(CHARECTER_HOLDER_ANIMATION);
  co_await Seconds(CHARECTER_HOLDER_ANIMATION);
}

Routine DialogView::Close() {
  co_await HideMessageBox();
  // The line counts as ended as soon as the box is gone, before the rest of the stage leaves.
  Call(onEndMessage);
  targetSplitScreenPosition = 0;
  if (std::exchange(isStaged, false)) OnSplitScreenStartHide.Fire();
  MoveSplitScreen(CHARECTER_HOLDER_ANIMATION);
  co_await Seconds(CHARECTER_HOLDER_ANIMATION);
  characterSlotsView->HideCharactersInSlots();
  co_await Seconds(characterHideTimeDelay);
  // Not earlier, since MoveSplitScreen() does nothing without a sprite.
  SetupSplitScreenSprite(nullptr);
  letterBoxView->HideLetterBox(letterBoxHideTime);
  co_await Seconds(letterBoxHideTime);
  active = false;
}

// Slot3 sets "Show03" and clears the other three. Without a slot all four are cleared, which sends
// the box away.
void DialogView::PlaceMessageBox(std::optional<DialogCharacterSlot> slot) {
  boxSlot = slot;
  for (size_t i = 0; i < CHARECTER_SLOT_COUNT; ++i)
    messageAnimationController->SetBool(BoxParameters[i], slot == static_cast<DialogCharacterSlot>(i));
}

Routine DialogView::MoveMessageBox() {
  // The box has to be out before it is sent to another slot; otherwise the flag from its old place
  // would end the wait below at once.
  co_await HideMessageBox();
  PlaceMessageBox(characterSlotsView->activeCharacterSlot);
  while (!messageBoxShowed) co_await NextFrame();
}

Routine DialogView::HideMessageBox() {
  PlaceMessageBox({});
  characterSlotsView->HideTitles();
  while (messageBoxShowed) co_await NextFrame();
}

Routine DialogView::Print() {
  Call(onStartMessage);
  messageText->text = messageToPrint;
  // Counted after the text is set. A text without letters skips the loop and just rests.
  const int count = static_cast<int>(messageText->Letters().size());
  double rest = TimeToSee;
  for (int revealed = 0; revealed < count;) {
    // At least one, or a speed of 0 would never end the loop. With 3 a frame, 7 letters go 3, 6, 9
    // and take three frames.
    revealed += std::max(charsInFrameSpeed, 1);
    if (IsSkipTap()) {
      revealed = count;
      // Longer than the usual rest, as the second half of a double tap is likely to follow.
      rest = TimeToSeeAfterTap;
    }
    messageText->visibleLetters = revealed;
    co_await NextFrame();
  }
  co_await Seconds(rest);
}

void DialogView::SetWaitingForTap(bool waits) {
  isWaitingForTap = waits;
  skipSceneObject->SetActive(waits);
}

// True in the frame in which a finger goes down, if at least one touch counts. A touch on nothing
// counts too; one whose topmost hit belongs to a popup does not.
bool DialogView::IsSkipTap() const {
  return !LockInput && std::ranges::any_of(GetWorld().Use<Input>().Touches(), [this](const Touch& touch) {
    if (!touch.WentDown() || UIUtils::IsOnTestersWindow(GetWorld(), touch.position)) return false;
    const auto hits = GetWorld().Use<Ui>().HitsAt(touch.position);
    return hits.empty() || !hits.front().object->InParents<BasePopup>();  // it lies over the words
  });
}

void DialogView::MoveSplitScreen(float seconds) {
  if (!splitScreenImage->sprite) return;
  // Two moves at once would both write the position.
  splitScreenMove.Stop();
  // Starts from where the split screen is now, so a move that was cut short goes on without a
  // jump. The target is read at every step: from 0 to 0.5, half the time gives 0.25.
  splitScreenMove = Run([this, seconds, start = currentSplitScreenPosition] {
    return Progress(GetWorld().clock, seconds, [this, start](float done) {
      SetSplitScreenPosition(Lerp(start, targetSplitScreenPosition, done));
    });
  });
}

void DialogView::SetSplitScreenPosition(float position) {
  currentSplitScreenPosition = position;
  // 0 is the resting place and 1 the full width to the left; the height stays as it is.
  splitScreenRectTransform->SetAnchoredPosition(
      {position * -CANVAS_SPLIT_WIDTH, splitScreenRectTransform->GetPlace().position.y});
}

}  // namespace lumora
