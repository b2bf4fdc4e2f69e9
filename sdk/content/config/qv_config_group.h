#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "sdk/content/config/qv_config_variable.h"
#include "sdk/content/config/qv_preparing_config.h"
#include "sdk/core/json/saved_types.h"

namespace lumora {

class BinariesConfigOperator;
class FormulaEvaluator;

// A node with others below it. It reads by paths relative to itself, and always what its tree says now; only the list
// of its children is that of the document it came from. It may be kept for ever.
class QVConfigGroup : public QVConfigVariable, public IQVPreparingVariablesProvider {
 public:
  QVConfigGroup(const RuntimeConfigNode& group, std::shared_ptr<const ConfigTree> tree);
  QVConfigDataType Type() const final { return QVConfigDataType::Group; }

  const RuntimeConfigNode* TryGetRuntimeNode(std::string_view path) const final;
  std::string GetFullPath(std::string_view path) const final;

  QVConfigGroup GetNode(std::string_view path) const;
  std::optional<QVConfigGroup> TryGetNode(std::string_view path) const;
  // Null for the kinds that have no variable.
  std::shared_ptr<QVConfigVariable> GetVariable(std::string_view path) const;
  std::shared_ptr<QVConfigVariable> TryGetVariable(std::string_view path) const;
  FormulaEvaluator GetFormulaEvaluator(std::string_view path) const;
  std::optional<FormulaEvaluator> TryGetFormulaEvaluator(std::string_view path) const;

  const RuntimeConfigGroup& Paths() const { return node; }  // as the document has them
  // --- the children, in their order, without those that a prediction hides
  std::vector<std::shared_ptr<QVConfigVariable>> Variables() const;  // null for the kinds that have none
  std::vector<QVConfigGroup> Groups() const;
  // An object, without files and formulas; ids are numbers or the texts of their GUIDs.
  Json ToJson() const;
  // Fills T's described fields from the values of their names, in any case; the children of a group fill a list.
  template <class T>
  T ToObject() const {
    T value{};
    Fill(FieldTypeOf<T>(), &value);
    return value;
  }
  template <class T>
  std::vector<T> ToList() const {
    return ToObject<std::vector<T>>();
  }

  // --- files: the reads of QVBinaryInfo, by path
  void StartDownloadBinary(std::string_view path, OnBinary onSuccess = {}, OnFail onFail = {}) const;
  bool DeleteBinary(std::string_view path) const;
  QVBinaryStatus GetBinaryAvailability(std::string_view path) const;
  std::optional<QVBinaryStatus> TryGetBinaryAvailability(std::string_view path) const;
  std::string GetBinarySync(std::string_view path) const;
  std::string GetBinaryAsStringSync(std::string_view path) const;
  Json GetBinaryAsJsonSync(std::string_view path) const;
  std::shared_ptr<AssetBundle> GetAssetBundleSync(std::string_view path) const;
  std::optional<std::string> TryGetBinarySync(std::string_view path) const;
  std::optional<std::string> TryGetBinaryAsStringSync(std::string_view path) const;
  std::optional<Json> TryGetBinaryAsJsonSync(std::string_view path) const;
  std::shared_ptr<AssetBundle> TryGetAssetBundleSync(std::string_view path) const;
  void GetBinaryAsync(std::string_view path, OnBinary onSuccess, OnFail onFail = {}) const;
  void GetBinaryAsStringAsync(std::string_view path, OnBinary onSuccess, OnFail onFail = {}) const;
  void GetBinaryAsJsonAsync(std::string_view path, OnBinaryJson onSuccess, OnFail onFail = {}) const;
  void GetAssetBundleAsync(std::string_view path, OnAssetBundle onSuccess, OnFail onFail = {}) const;

 private:
  void Fill(const FieldType& type, void* target) const;
  SdkRuntime* Sdk() const final;
  SdkRuntime& LivingSdk() const;  // throws once it has ended
  BinariesConfigOperator& Binaries() const;
  template <class Result>
  Result Read(Result (BinariesConfigOperator::*read)(const std::string&), std::string_view path) const;
  template <class OnSuccess>
  void Read(void (BinariesConfigOperator::*read)(const std::string&, OnSuccess, OnFail), std::string_view path,
            const OnSuccess& onSuccess, const OnFail& onFail) const;
  std::optional<std::string> TryLocate(std::string_view path) const;
  std::optional<std::string> LocateOrFail(std::string_view path, const OnFail& onFail) const;
  std::vector<const RuntimeConfigNode*> Children() const;

  std::shared_ptr<const ConfigTree> rootTree;
  RuntimeConfigGroup node;
};

}  // namespace lumora
