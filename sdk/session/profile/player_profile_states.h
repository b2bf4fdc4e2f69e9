#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "base/guid.h"
#include "engine/objects/describe.h"
#include "sdk/core/json/json_serializer.h"

// What PlayerProfileDataController keeps on the disk. All of it is saved together, so that it is always of one moment:
// what sets the profile apart from the last known remote one is the player's doing.
namespace lumora {

// A value that is never changed again, so that states can share it.
using SharedJson = std::shared_ptr<const Json>;
template <>
struct FieldTraits<SharedJson> {
  static void Read(SharedJson& field, const Json& json, FieldReader&) { field = std::make_shared<const Json>(json); }
  static void Write(const SharedJson& field, JsonWriter& out) { field ? out.Value(*field) : out.Null(); }
  static bool IsNull(const SharedJson& field) { return !field; }
};

// The profile on this device.
struct LocalPlayerProfileDataState {
  SharedJson Local, LocalIgnore;
  void Describe(Fields& fields);
};

// The profile on the backend, as this device last saw or wrote it.
struct RemotePlayerProfileDataState {
  OrderedMap<std::string, SharedJson> LastKnownRemoteSave;
  int64_t LastKnownRemoteSaveVersion = 0;  // 0: the backend has none
  Guid Owner;                              // of the version: each identity counts its own
  // Records of earlier identities that are in the profile, though the backend still keeps them apart.
  std::vector<std::string> TakenIn;

  std::pair<Guid, int64_t> Revision() const { return {Owner, LastKnownRemoteSaveVersion}; }
  void Impose(const SharedJson& stored);  // its records replace those of their names
  Json ToJson() const;
  void Describe(Fields& fields);
};

// Updates that may have taken effect though no answer came: the records that each was to change. One that was answered
// stays until the next is added, and matches nothing any more.
struct UnansweredUpdatesState {
  struct Update {
    int64_t ExpectedVersion = 0;
    SharedJson Records;
    void Describe(Fields& fields);
  };
  std::vector<Update> Updates;
  void Add(Update update);
  void Describe(Fields& fields) { fields("Updates", Updates); }
};

// What the backend said while the game was played. The profile takes it in at the next start.
struct WaitingPlayerProfileState {
  std::string Answer;
  void Describe(Fields& fields) { fields("Answer", Answer); }
};

}  // namespace lumora
