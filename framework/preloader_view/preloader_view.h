#pragma once
#include <optional>
#include <string>

#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"

namespace lumora {

// Shows an encoded picture file. One that cannot be read is logged, and the old picture stays.
void ShowPicture(Image& image, const std::string& file);

// The screen that shows how the start-up goes on. It stays over all scenes that are loaded meanwhile.
class PreloaderView final : public Component {
 public:
  Ref<Image> backgroundImage;
  Ref<Slider> progressBar;  // from 0 to 100
  Ref<Text> progressBarText;

  void Describe(Fields& fields) override;
  void Created() override;

  void SetBackgroundImage(const std::string& file);
  void SetText(const std::string& text);
  void SetProgressBar(float percent);
  void Destroy();  // with the whole screen, in the next frame: a scene that was just asked for is there by then
};

}  // namespace lumora
