/*
 * Declares the three nested views of the narratives popup: the popup passes its data to a
 * container view, which fills itself with rows.
 */
#pragma once
#include <memory>
#include <vector>

#include "framework/contracts/story.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"

namespace lumora {

class Image;
class Template;
class Text;

// One row: a picture and a text, which a RowLayout puts side by side.
class NarrativeView final : public Component {
 public:
  void Set(const NarrativeEntity& narrative);
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  Ref<Image> image;
  Ref<Text> text;
  std::shared_ptr<ILocalizationManager> localization;
};

class NarrativeContainerView final : public Component {
 public:
  void Set(const std::vector<Narrative>& narratives, Container& container);
  void Describe(Fields& fields) override;

 private:
  Ref<Object> narrativeContainer;
  // Must carry a NarrativeView, because Set fetches one from each copy it makes.
  std::shared_ptr<Template> narrativeTemplate;
};

class NarrativesPopupView final : public Popup<"NarrativesPopup", std::vector<Narrative>> {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  // The container goes along because the rows are made through it, and a row needs its
  // localization injected before it is set.
  void Initialized() override { narrativeContainerView->Set(Data(), *container); }

  Ref<NarrativeContainerView> narrativeContainerView;
  std::shared_ptr<Container> container;
};

}  // namespace lumora
