#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string_view>

#include "sdk/content/config/config_variables_provider.h"

namespace lumora {

class QVFlow;
class SdkRuntime;
struct QVInventoryItem;
struct QVPackage;
struct SpeedConfig;

// Beside the values, what their ids name. Get throws QVNotFoundValueException for an id that names nothing.
class IQVPreparingVariablesProvider : public IConfigVariablesProvider {
 public:
  std::shared_ptr<QVFlow> GetFlow(std::string_view path) const;
  std::shared_ptr<QVFlow> TryGetFlow(std::string_view path) const;
  std::shared_ptr<const QVInventoryItem> GetItem(std::string_view path) const;
  std::shared_ptr<const QVInventoryItem> TryGetItem(std::string_view path) const;
  QVPackage GetPackage(std::string_view path) const;
  std::optional<QVPackage> TryGetPackage(std::string_view path) const;

 protected:
  virtual SdkRuntime* Sdk() const = 0;  // without one, the reads above answer nothing
};

// A configuration that was downloaded and is about to be applied, as it is written: nothing overrides it, and no kind
// of number stands in for another. Its flows, items and packages answer only once the SDK is initialised. It is for the
// length of one check, and must not outlive its document.
class QVPreparingConfig final : public IQVPreparingVariablesProvider {
 public:
  explicit QVPreparingConfig(const SpeedConfig& document) : document(document) {}
  QVPreparingConfig(const QVPreparingConfig&) = delete;
  const RuntimeConfigNode* TryGetRuntimeNode(std::string_view path) const override;

 private:
  bool ConvertsNumbers() const override { return false; }
  SdkRuntime* Sdk() const override;
  const SpeedConfig& document;
};

using ConfigAvailabilityCheck = std::function<bool(const QVPreparingConfig&)>;

}  // namespace lumora
