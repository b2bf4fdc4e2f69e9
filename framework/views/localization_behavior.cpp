#include "framework/views/localization_behavior.h"

#include <unicode/bytestream.h>
#include <unicode/casemap.h>
#include <unicode/stringoptions.h>

#include "engine/device/device.h"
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
  target->text = appliedText.emplace(std::move(text));
}

std::string Modify(std::string text, TermModification how) {
  using enum TermModification;
  if (how == DontModify) return text;
  const char* const language = Device::Current().language.c_str();
  std::string modified;
  icu::StringByteSink sink(&modified);
  UErrorCode status = U_ZERO_ERROR;
  if (how == ToUpper) {
    icu::CaseMap::utf8ToUpper(language, 0, text, sink, nullptr, status);
  } else if (how == ToLower) {
    icu::CaseMap::utf8ToLower(language, 0, text, sink, nullptr, status);
  } else {
    const uint32_t asOneWord = U_TITLECASE_WHOLE_STRING | U_TITLECASE_NO_BREAK_ADJUSTMENT;
    icu::CaseMap::utf8ToTitle(language, how == ToUpperFirst ? asOneWord : 0, nullptr, text, sink, nullptr, status);
  }
  return U_SUCCESS(status) ? modified : text;
}

}  // namespace lumora
