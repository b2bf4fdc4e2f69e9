#pragma once
#include <memory>
#include <optional>
#include <string>

#include "engine/objects/bound_event.h"
#include "story/ui/dialog/dialog_slot.h"
#include "story/ui/views/base_view.h"

namespace lumora {

class Animator;
class ChangeViewAnimationController;
class CharacterSlotsView;
class Image;
class LetterBoxView;
class Text;

// Plays a conversation, one message for each ShowDialog(): the box goes to the speaker and prints; a tap shows the
// rest, and the next one goes on. It stays open between messages. The box's animator shows it at the slot whose
// parameter, "Show01" to "Show04", is set.
class DialogView final : public BaseView {
 public:
  static constexpr float CANVAS_SPLIT_WIDTH = 768;

  void Init();  // once

  // --- for the next message
  void SetupSplitScreenSprite(std::shared_ptr<Sprite> sprite);  // null: there is no split screen
  void SetupTargetSplitPosition(float percents);
  void SetupDialogCharacterInSlot(DialogCharacterSlot slot, bool enabled, CharacterSlotViewModel model);
  void SetupActiveSlot(DialogCharacterSlot slot);
  void SetupMessage(const std::string& key, bool richText);
  void SetupMessageseHandlers(Callback onStart, Callback onEnd);
  void SetupCompleteHandler(Callback onComplete) { onCompleteCallback = std::move(onComplete); }
  void SetupCloseAfterShow(bool closes) { autoClose = closes; }
  void SetupCinematicView(Vec2 size);

  // Each breaks off the other.
  void ShowDialog();   // completes after the tap, or after the closing that follows it
  void CloseDialog();  // ends the message, which never completes

  bool IsOpen() const { return active; }
  bool IsWaitingForTap() const { return isWaitingForTap; }  // all of the message shows
  const std::string& Message() const { return messageToPrint; }
  Rect MapPart() const;    // of the screen, in which people are seen beside the dialog
  bool LockInput = false;  // no tap counts

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void OnCreate() override;
  Routine ShowMessage();
  Routine Open();
  Routine Close();
  Routine MoveMessageBox();
  Routine HideMessageBox();
  Routine Print();
  void PlaceMessageBox(std::optional<DialogCharacterSlot> slot);
  void MoveSplitScreen(float seconds);
  void SetSplitScreenPosition(float position);
  void SetWaitingForTap(bool waits);
  bool IsSkipTap() const;

  // --- of the template; times in seconds
  float letterBoxShowTime = 0.3f, letterBoxHideTime = 0.3f;
  float CHARECTER_HOLDER_ANIMATION = 0.5f;  // of the split screen's slide
  float characterHideTimeDelay = 0.3f;
  int charsInFrameSpeed = 3;
  Ref<CharacterSlotsView> characterSlotsView;
  Ref<LetterBoxView> letterBoxView;
  Ref<Animator> messageAnimationController;
  Ref<ChangeViewAnimationController> messageViewAnimationController;
  Ref<Text> messageText;
  Ref<Image> splitScreenImage;
  Ref<Object> splitScreenRectTransform;
  Ref<Object> skipSceneObject;  // shows while it waits for the tap
  Ref<Object> mapPart;
  BoundEvent<> OnSplitScreenStartShow, OnSplitScreenStartHide;

  std::string messageToPrint;
  Callback onStartMessage, onEndMessage, onCompleteCallback;
  std::optional<DialogCharacterSlot> boxSlot;
  float currentSplitScreenPosition = 0, targetSplitScreenPosition = 0;  // 1: moved by its full width
  bool active = false, autoClose = false, messageBoxShowed = false, isWaitingForTap = false;
  bool isStaged = false;  // between the two events; an opening or closing that was broken off may leave it active
  Routines::Handle routine, splitScreenMove;
};

}  // namespace lumora
