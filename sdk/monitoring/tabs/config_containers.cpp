/*
 * Builds the entries of the configuration list and the rows that show them.
 * ConfigTreeScrollDataProvider adds the top entries, and a group makes its children in AddChildren
 * by looking up its paths in the tree or document that it shares. Entries measure their own text,
 * because the list needs a height for each, and fill a row from the pool when one is asked for. An
 * edited value goes from its row to SaveEditedValue, which changes the ConfigController first and
 * the entry's own copy after it.
 */
#include "sdk/monitoring/tabs/config_containers.h"

#include <algorithm>
#include <cmath>

#include "base/text.h"
#include "sdk/content/config/config_controller.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/monitoring/tabs/config_rows.h"
#include "sdk/monitoring/tabs/config_texts.h"
#include "sdk/monitoring/tabs/waiting_documents.h"

namespace lumora {

// --- groups

BaseISPoolItem& TreeDataContainer::CreateScrollDataItem(SceneObjectsPool& pool) {
  ISTreeNodeItem& row = *pool.GetObject<ISTreeNodeItem>();
  row.Set(*this);
  return row;
}

ConfigTreeDataContainer::ConfigTreeDataContainer(std::string text, std::shared_ptr<const ConfigTree> tree,
                                                 RuntimeConfigGroup group, ConfigController* editor)
    : TreeDataContainer(std::move(text)), tree(std::move(tree)), group(std::move(group)), editor(editor) {}

// The tree may have taken in another document since.
std::vector<std::shared_ptr<DataContainer>> ConfigTreeDataContainer::AddChildren() {
  // The paths come from the group as it was copied, the nodes from the tree as it is now. A path
  // that the tree no longer has is left out.
  std::vector<std::shared_ptr<DataContainer>> children;
  for (const std::string& path : group->FlattenedChilds)
    if (const RuntimeConfigNode* node = tree->TryGetVariableFromRawConfig(path)) children.push_back(Child(path, *node));
  return children;
}

std::shared_ptr<DataContainer> ConfigTreeDataContainer::Child(const std::string& path,
                                                              const RuntimeConfigNode& node) const {
  // An inner group passes on the same tree and editor, so values can be changed at any depth or at
  // none.
  if (const auto* inner = node.As<RuntimeConfigGroup>())
    return std::make_shared<ConfigTreeDataContainer>(node.Name, tree, *inner, editor);
  auto overrides = GetOverrideTexts(*tree, path);
  // Kinds that cannot be read back from text, such as formulas, become plain text even with an
  // editor.
  if (editor && IsEditable(node.Value))
    return std::make_shared<EditableConfigTextDataContainer>(*editor, path, node, std::move(overrides));
  return std::make_shared<TextDataContainer>(GetNodeText(node), std::move(overrides));
}

// --- values

namespace {

// Without the tags, which do not show. What looks like one, but is none, is written literally.
float CountLines(std::string_view text, float lettersInLine) {
  // Literally writes "<" as "<<b></b>". The first "<" seems to open a tag, the second proves that
  // it did not and counts it, and the rest are real tags, so the whole counts as one letter.
  float lines = 0, letters = 0;
  bool isInTag = false;
  for (const char letter : text) {
    if (letter == '<' && isInTag) ++letters;
    if (letter == '<') isInTag = true;
    if (!isInTag) ++letters;
    if (letter == '>') isInTag = false;
    if (letter != '\n') continue;
    // An empty line still takes one line. 100 letters at 44 in a line take three.
    lines += std::max(1.0f, std::ceil(letters / lettersInLine));
    letters = 0;
  }
  // The last line has no line break behind it, so it is added here; an empty text gives 1.
  return lines + std::max(1.0f, std::ceil(letters / lettersInLine));
}

}  // namespace

// A long text takes as many lines as it needs.
float TextDataContainer::HeightOf(std::string_view text, float heightOfOneLine) const {
  // An indented entry has less room: a Shift of 190 takes ten letters off the 44. The floor of ten
  // keeps the divisor positive however deep the entry lies.
  constexpr float LettersInRow = 44, LetterWidth = 19, LineHeight = 42;
  const float lines = CountLines(text, std::max(10.0f, LettersInRow - Shift / LetterWidth));
  // The given height already holds the first line, so only further ones add to it: three lines add
  // 84.
  return heightOfOneLine + (lines - 1) * LineHeight + SubItemsHeight();
}

float TextDataContainer::SubItemsHeight() const {
  // The smaller letters of these lines let more of them fit in a row than in the text above.
  constexpr float LettersInRow = 52, LetterWidth = 16, LineHeight = 36;
  float height = 0;
  for (const std::string& subItem : subItems) {
    const float lines = CountLines(subItem, std::max(10.0f, LettersInRow - Shift / LetterWidth));
    // Each text takes at least the configured height, and more when it wraps: three lines need
    // 108. Without any the sum stays 0.
    height += std::max(provider->ItemConfigData.SubItemHeight, lines * LineHeight);
  }
  return height;
}

BaseISPoolItem& TextDataContainer::CreateScrollDataItem(SceneObjectsPool& pool) {
  TreeTextItem& row = *pool.GetObject<TreeTextItem>();
  // The row gets the same height for its smaller lines that HeightOf counted, so both must come
  // from SubItemsHeight.
  row.SetValue(dataStr, subItems, SubItemsHeight());
  return row;
}

EditableConfigTextDataContainer::EditableConfigTextDataContainer(ConfigController& config, std::string path,
                                                                 const RuntimeConfigNode& node,
                                                                 std::vector<std::string> subItems)
    : TextDataContainer(GetValueText(node), std::move(subItems)), config(config), path(std::move(path)), node(node) {}

BaseISPoolItem& EditableConfigTextDataContainer::CreateScrollDataItem(SceneObjectsPool& pool) {
  TreeEditableTextItem& row = *pool.GetObject<TreeEditableTextItem>();
  // Taken from the value again, so a spelling such as "007" gives way to "7" when the entry fills
  // a row anew.
  dataStr = GetValueText(node);
  row.NameText->text = ' ' + node.Name + ": ";
  row.SetValue(ValueText(), subItems, SubItemsHeight());
  return row;
}

std::string EditableConfigTextDataContainer::ValueText() const {
  // The value is made literal before the colour goes around it; the other way round the colour
  // tags would show as text.
  return "<color=blue>" + Literally(dataStr) + "</color>";
}

// Tells the input field which letters to expect. It narrows the typing only; ReadValueLike still
// decides whether the text is taken.
EntryKind EditableConfigTextDataContainer::GetEntryKind() const {
  if (node.As<RuntimeConfigInt>() || node.As<RuntimeConfigLong>() || node.As<RuntimeConfigFlowId>())
    return EntryKind::Integer;
  return node.As<RuntimeConfigDouble>() ? EntryKind::Decimal : EntryKind::Any;
}

void EditableConfigTextDataContainer::SaveEditedValue(const std::string& text) {
  const auto value = ReadValueLike(node.Value, text);
  // Both checks come before anything is stored, so a refused text leaves the entry as it was:
  // "7.5" for a whole number does not read, and the controller can turn down a value that does.
  if (!value || !config.ChangeValue(path, *value)) return;
  node.Value = *value;
  // Keeps the text as it was typed, which the row shows right after saving.
  dataStr = text;
  // The new text may wrap into more or fewer lines than the old one, which moves the entries
  // below.
  provider->UpdateHeights();
}

// --- the whole list

namespace {

// Those of the document that waits. Nothing covers or changes them.
class PreparingTreeDataContainer final : public TreeDataContainer {
 public:
  // Shares the document, so that inner groups can still be opened after the provider's constructor
  // has returned.
  PreparingTreeDataContainer(std::string text, std::shared_ptr<const SpeedConfig> document, RuntimeConfigGroup group)
      : TreeDataContainer(std::move(text)), document(std::move(document)), group(std::move(group)) {}

  std::vector<std::shared_ptr<DataContainer>> AddChildren() override {
    std::vector<std::shared_ptr<DataContainer>> children;
    for (const std::string& path : group->FlattenedChilds) {
      const RuntimeConfigNode* node = document->ConfigNodes.Find(path);
      if (!node) continue;
      if (const auto* inner = node->As<RuntimeConfigGroup>())
        children.push_back(std::make_shared<PreparingTreeDataContainer>(node->Name, document, *inner));
      else
        children.push_back(std::make_shared<TextDataContainer>(GetNodeText(*node)));
    }
    return children;
  }

 private:
  const std::shared_ptr<const SpeedConfig> document;
  const RuntimeConfigGroup group;
};

class MutationTreeDataContainer final : public TreeDataContainer {
 public:
  explicit MutationTreeDataContainer(std::shared_ptr<const ConfigTree> tree)
      : TreeDataContainer("Mutations"), tree(std::move(tree)) {}

  std::vector<std::shared_ptr<DataContainer>> AddChildren() override {
    std::vector<std::shared_ptr<DataContainer>> children;
    for (const RuntimeMutation& mutation : tree->Mutations().Mutations()) {
      // The first active segment is the one named. A mutation "A" with the active segment "B"
      // reads "A (active segment = B)" in green; without one its name stands alone, uncoloured.
      const auto active = std::ranges::find_if(mutation.Segments, &RuntimeMutationSegment::IsActive);
      children.push_back(std::make_shared<TextDataContainer>(
          active == mutation.Segments.end()
              ? Literally(mutation.Name)
              : "<color=#008000ff>" + Literally(mutation.Name + " (active segment = " + active->Name) + ")</color>"));
    }
    return children;
  }

 private:
  const std::shared_ptr<const ConfigTree> tree;
};

}  // namespace

ConfigTreeScrollDataProvider::ConfigTreeScrollDataProvider(SdkRuntime& sdk) {
  auto& config = sdk.Get<ConfigController>();
  // Shared ownership keeps the tree alive for as long as an entry refers to it.
  const auto tree = config.CurrentConfig().shared_from_this();
  const auto addText = [this](std::string text) { Add(std::make_shared<TextDataContainer>(std::move(text))); };
  const auto addDate = [&](DateTime date) { addText("<color=#800080ff>Updated At: " + ShortDate(date) + "</color>"); };

  addText(Compose("<color=#008000ff>Config Version: {0}</color>", {std::to_string(tree->Version())}));
  addDate(tree->UpdatedAt());
  // Without mutations there is no heading that would open to nothing.
  if (!tree->Mutations().Mutations().empty()) Add(std::make_shared<MutationTreeDataContainer>(tree));
  Add(std::make_shared<ConfigTreeDataContainer>("Config", tree, config.GetRootGroup().Paths(), &config));

  if (!config.PreparingConfigDownloaded()) return;
  const auto waiting = ReadWaitingDocument(sdk, FileSource::Config, 0, SpeedConfig::Parse);
  // The document may fail to be read although one was reported; the list then ends with the
  // configuration in force.
  if (!waiting) return;
  addText(Compose("<color=#008000ff>Preparing config Version: {0}</color>", {std::to_string(waiting->Version)}));
  addDate(waiting->UpdatedAt);
  // Moves the document out of waiting, so its version and date have to be read before this.
  const auto document = std::make_shared<const SpeedConfig>(std::move(*waiting));
  Add(std::make_shared<PreparingTreeDataContainer>("Preparing", document, *document->Root.As<RuntimeConfigGroup>()));
}

}  // namespace lumora
