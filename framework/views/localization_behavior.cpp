#include "framework/views/localization_behavior.h"

#include <cwctype>

#include "base/text.h"
#include "engine/services/container.h"

namespace lumora {

void LocalizationBehavior::Describe(Fields& fields) {
  fields("term", term);
  fields("localizeOnAwake", localizeOnAwake);
  fields("allowLocalizedParameters", allowLocalizedParameters);
  fields("termModification", termModification);
  fields.Operation("UpdateText", &LocalizationBehavior::UpdateText);
}

void LocalizationBehavior::Inject(Injector& needs) { needs(localizationManager); }

void LocalizationBehavior::Created() {
  Keep(localizationManager->OnLanguageChanged.On([this] { UpdateText(); }));
  if (localizeOnAwake) UpdateText();
}

void LocalizationBehavior::UpdateText() {
  std::string text =
      localizationManager->ApplyLocalizationParams(localizationManager->GetTranslation(term), allowLocalizedParameters);
  text = Modify(std::move(text), termModification);
  Text* const target = Owner().Get<Text>();
  if (!target || text == appliedText) return;
  target->text = appliedText = std::move(text);
}

std::string Modify(std::string text, TermModification how) {
  if (how == TermModification::DontModify) return text;
  std::string modified;
  bool atStart = true;
  for (size_t position = 0; position < text.size();) {
    const auto letter = static_cast<wint_t>(NextLetter(text, position));
    const bool upper = how == TermModification::ToUpper || (how != TermModification::ToLower && atStart);
    AppendLetter(modified, static_cast<char32_t>(upper ? std::towupper(letter) : std::towlower(letter)));
    atStart = how == TermModification::ToTitle && !std::iswalnum(letter) && letter != '\'';
  }
  return modified;
}

}  // namespace lumora
