/*
 * Turns keys into the words that a Text shows, in two separate ways. LocalizedText asks the
 * localization service of its view each time it is enabled or given a new key or arguments.
 * TextTranslator keeps its original text and looks it up in the Language table, again whenever
 * that table is replaced.
 */
#include "story/ui/views/localization.h"

#include "base/log.h"
#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "engine/widgets/text.h"
#include "story/ui/views/base_view.h"

namespace lumora {

std::string LocalizationService::Get(const std::string& key, const std::vector<std::string>& arguments) const {
  return '[' + key + ':' + Join(arguments, "") + ']';
}

void LocalizedText::Describe(Fields& fields) {
  fields("textKey", textKey);
  fields("args", args);
  fields("viewElement", viewElement);
}

void LocalizedText::SetTextKey(std::string key, bool richText) {
  // The arguments set before stay and are used with the new key.
  textKey = std::move(key);
  Refresh(richText);
}

void LocalizedText::SetTextArgs(std::vector<std::string> arguments) {
  args = std::move(arguments);
  Refresh(false);
}

void LocalizedText::Refresh(bool richText) {
  // While it is not working the new values are only stored; Enabled fills the text later.
  if (!IsWorking()) return;
  if (!viewElement) return log::Error("LocalizedText not set up viewElement for " + Owner().name);
  const auto& localization = viewElement->Services().localization;
  // A view can be enabled before its services are injected. UIManager switches it off, injects
  // them and shows it, and that second enabling fills the text.
  if (!localization) return;
  const Ref<Text> label = Owner().Get<Text>();
  label->rich = richText;
  // An empty list takes the call without arguments, which answers the bare key instead of
  // "[key:]".
  label->text = args.empty() ? localization->Get(textKey) : localization->Get(textKey, args);
}

void Language::SetLocalization(std::string culture, std::map<std::string, std::string> table) {
  Culture = std::move(culture);
  strings = std::move(table);
  // Fired last, because the translators read the new table from within this event.
  ChangeLanguageEvent.Fire();
}

std::string Language::Translate(const std::string& text, const std::vector<std::string>& arguments) const {
  if (text.empty()) {
    ZemblaLogger::LogError("Can't translate null or empty string!");
    return "";
  }
  const auto found = strings.find(text);
  // A text missing from the table stands for itself: "Day {0}" with the argument "3" then gives
  // "Day 3".
  const std::string& words = found == strings.end() ? text : found->second;
  return arguments.empty() ? words : Compose(words, arguments);
}

void TextTranslator::Created() { SetText(Ref(Owner().Get<Text>())->text); }

void TextTranslator::Enabled() {
  changes = GetWorld().Use<Language>().ChangeLanguageEvent.On([this] { Refresh(); });
}

void TextTranslator::SetText(std::string text, std::vector<std::string> given) {
  // Kept apart from what is shown, since Refresh overwrites the label and a translation could not
  // be looked up again.
  originText = std::move(text);
  SetArguments(std::move(given));
}

void TextTranslator::SetArguments(std::vector<std::string> given) {
  arguments = std::move(given);
  Refresh();
}

void TextTranslator::Refresh() {
  Ref(Owner().Get<Text>())->text = GetWorld().Use<Language>().Translate(originText, arguments);
}

}  // namespace lumora
