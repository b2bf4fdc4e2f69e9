#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/widgets/input_field.h"
#include "sdk/content/config/config_tree.h"
#include "sdk/monitoring/list/scroll_data_provider.h"

// The entries of lists that show configurations.
namespace lumora {

class ConfigController;
class SdkRuntime;

// An entry that opens.
class TreeDataContainer : public BaseTreeDataContainer {
 public:
  explicit TreeDataContainer(std::string text) { Text = std::move(text); }
  float GetHeight() const override { return provider->ItemConfigData.ItemHeight; }
  BaseISPoolItem& CreateScrollDataItem(SceneObjectsPool& pool) override;
};

// A text, with lines about what covers the value that it tells.
class TextDataContainer : public DataContainer {
 public:
  explicit TextDataContainer(std::string text, std::vector<std::string> subItems = {})
      : dataStr(std::move(text)), subItems(std::move(subItems)) {}
  float GetHeight() const override { return HeightOf(dataStr, provider->ItemConfigData.TextHeight); }
  BaseISPoolItem& CreateScrollDataItem(SceneObjectsPool& pool) override;

 protected:
  float HeightOf(std::string_view text, float heightOfOneLine) const;  // with the lines below it
  float SubItemsHeight() const;

  std::string dataStr;
  const std::vector<std::string> subItems;
};

// A value of the configuration in force. What testers write there lasts until the next document, or the next start.
class EditableConfigTextDataContainer final : public TextDataContainer {
 public:
  EditableConfigTextDataContainer(ConfigController& config, std::string path, const RuntimeConfigNode& node,
                                  std::vector<std::string> subItems);
  float GetHeight() const override { return HeightOf(ValueText(), provider->ItemConfigData.ItemHeight); }
  BaseISPoolItem& CreateScrollDataItem(SceneObjectsPool& pool) override;

  const std::string& RawValueText() const { return dataStr; }
  std::string ValueText() const;
  bool IsFlag() const { return node.As<RuntimeConfigBool>() != nullptr; }
  EntryKind GetEntryKind() const;
  void SaveEditedValue(const std::string& text);  // nothing changes unless the text reads as the value's kind

 private:
  ConfigController& config;
  const std::string path;
  RuntimeConfigNode node;  // as it was last seen
};

// A group of a tree, and what is in it.
class ConfigTreeDataContainer final : public TreeDataContainer {
 public:
  // With a controller the values can be changed; it owns the tree then.
  ConfigTreeDataContainer(std::string text, std::shared_ptr<const ConfigTree> tree, RuntimeConfigGroup group,
                          ConfigController* editor = nullptr);
  std::vector<std::shared_ptr<DataContainer>> AddChildren() override;

 private:
  std::shared_ptr<DataContainer> Child(const std::string& path, const RuntimeConfigNode& node) const;

  const std::shared_ptr<const ConfigTree> tree;
  const RuntimeConfigGroup group;
  ConfigController* const editor;
};

// The configuration in force, its mutations, and the one that waits.
class ConfigTreeScrollDataProvider final : public BaseInfiniteScrollDataProvider {
 public:
  explicit ConfigTreeScrollDataProvider(SdkRuntime& sdk);
};

}  // namespace lumora
