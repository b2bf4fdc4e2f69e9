/*
 * Fills the narratives popup from the list down to the single row. The container view makes one
 * copy of its template for each narrative, and the row then picks its sprite, its translated text
 * and their order from the narrative's config.
 */
#include "story/ui/narratives/narratives_popup.h"

#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"

namespace lumora {

void NarrativeView::Describe(Fields& fields) {
  fields("image", image);
  fields("text", text);
}

void NarrativeView::Inject(Injector& needs) { needs(localization); }

void NarrativeView::Set(const NarrativeEntity& narrative) {
  const NarrativeAlign align = narrative.Config->Align;
  image->sprite = narrative.Sprite;
  image->SetEnabled(narrative.Sprite != nullptr);
  text->text = localization->GetTranslation(narrative.Config->Description);
  // Text switches the picture's object off and Icon the text's; the other aligns keep both. The
  // object moved to index 0 comes first: the text for TextIcon, the picture otherwise.
  image->Owner().SetActive(align != NarrativeAlign::Text);
  text->Owner().SetActive(align != NarrativeAlign::Icon);
  (align == NarrativeAlign::TextIcon ? text->Owner() : image->Owner()).SetSiblingIndex(0);
}

void NarrativeContainerView::Describe(Fields& fields) {
  fields("narrativeContainer", narrativeContainer);
  fields("narrativeTemplate", narrativeTemplate);
}

void NarrativeContainerView::Set(const std::vector<Narrative>& narratives, Container& container) {
  // Old rows go first, so that a second Set replaces the list instead of adding to it.
  narrativeContainer->DestroyChildren();
  for (const Narrative& narrative : narratives)
    Instantiate(container, *narrativeTemplate, narrativeContainer.Get()).Get<NarrativeView>()->Set(*narrative);
}

void NarrativesPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("narrativeContainerView", narrativeContainerView);
}

void NarrativesPopupView::Inject(Injector& needs) { needs(container); }

}  // namespace lumora
