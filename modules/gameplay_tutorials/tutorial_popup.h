#pragma once
#include <memory>
#include <string>

#include "framework/contracts/views.h"
#include "framework/popups/popup.h"
#include "puzzle/level/action_script.h"

namespace lumora {

namespace puzzle {
struct Match3Level;
}
class RawImage;
class Template;
class Text;
class TutorialDemo;
class VideoClip;
class VideoPlayer;

struct TutorialPopupData {
  std::string Title, Description;
  std::shared_ptr<VideoClip> Clip;
  std::shared_ptr<puzzle::Match3Level> Field;
  puzzle::Actions Actions;
};

// Tells of something new with two lines, a clip, and a small board that plays itself.
class OndrelleGameplayTutorialPopupView final : public Popup<"OndrelleGamePlayTutorialPopup", TutorialPopupData> {
 public:
  void Hide() override;
  void Close() override;
  void Reset() override;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Disabled() override { StopDemo(); }

 private:
  void Initialized() override;
  void StartDemo();
  void StopDemo();

  Ref<Text> titleText, descriptionText;
  Ref<VideoPlayer> videoPlayer;
  Ref<RawImage> videoTutorialImage, image;  // the second shows the board
  std::shared_ptr<Template> demoTemplate;

  std::shared_ptr<Container> diContainer;
  std::shared_ptr<ILocalizationManager> localization;
  Ref<TutorialDemo> demo;
};

}  // namespace lumora
