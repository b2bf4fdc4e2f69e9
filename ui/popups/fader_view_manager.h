#pragma once
#include <memory>
#include <vector>

#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "ui/popups/fader_view.h"

namespace lumora {

// One fader for each popup on screen. Those that nobody needs wait below its own object.
class FaderViewManager final : public Component {
 public:
  static constexpr const char* ObjectName = "FaderViewManager";
  static constexpr const char* FaderTemplate = "PopupsFader";  // a built-in resource
  static constexpr size_t InitialCount = 4;

  void Inject(Injector& needs) override { needs(container); }
  void Created() override;
  void Describe(Fields&) override {}

  void SetFader(Object& popup);
  void ReParentFader(Object& popup, Object* newParent);
  void Disable(Object& popup);  // it fades out where it is

 private:
  struct Used {
    Ref<Object> popup;
    Ref<FaderView> fader;
    bool isLeaving = false;
  };
  FaderView* Take();
  FaderView* Make();
  Used* Find(Object& popup);
  void Return(FaderView& fader);

  std::shared_ptr<Container> container;
  std::shared_ptr<Template> pattern;
  std::vector<Ref<FaderView>> free;
  std::vector<Used> faders;
};

}  // namespace lumora
