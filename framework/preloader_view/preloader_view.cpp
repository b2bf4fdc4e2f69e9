#include "framework/preloader_view/preloader_view.h"

#include "base/log.h"
#include "engine/objects/world.h"

namespace lumora {

void ShowPicture(Image& image, const std::string& file) {
  if (file.empty()) return;
  try {
    image.sprite = std::make_shared<Sprite>(Texture::DecodeLater(file));
  } catch (const std::exception& error) {
    log::Error(std::string("Cannot show a picture: ") + error.what());
  }
}

void PreloaderView::Describe(Fields& fields) {
  fields("backgroundImage", backgroundImage);
  fields("progressBar", progressBar);
  fields("progressBarText", progressBarText);
}

void PreloaderView::Created() { GetWorld().MoveToScene(Owner().Root(), GetWorld().PersistentScene()); }

void PreloaderView::SetBackgroundImage(const std::string& file) {
  if (!backgroundImage) return;
  ShowPicture(*backgroundImage, file);
  if (backgroundImage->sprite) backgroundImage->sprite->texture->PixelsForNow();  // the first frame shows it
}
void PreloaderView::SetText(const std::string& text) {
  if (progressBarText) progressBarText->text = text;
}
void PreloaderView::SetProgressBar(float percent) {
  if (progressBar) progressBar->value = percent;
}
void PreloaderView::Destroy() {
  Run([this]() -> Routine {
    co_await NextFrame();
    GetWorld().Destroy(Owner().Root());
  });
}

}  // namespace lumora
