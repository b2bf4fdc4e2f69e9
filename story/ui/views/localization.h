#pragma once
#include <map>
#include <string>
#include <vector>

#include "base/interface.h"
#include "engine/objects/object.h"

// The story's own two ways from a key to the words that show. Both answer the key so far: write the sentence itself.
namespace lumora {

class BaseView;

struct ILocalization : Interface {
  virtual std::string Get(const std::string& key) const = 0;
  virtual std::string Get(const std::string& key, const std::vector<std::string>& arguments) const = 0;
};

struct LocalizationService final : ILocalization {
  std::string Get(const std::string& key) const override { return key; }
  std::string Get(const std::string& key, const std::vector<std::string>& arguments) const override;  // "[key:ab]"
};

// Fills the Text on its object through the localization of its "viewElement".
class LocalizedText final : public Component {
 public:
  void SetTextKey(std::string key, bool richText = false);
  void SetTextArgs(std::vector<std::string> arguments);

  void Describe(Fields& fields) override;
  void Enabled() override { Refresh(false); }

 private:
  void Refresh(bool richText);

  std::string textKey;
  std::vector<std::string> args;
  Ref<BaseView> viewElement;
};

// A table of translations:  GetWorld().Use<Language>()
class Language {
 public:
  explicit Language(World&) {}

  void SetLocalization(std::string culture, std::map<std::string, std::string> table);
  // The arguments fill "{0}", "{1}" ...
  std::string Translate(const std::string& text, const std::vector<std::string>& arguments = {}) const;

  std::string Culture = "en-US";
  bool DebugMode = false;
  Event<> ChangeLanguageEvent;

 private:
  std::map<std::string, std::string> strings;
};

// Shows the translation of what the Text on its object says at first, and follows the language. Unused in this game.
class TextTranslator final : public Component {
 public:
  void SetText(std::string text, std::vector<std::string> arguments = {});
  void SetArguments(std::vector<std::string> arguments);

  void Created() override;
  void Enabled() override;
  void Disabled() override { changes.End(); }

 private:
  void Refresh();

  std::string originText;
  std::vector<std::string> arguments;
  Subscription changes;
};

}  // namespace lumora
