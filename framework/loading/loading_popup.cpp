/*
 * Runs the life of the loading popup, from fading in to fading out. Initialized() prepares the bar
 * and the artwork, Open() fades in, and Opened() then starts the commands or, without them, a
 * timer. Both ways lead to Close(), which puts itself off until minTimeToShow has passed and then
 * fades out. Closed() comes last and reports the closing through BasePopup.
 */
#include "framework/loading/loading_popup.h"

#include <any>

#include "engine/objects/world.h"
#include "engine/time/frame_pace.h"
#include "engine/time/tween.h"

namespace lumora {

void LoadingPopup::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("minTimeToShow", minTimeToShow);
  fields("totalTimeForAllCommands", totalTimeForAllCommands);
  fields("fadeDuration", fadeDuration);
  fields("progressBarWithText", progressBarWithText);
  fields("popupCanvasGroup", popupCanvasGroup);
  fields("loadingScreenParent", loadingScreenParent);
}

void LoadingPopup::Inject(Injector& needs) {
  needs(container);
  needs(asyncProcessor);
  needs(localization);
}

void LoadingPopup::Created() { popupCanvasGroup->alpha = 0; }

void LoadingPopup::Initialized() {
  popupCanvasGroup->alpha = 0;
  loadingCommandSequence = Data().LoadingCommandSequence;
  // The popup can be initialized again, so the artwork of the last showing goes first.
  if (loadingScreen) GetWorld().Destroy(*loadingScreen);
  if (const auto& screen = Data().LoadingScreenTemplate)
    loadingScreen = Instantiate(*container, *screen, loadingScreenParent.Get());
  progressBarWithText->SetProgressBarValue(0);
  progressBarWithText->SetMaxFillAmount(1);
  timeWhenWasShown = GetWorld().clock.real;
  // A sequence without commands is treated as none. This also keeps the division in Follow() from
  // having a total of zero.
  if (loadingCommandSequence && loadingCommandSequence->TotalCommandsCount() > 0) {
    progressBarWithText->SetTotalTime(totalTimeForAllCommands);
    Follow(*loadingCommandSequence);
  } else {
    loadingCommandSequence = nullptr;
    progressBarWithText->SetTotalTime(minTimeToShow);
  }
}

void LoadingPopup::Follow(CommandSequence& sequence) {
  const auto progress = [&sequence] {
    return static_cast<float>(sequence.CurrentCommandsCount()) / static_cast<float>(sequence.TotalCommandsCount());
  };
  Keep(sequence.OnCommandStarted.On([=, this](ICommand& command) {
    progressBarWithText->SetText(localization->GetTranslation(command.Description()));
    progressBarWithText->SetMaxFillAmount(progress());
  }));
  Keep(sequence.OnCommandCompleted.On([=, this](ICommand&) { progressBarWithText->UpdateProgressBar(progress()); }));
  Keep(sequence.OnSequenceCompleted.On([this] {
    // Let go before the fade-out, which needs no hurry.
    hurry = nullptr;
    Close();
  }));
}

void LoadingPopup::Fade(float alpha, void (LoadingPopup::*then)()) {
  // The popup may be gone when the tween ends, hence the Ref that is tested.
  tween::Fade(*popupCanvasGroup, alpha, fadeDuration).OnComplete([self = Ref(*this), then] {
    if (self) ((*self).*then)();
  });
}

void LoadingPopup::Open() { Fade(1, &LoadingPopup::Opened); }

void LoadingPopup::Opened() {
  BasePopup::Open();
  if (loadingCommandSequence) {
    hurry = GetWorld().Use<FramePace>().Hurry();
    loadingCommandSequence->ExecuteCommands();
  } else {
    asyncProcessor->ScheduleSeconds(minTimeToShow, [self = Ref(*this)] {
      if (self) self->Close();
    });
  }
}

void LoadingPopup::Close() {
  // Time counts from Initialized(), fade-in included. With the defaults, commands done at 1 second
  // leave a rest of 2, so the fade-out starts at 3 and ends at 4.
  const double rest = minTimeToShow - (GetWorld().clock.real - timeWhenWasShown);
  if (rest <= 0) return Fade(0, &LoadingPopup::Closed);
  asyncProcessor->ScheduleSeconds(static_cast<float>(rest), [self = Ref(*this)] {
    if (self) self->Close();
  });
}

void LoadingPopup::Reset() {
  progressBarWithText->SetText(localization->GetTranslation("Loading..."));
  progressBarWithText->SetTotalTime(minTimeToShow);
  progressBarWithText->SetMaxFillAmount(1);
}

}  // namespace lumora
