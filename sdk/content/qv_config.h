#pragma once
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "base/json.h"

// The configuration tree. Until the SDK downloads one, it is the document that the game brings along.
namespace lumora {
inline namespace stand_in {

// A file that the configuration refers to.
struct QVBinaryInfo {
  std::string Name;
  uint32_t Version = 0;
  std::string Location;  // where it is stored; the last part, after a slash, is its version
};

// A node with others below it. Keeps the tree it is from.
class QVConfigGroup {
 public:
  QVConfigGroup(std::string name, std::shared_ptr<const Json> node) : name(std::move(name)), node(std::move(node)) {}

  const std::string& Name() const { return name; }
  const Json& Value() const { return *node; }
  // Paths are dotted. Only groups answer here.
  std::optional<QVConfigGroup> TryGetNode(std::string_view path) const;
  std::optional<std::string> TryGetString(std::string_view path) const;
  std::vector<QVConfigGroup> Groups() const;  // the nodes below that are groups, in their order
  // A file and its content, if it is there already. In the tree that the game brings along, the text of a JSON file
  // stands at its place.
  std::optional<QVBinaryInfo> TryGetBinaryInfo(std::string_view path) const;
  std::optional<std::string> TryGetBinarySync(std::string_view path) const;
  // A remote file, by exactly one of the callbacks.
  void GetBinaryAsync(std::string_view path, std::function<void(std::string bytes)> success,
                      std::function<void(const std::exception&)> failure) const;

 private:
  std::shared_ptr<const Json> Find(std::string_view path) const;
  std::string name;
  std::shared_ptr<const Json> node;
};

// A configuration that was downloaded and is about to be applied.
struct QVPreparingConfig : QVConfigGroup {
  using QVConfigGroup::QVConfigGroup;
};

// Where the files of the tree are kept. There are none until the SDK downloads them.
class IQVBinaries {
 public:
  virtual ~IQVBinaries() = default;
  virtual std::optional<QVBinaryInfo> Find(std::string_view path) = 0;
  virtual std::vector<std::string> NamesIn(std::string_view group) = 0;  // in the order of the tree
  virtual std::string Read(std::string_view path) = 0;                   // throws when the file is not ready or damaged
  virtual void Download(std::string_view path, std::function<void(std::string bytes)> success,
                        std::function<void(const std::exception&)> failure) = 0;
};

struct QVConfig {
  static std::optional<QVConfigGroup> TryGetNode(std::string_view path);

  static std::optional<QVBinaryInfo> TryGetBinaryInfo(std::string_view path);
  static std::vector<std::string> GetBinaryNames(std::string_view group);
  static std::optional<std::string> GetBinarySync(std::string_view path);  // nothing before the SDK is ready
  static void GetBinaryAsync(std::string_view path, std::function<void(std::string bytes)> success,
                             std::function<void(const std::exception&)> failure);

  static void DownloadRemoteUpdates() {}                // there is nothing to download from yet
  static bool ApplyLocalUpdates(bool withExperiments);  // true when a downloaded configuration came into force
  static bool RecalculateConfigMutations();

  static Event<uint32_t>& OnConfigApplied();  // its version
  static Event<>& OnMutationsRecalculated();
  static Event<>& OnConfigDownloaded();
  // Asked before a downloaded configuration is applied; one that throws counts as a no.
  static std::function<bool(const QVPreparingConfig&)>& CustomAvailabilityChecking();
  // Adds to it: all checks are asked in their order, and the answer of the last one counts.
  static void AppendAvailabilityCheck(std::function<bool(const QVPreparingConfig&)> check);
};

struct QVGameEvents {
  static bool ApplyLocalUpdates(bool withExperiments);
};

enum class ExperimentTarget { Config, GameEvent };
enum class ParticipationEnum { NotDefined, Participate, NotParticipate, NotAvailable };
struct QVExperiment {
  ExperimentTarget Target = ExperimentTarget::Config;
  ParticipationEnum Participation = ParticipationEnum::NotDefined;
};
struct QVExperiments {
  static Event<const QVExperiment&, uint16_t, const std::string&>& OnExperimentApplied();  // variant and a text
  static Event<const QVExperiment&>& OnExperimentRemoved();
};

}  // namespace stand_in
}  // namespace lumora
