#pragma once
#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "base/ordered_map.h"
#include "sdk/content/participation.h"
#include "sdk/core/json/saved_types.h"

namespace lumora {

// What is saved of the player's part in one experiment or game event. It is never deleted.
struct ParticipationRecord {
  int64_t Id = 0;
  ParticipationEnum Participation = ParticipationEnum::NotDefined;
  DateTime ParticipationStartTime;  // reliable local time
  bool IsDeletedFromServer = false;
  // Of the document that was last loaded. It tells an update that a kill has cut off between its bundle and this
  // record.
  std::optional<uint32_t> Version;

  bool TakesPart() const { return Participation == ParticipationEnum::Participate; }
  bool HasSeenOtherThan(uint32_t version) const { return Version && Version != version; }
  void Enter(DateTime localNow) {
    Participation = ParticipationEnum::Participate;
    ParticipationStartTime = localNow;
  }
  // After an update, who was drawn out is drawn again. True when the record may have changed.
  bool Meet(uint32_t version, bool isUpdate) {
    if (isUpdate && Participation == ParticipationEnum::NotParticipate) Participation = ParticipationEnum::NotAvailable;
    return std::exchange(Version, version) != version || isUpdate;
  }
};

// The records by their ids; saved as a list. They are shared with what is loaded, and with the game's handles.
template <std::derived_from<ParticipationRecord> Record>
struct ParticipationRecords : OrderedMap<int64_t, std::shared_ptr<Record>> {
  std::shared_ptr<Record> GetOrCreate(int64_t id) {
    std::shared_ptr<Record>& record = (*this)[id];
    if (!record) (record = std::make_shared<Record>())->Id = id;
    return record;
  }
  // Those that the player has entered, the latest first.
  std::vector<const Record*> LatestEntered(size_t most) const {
    std::vector<const Record*> entered;
    for (const auto& [id, record] : *this)
      if (record->TakesPart()) entered.push_back(record.get());
    std::ranges::stable_sort(entered, std::greater(), &Record::ParticipationStartTime);
    entered.resize(std::min(entered.size(), most));
    return entered;
  }
};

template <class Record>
struct FieldTraits<ParticipationRecords<Record>> {
  using List = FieldTraits<std::vector<Record>>;
  static void Read(ParticipationRecords<Record>& field, const Json& json, FieldReader& reader) {
    std::vector<Record> list;
    if (json.IsList()) List::Read(list, json, reader);
    for (const Record& record : list) *field.GetOrCreate(record.Id) = record;
  }
  static void Write(const ParticipationRecords<Record>& field, JsonWriter& out) {
    std::vector<Record> list;
    for (const auto& [id, record] : field) list.push_back(*record);
    List::Write(list, out);
  }
};

}  // namespace lumora
