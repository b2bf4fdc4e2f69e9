#pragma once
#include <memory>
#include <optional>
#include <string>

#include "engine/widgets/text.h"
#include "framework/contracts/views.h"

namespace lumora {

enum class TermModification { DontModify, ToUpper, ToLower, ToUpperFirst, ToTitle };
template <>
inline constexpr std::string_view EnumNames<TermModification>[] = {"DontModify", "ToUpper", "ToLower", "ToUpperFirst",
                                                                   "ToTitle"};

// Keeps the Text on its object in the player's language. Unused in this game.
class LocalizationBehavior final : public Component {
 public:
  std::string term;
  bool localizeOnAwake = true;
  bool allowLocalizedParameters = true;
  lumora::TermModification termModification = lumora::TermModification::DontModify;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void Enabled() override { UpdateText(); }
  void UpdateText();

 private:
  std::shared_ptr<ILocalizationManager> localizationManager;
  std::optional<std::string> appliedText;  // none yet
};

// For the letters of every script, by the rules of the device's language.
std::string Modify(std::string text, TermModification how);

}  // namespace lumora
