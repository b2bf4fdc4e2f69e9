#include "modules/gameplay_tutorials/tutorial_popup.h"

#include "base/log.h"
#include "engine/draw/texture.h"
#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "engine/video/video.h"
#include "engine/widgets/image.h"
#include "engine/widgets/layout.h"
#include "engine/widgets/text.h"
#include "modules/gameplay_tutorials/tutorial_demo.h"

namespace lumora {

void OndrelleGameplayTutorialPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("titleText", titleText);
  fields("descriptionText", descriptionText);
  fields("videoPlayer", videoPlayer);
  fields("videoTutorialImage", videoTutorialImage);
  fields("image", image);
  fields("demoTemplate", demoTemplate);
}

void OndrelleGameplayTutorialPopupView::Inject(Injector& needs) {
  needs(diContainer);
  needs(localization);
}

void OndrelleGameplayTutorialPopupView::Initialized() {
  const TutorialPopupData& tutorial = Data();
  titleText->text = localization->GetTranslation(tutorial.Title);
  descriptionText->text = localization->GetTranslation(tutorial.Description);

  const auto videoTexture = std::make_shared<Texture>(tutorial.Clip->Width() & ~1, tutorial.Clip->Height() & ~1);
  videoTexture->shrinks = false;
  videoPlayer->clip = tutorial.Clip;
  videoPlayer->targetTexture = videoTutorialImage->texture = videoTexture;

  log::Guarded([this] { StartDemo(); });
}

void OndrelleGameplayTutorialPopupView::StartDemo() {
  image->texture = nullptr;
  demo = TutorialDemo::Begin(*diContainer, *demoTemplate, Data().Field, Data().Actions);
  image->texture = demo->Picture();
  image->Owner().Get<AspectFitter>()->aspect = static_cast<float>(image->texture->Width()) / image->texture->Height();
}

void OndrelleGameplayTutorialPopupView::StopDemo() {
  if (demo) demo->isPlayingTutorial = false;
}

void OndrelleGameplayTutorialPopupView::Hide() {
  Popup::Hide();
  StopDemo();
}

void OndrelleGameplayTutorialPopupView::Close() {
  StopDemo();
  Popup::Close();
}

void OndrelleGameplayTutorialPopupView::Reset() {
  videoPlayer->Stop();
  videoPlayer->targetTexture = videoTutorialImage->texture = nullptr;
}

}  // namespace lumora
