/*
 * Writes configuration values, overrides and participation as marked-up text, and reads typed text
 * back into values. Both IsEditable and ReadValueLike choose by the kind that a value holds, so a
 * new editable kind needs a place in each. Text from documents goes through Literally before it is
 * set between colour tags, so that it cannot change how the row looks.
 */
#include "sdk/monitoring/tabs/config_texts.h"

#include <stdexcept>

#include "base/read_number.h"
#include "base/text.h"
#include "sdk/content/config/qv_config_variable.h"
#include "sdk/monitoring/tabs/shown_value.h"

namespace lumora {
namespace {

// Null when the layer has nothing there, or nothing from that source.
template <class Source>
const Source* SourceOf(const RuntimeConfigNode* node) {
  // The caller may use the node only when this is not null, since valueOf reads it without a
  // check.
  return node && node->Source ? std::get_if<Source>(node->Source.get()) : nullptr;
}

// A visitor whose overload is picked by the kind of the old value; what that value was does not
// matter. It refers to the text, so it must not outlive the call that made it.
struct ValueReader {
  using Value = std::optional<RuntimeConfigValue>;
  const std::string& text;

  template <class Kind, class Inner>
  static Value Of(const std::optional<Inner>& inner) {
    return inner ? Value(Kind{*inner}) : std::nullopt;
  }
  // Blanks around a number are dropped. The number must fit the kind: "5000000000" does not read
  // as a 32-bit integer.
  Value operator()(const RuntimeConfigInt&) const { return Of<RuntimeConfigInt>(ReadNumber<int32_t>(Trim(text))); }
  Value operator()(const RuntimeConfigLong&) const { return Of<RuntimeConfigLong>(ReadNumber<int64_t>(Trim(text))); }
  Value operator()(const RuntimeConfigDouble&) const { return Of<RuntimeConfigDouble>(ReadNumber<double>(Trim(text))); }
  Value operator()(const RuntimeConfigFlowId&) const {
    return Of<RuntimeConfigFlowId>(ReadNumber<int64_t>(Trim(text)));
  }
  Value operator()(const RuntimeConfigItemId&) const { return Of<RuntimeConfigItemId>(Guid::Parse(text)); }
  Value operator()(const RuntimeConfigPackageId&) const { return Of<RuntimeConfigPackageId>(Guid::Parse(text)); }
  // Taken as it is, blanks included; an empty text is a valid value.
  Value operator()(const RuntimeConfigString&) const { return text; }
  Value operator()(const RuntimeConfigBool&) const {
    if (EqualsIgnoreCase(text, "True")) return true;
    if (EqualsIgnoreCase(text, "False")) return false;
    return {};
  }
  Value operator()(const RuntimeConfigDateTime&) const {
    // Milliseconds and offset are required: "2026-01-02T00:00:00.000+00:00" reads, the same
    // without ".000" does not.
    return Of<RuntimeConfigDateTime>(DateTime::Parse(text, "yyyy-MM-ddTHH:mm:ss.fffzzz"));
  }
  // Catches the kinds without an overload of their own, such as formulas. The exact overloads
  // above win over this one.
  Value operator()(const auto&) const { return {}; }
};

}  // namespace

std::string ShortDate(DateTime date) { return date.Text(ShownDay()); }

std::string GetParticipationText(ParticipationEnum participation) {
  switch (participation) {
    case ParticipationEnum::NotDefined:
      return "State:\nnot defined";
    case ParticipationEnum::Participate:
      return "State:\nparticipate";
    case ParticipationEnum::NotParticipate:
      return "State:\nnot participate";
    case ParticipationEnum::NotAvailable:
      return "State:\nnot avaliable";
  }
  // Reached only by a number that is none of the enumerators.
  throw std::out_of_range("p");
}

// What follows a "<" is no tag any more when another one stands in between.
std::string Literally(std::string_view text) {
  std::string shown;
  for (const char letter : text) {
    shown += letter;
    // "<b>" becomes "<<b></b>b>": the empty pair draws nothing, and the first "<" shows as a
    // letter.
    if (letter == '<') shown += "<b></b>";
  }
  return shown;
}

std::string GetValueText(const RuntimeConfigNode& node) {
  // A node without a text for its value gives an empty one.
  return ConfigVariableUtils::GetStringValue(&node).value_or("");
}

std::string GetNodeText(const RuntimeConfigNode& node) {
  // Name and value are made literal together, since either may hold a "<".
  return ' ' + Literally(node.Name + ": " + GetValueText(node));
}

std::vector<std::string> GetOverrideTexts(const ConfigTree& tree, std::string_view path) {
  std::vector<std::string> lines;
  const auto valueOf = [](const RuntimeConfigNode* node) { return Literally(GetValueText(*node)); };
  // The same variable serves each layer in turn, and each line is made before the next lookup. The
  // order is fixed: mutations, experiments, Augury.
  const RuntimeConfigNode* node = tree.TryGetVariableFromMutations(path);
  if (const auto* source = SourceOf<MutationSource>(node))
    lines.push_back(Compose("<color=#008000ff>Mutation Id: {0}; Value: {1}; Segment Id: {2}</color>",
                            {Literally(source->MutationId), valueOf(node), Literally(source->SegmentId)}));
  node = tree.TryGetVariableFromExperiments(path);
  if (const auto* source = SourceOf<ExperimentSource>(node))
    lines.push_back(Compose("<color=#800000ff>Experiment Id: {0}; Value: {1}; Segment Id: {2}; Variant Id: {3}</color>",
                            {std::to_string(source->ExperimentId), valueOf(node), Literally(source->SegmentId),
                             std::to_string(source->VariantId)}));
  node = tree.TryGetVariableFromAugury(path);
  if (const auto* source = SourceOf<AugurySource>(node))
    lines.push_back(Compose("<color=#000080ff>Augury Problem Id: {0}; Value: {1}</color>",
                            {source->AuguryProblemId.Text(), valueOf(node)}));
  return lines;
}

bool IsEditable(const RuntimeConfigValue& value) {
  return std::visit(
      []<class Kind>(const Kind&) {
        // The arithmetic kinds are flags, whole numbers and decimals. Each kind named here needs
        // an overload in ValueReader, or its row would offer an edit that is refused whatever is
        // typed.
        return std::is_arithmetic_v<Kind> || std::same_as<Kind, RuntimeConfigString> ||
               std::same_as<Kind, RuntimeConfigDateTime> || std::same_as<Kind, RuntimeConfigFlowId> ||
               std::same_as<Kind, RuntimeConfigItemId> || std::same_as<Kind, RuntimeConfigPackageId>;
      },
      value);
}

std::optional<RuntimeConfigValue> ReadValueLike(const RuntimeConfigValue& value, const std::string& text) {
  // The old value only selects the reader, so 5 and 7 lead to the same result.
  return std::visit(ValueReader{text}, value);
}

}  // namespace lumora
