#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "base/ordered_map.h"
#include "engine/assets/asset.h"

// The settings of content that is downloaded, and the assets in which the game brings its first copy along.
namespace lumora {

enum class AvaliableHashAlgorithm { None, SHA256, MD5, CRC, HMAC, Custom };
template <>
inline constexpr std::string_view EnumNames<AvaliableHashAlgorithm>[] = {"None", "SHA256", "MD5",
                                                                         "CRC",  "HMAC",   "Custom"};
enum class FileSource { Config, Experiment, Event, Flow };

struct HashingSettings {
  AvaliableHashAlgorithm HashAlgorithm = AvaliableHashAlgorithm::None;
  void Describe(Fields& fields);
};

struct ReferenceFile {
  FileSource Source{};
  int64_t Id = 0;
  uint32_t Version = 0;
  auto operator<=>(const ReferenceFile&) const = default;
  void Describe(Fields& fields);
};

struct BundlesSettings {
  struct Space {
    std::string Name;
    Guid Id;
    void Describe(Fields& fields);
  };
  struct DelayedDownloadFile {
    std::string ServerSha256, Location;
    void Describe(Fields& fields);
  };
  struct DelayedDownloadFiles {
    ReferenceFile Reference;
    std::vector<DelayedDownloadFile> Files;
    void Describe(Fields& fields);
  };

  TimeSpan IntervalBetweenDownloads = std::chrono::hours(24);  // zero: never
  HashingSettings Hashing;
  std::vector<Space> AllSpaces;
  uint32_t DefaultConfigVersion = 0;
  bool GameEventsAutoEnrolling = false, LoadRemoteBundles = true;
  int MaxNumberOfSimultaneousDownloads = 5;
  std::vector<int64_t> BundledGameEventIds;
  OrderedMap<std::string, std::string> BundledFiles;  // a file's location, and the id of the package that holds it
  std::vector<DelayedDownloadFiles> DelayedFiles;     // of shipped content, downloaded only when asked for
  void Describe(Fields& fields);
};

struct BundledFlow {
  int64_t Id = 0;
  uint32_t Version = 0;
  Json Content;
  bool Sticky = false;
  void Describe(Fields& fields);
};

struct FlowSettings {
  int WaitIntervalForDynamicFormula = 60;
  std::vector<BundledFlow> BundledFlows;
  void Describe(Fields& fields);
};

struct BinariesPackage : Asset {
  OrderedMap<std::string, std::string> Binaries;  // bytes by file name; Base64 in the document
  void Describe(Fields& fields) override;
  void Check(const Json& document) override;
};

struct TextScriptableObject : Asset {
  std::string Text;
  void Describe(Fields& fields) override;
};

}  // namespace lumora
