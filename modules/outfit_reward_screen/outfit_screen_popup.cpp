#include "modules/outfit_reward_screen/outfit_screen_popup.h"

#include <utility>

#include "engine/animation/animator.h"
#include "engine/animation/rehearsal.h"
#include "engine/assets/content_check.h"
#include "engine/widgets/controls.h"

namespace lumora {

static constexpr const char *FlyoffTrigger = "Flyoff", *OutroTrigger = "Outro", *OutroState = "Outro";

void OutfitScreenPopup::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("previewInstance", previewInstance);
  fields("onApplyClicked", onApplyClicked);
  fields("onRejectClicked", onRejectClicked);
  fields("title", title);
  fields("animator", animator);
}

void OutfitScreenPopup::CheckContent(ContentCheck& check) const {
  if (!previewInstance || !onApplyClicked || !onRejectClicked || !title) check.Refuse(*this, "it lacks a reference");
  for (const char* const trigger : {FlyoffTrigger, OutroTrigger})
    if (!Rehearsal(animator).Then({trigger}).RestsIn(OutroState))
      check.Refuse(*this, std::string("its animator does not rest in \"Outro\" after \"") + trigger + '"');
}

void OutfitScreenPopup::Created() {
  Keep(onApplyClicked->onClick.On([this] { Choose(true); }));
  Keep(onRejectClicked->onClick.On([this] { Choose(false); }));
}

void OutfitScreenPopup::Initialized() {
  choiceMade = false;
  choiceCallback = Data().ChoiceCallback;
  title->text = Data().RewardText;
  Call(Data().InitializationCallback, *previewInstance);
}

void OutfitScreenPopup::Choose(bool apply) {
  if (std::exchange(choiceMade, true)) return;
  Call(std::exchange(choiceCallback, nullptr), apply);
  animator->SetTrigger(apply ? FlyoffTrigger : OutroTrigger);
  Run([this] { return CloseAfterOutro(); });
}

Routine OutfitScreenPopup::CloseAfterOutro() {
  for (StateInfo state = animator->State(); !state.Is(OutroState) || state.time < 1; state = animator->State())
    co_await NextFrame();
  Close();
}

}  // namespace lumora
