#include <algorithm>
#include <optional>
#include <stdexcept>

#include "sdk/core/json/json_extensions.h"
#include "sdk/session/profile/player_profile_serializer.h"
#include "sdk/session/profile/profile_walk.h"

namespace lumora {
namespace {

class LegacyWalk : public ProfileWalk {
  using Keys = BasePlayerProfileSerializer;
  using InPlace = std::optional<Json>;  // nothing for a value that has gone elsewhere

  Json Members(const FieldContent& object) override { return Members(object, false); }

  Json Members(const FieldContent& object, bool expandRecursive) {
    Json members = Json::Object();
    if (!object.typeName.empty()) members["$type"] = object.typeName;
    links.emplace_back(object.address, object.layout);
    for (const Layout::Field& field : object.layout->fields) {
      const GlobalPath::Step step(path, {field.name});
      const FieldContent value = field.type->Open(field.In(object.address));
      if (IsLinked(value)) continue;
      if (InPlace json = Member(field, value, expandRecursive)) members[field.name] = std::move(*json);
    }
    return members;
  }

  InPlace Member(const Layout::Field& field, const FieldContent& value, bool expandRecursive) {
    const bool stops = std::ranges::count(field.marks, FieldMark::StopExpand, &FieldMark::kind);
    for (const FieldMark& mark : field.marks) {
      if (mark.kind == FieldMark::DontSave || mark.kind == FieldMark::Public) {
        path.In(mark.kind == FieldMark::Public ? shown : ignored) = GetJTokenFromObject(value);
        return {};
      }
      if (expandRecursive && mark.kind == FieldMark::StopExpand) return Member(field, value, false);
      if (!expandRecursive && Expand(mark, value)) return {};
      // With both marks on one field, each would undo the other for ever.
      if (!expandRecursive && mark.kind == FieldMark::ExpandRecursive && !stops) return Member(field, value, true);
    }
    if (value.shape == FieldContent::Object) return Members(value, expandRecursive);
    if (!expandRecursive) return GetJTokenFromObject(value);
    WriteRecord(Keys::EXPAND_PREFIX, GetJTokenFromObject(value));
    return {};
  }

  // False when the mark is none that expands this value.
  bool Expand(const FieldMark& mark, const FieldContent& value) {
    const bool isMap = value.shape == FieldContent::Map;
    if (mark.kind == FieldMark::Expand) {
      WriteRecord(Keys::EXPAND_PREFIX, GetJTokenFromObject(value));
    } else if (mark.kind == FieldMark::ExpandArray && (isMap || value.shape == FieldContent::List)) {
      WriteSlices(EachInOnePiece(value), mark.sliceSize);
    } else if (mark.kind == FieldMark::ExpandDictionary && isMap) {
      Json entries = EachInOnePiece(value);
      for (auto& [key, entry] : entries.Members())
        WriteRecord(Keys::EXPAND_DICTIONARY_PREFIX, std::move(entry), '.' + key);
    } else {
      return value.shape == FieldContent::Null &&
             (mark.kind == FieldMark::ExpandArray || mark.kind == FieldMark::ExpandDictionary);
    }
    return true;
  }

  static Json EachInOnePiece(const FieldContent& collection) {
    Json all = collection.shape == FieldContent::Map ? Json::Object() : Json::List();
    for (size_t i = 0; i < collection.size; ++i) {
      const auto [key, value] = collection.At(i);
      Json json = GetJTokenFromObject(value);
      all.IsList() ? all.Add(std::move(json)) : all.Members().push_back({std::string(key), std::move(json)});
    }
    return all;
  }
};

void AddOnce(Json& map, const std::string& key, const Json& value) {
  if (map.Find(key)) throw std::runtime_error("The key \"" + key + "\" is stored twice.");
  map[key] = value;
}

}  // namespace

ProfileJson LegacyPlayerProfileSerializer::GetJson(const Described& profile) const { return LegacyWalk().Run(profile); }

Json LegacyPlayerProfileSerializer::ConvertToDefaultJsonObject(const Json& stored) const {
  Json plain = ResolveDefaultValues(stored);
  ResolvePublicValues(stored, plain);
  std::vector<ExpandedItem> slices;
  for (ExpandedItem& item : ExpandedItem::AllOf(stored)) {
    if (item.prefix == EXPAND_PREFIX) {
      item.PlaceIn(plain) = *item.value;
    } else if (item.prefix == EXPAND_DICTIONARY_PREFIX) {
      const std::string key = item.segments.back();
      item.segments.pop_back();
      AddOnce(item.PlaceIn(plain), key, *item.value);
    } else if (item.value->IsList()) {
      item.PlaceIn(plain) = Json::List();
      slices.push_back(std::move(item));
    } else {
      Json& map = item.PlaceIn(plain);
      if (map.IsNull()) map = Json::Object();
      for (const auto& [key, value] : item.value->Members()) AddOnce(map, key, value);
    }
  }
  std::ranges::stable_sort(slices, {}, &ExpandedItem::sliceIndex);
  for (const ExpandedItem& slice : slices) slice.AppendTo(slice.PlaceIn(plain));
  return plain;
}

void LegacyPlayerProfileSerializer::DeepImpose(Json& to, const Json& from) const {
  JsonExtensions::DeepImpose(to, from);
}

}  // namespace lumora
