// The folder from which devices download live content. LocalBackend serves it under "/datastorage/APP/".
//
//   config/promoted.json                 which version is in force
//   config/7/                            a bundle: manifest.json.zip, config.json and the files at their locations
//   experiments/promoted.json            the list of a kind; so for "gameevents" and "flows"
//   experiments/12/3/                    version 3 of experiment 12
//
//   store.PutBundle(ContentStore::Flows, 12, 3, {document, {{.location = "art/lantern/1", .bytes = picture}}});
//   store.Promote(ContentStore::Flows, {entry});
#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace lumora {

// Each file is written in one step, if it is new, and a bundle's manifest last, so the store may be served meanwhile.
// What cannot be written throws. Paths are relative to the folder.
class ContentStore {
 public:
  static constexpr std::string_view Experiments = "experiments", GameEvents = "gameevents", Flows = "flows";

  struct File {
    std::string location;  // the bytes at a location never change
    std::string bytes;
    bool isDelayed = false;      // fetched when the game asks for it, not with its bundle
    bool travelsZipped = false;  // has a packed copy, which the device unpacks
    std::string name{};          // empty: the location
    int64_t id = 0;
    uint32_t version = 1;
  };
  struct Bundle {
    std::string document;
    std::vector<File> files{};
    uint32_t configVersion = 0;  // devices do not apply the bundle before this configuration or a later one
  };

  explicit ContentStore(std::filesystem::path folder) : folder(std::move(folder)) {}
  const std::filesystem::path folder;

  void PutConfig(uint32_t version, const Bundle& bundle) const;
  void PromoteConfig(uint32_t version) const;
  void PutBundle(std::string_view kind, int64_t id, uint32_t version, const Bundle& bundle) const;
  void Promote(std::string_view kind, std::vector<Json> entries) const;  // the whole list, in the form of the wire
  std::vector<Json> Promoted(std::string_view kind) const;               // none when the list is damaged

  // Whether all that the manifest of "flows/12/3" names is there, and as it was put; or at least its delayed files.
  bool Holds(std::string_view bundle, bool onlyDelayed) const;

  // Removes what devices no longer ask for: what is in no list and will not come back, and each version that a newer
  // one has replaced, but for its delayed files. Before more is put, so that who is fetching what has been promoted
  // until now can go on.
  void RemoveOutdated(const std::set<int64_t>& mayComeBack) const;

  // The prediction service's whole list, of AuguryClientProblem in the form of the wire; hosts/prediction.cpp tells how
  // it answers. The list's date rises when it changes. It is kept in a file that is not served.
  void PromoteProblems(std::vector<Json> problems) const;
  Json Problems() const;  // an AvailableAuguryProblems

  void Put(std::string_view path, std::string_view bytes) const;
  std::optional<std::string> Read(std::string_view path) const;  // nothing for what is no file within the folder

  static std::string Sha256(std::string_view bytes);  // as manifests and documents name it

 private:
  void PutBundleAt(const std::string& place, uint32_t version, const Bundle& bundle) const;
  static void RemoveVersionsBefore(int64_t promoted, const std::filesystem::path& versions);
  Json PutFile(const std::string& place, const File& file) const;
};

}  // namespace lumora
