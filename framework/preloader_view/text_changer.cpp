#include "framework/preloader_view/text_changer.h"

#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/utilities/lists.h"

namespace lumora {

void TextChanger::Describe(Fields& fields) {
  fields("progressBarText", progressBarText);
  fields("delay", delay);
  fields("options", options);
}

void TextChanger::Inject(Injector& needs) { needs(localization); }

void TextChanger::Enabled() {
  if (options.size() < 2) return;
  Shuffle(options);
  currentIndex = 0;
  ShowNext();
}

void TextChanger::ShowNext() {
  if (progressBarText) progressBarText->text = localization->GetTranslation(options[currentIndex]);
  currentIndex = (currentIndex + 1) % options.size();
  timerTween = GetWorld().Use<Tweens>().Call(delay, [this] { ShowNext(); });
  timerTween.Unscaled();
}

}  // namespace lumora
