#pragma once
#include <memory>

#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "engine/widgets/canvas.h"
#include "framework/commands/command_sequence.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"
#include "framework/views/progress_bar.h"

namespace lumora {

struct LoadingPopupViewEntity {
  std::shared_ptr<lumora::LoadingCommandSequence> LoadingCommandSequence;
  std::shared_ptr<Template> LoadingScreenTemplate;  // may be missing
};

// Covers everything while its commands run. It closes by itself when they are done, but never sooner than a player can
// see what it is.
class LoadingPopup final : public Popup<"LoadingPopup", LoadingPopupViewEntity> {
 public:
  float minTimeToShow = 3;             // seconds
  float totalTimeForAllCommands = 30;  // in which the bar would fill by itself
  float fadeDuration = 1;
  Ref<ProgressBarWithTextBase> progressBarWithText;
  Ref<CanvasGroup> popupCanvasGroup;
  Ref<Object> loadingScreenParent;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void Open() override;
  void Close() override;
  void Reset() override;
  bool CoversAll() const override { return true; }
  void CheckContent(ContentCheck&) const override {}  // it closes by itself

 private:
  void Initialized() override;
  void Follow(CommandSequence& sequence);
  void Fade(float alpha, void (LoadingPopup::*then)());
  void Opened();
  void Closed() { BasePopup::Close(); }

  std::shared_ptr<Container> container;
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<LoadingCommandSequence> loadingCommandSequence;
  double timeWhenWasShown = 0;  // on the frames' clock, which nobody can set
  Ref<Object> loadingScreen;
  std::shared_ptr<const void> hurry;  // while commands are left
};

}  // namespace lumora
