/*
 * Turns a described profile into stored JSON and stored JSON back into a plain object. On the way
 * out, a walk over the fields follows their marks and either leaves a value in its place or files
 * it elsewhere under its current path: as an expanded record, among the public values or among the
 * ignored ones. On the way back, the defaults are the base, expanded items are put in their places
 * and public values come last. The path has to match the value at hand throughout, since
 * everything filed elsewhere is found again by it.
 */
#include <algorithm>
#include <optional>

#include "sdk/session/profile/device_only_places.h"
#include "sdk/session/profile/player_profile_serializer.h"
#include "sdk/session/profile/profile_walk.h"

namespace lumora {
namespace {

class AdvancedWalk : public ProfileWalk {
 public:
  explicit AdvancedWalk(const Json& deviceOnlyPlaces) : deviceOnlyPlaces(deviceOnlyPlaces) {}

 private:
  using Keys = BasePlayerProfileSerializer;
  // What a value inherits from the fields above it.
  struct Mode {
    // Passed by value, so a mark reaches what lies below its field but not the fields beside it.
    bool expandRecursive = false, isPublic = false;
  };
  using InPlace = std::optional<Json>;  // nothing for a value that has gone elsewhere

  Json Members(const FieldContent& object) override { return Members(object, {}); }

  Json Members(const FieldContent& object, Mode mode) {
    std::vector<Json::Member> members;
    members.reserve(object.layout->fields.size());
    if (!object.typeName.empty()) members.push_back({"$type", object.typeName});
    // Popped after the loop, so links holds just the objects that are open around the current
    // value when IsLinked is asked.
    links.emplace_back(object.address, object.layout);
    for (const Layout::Field& field : object.layout->fields) {
      const GlobalPath::Step step(path, {field.name});
      const FieldContent value = field.type->Open(field.In(object.address));
      if (IsLinked(value)) continue;
      // An empty result means the value was filed elsewhere, so the object gets no entry for it,
      // not even null.
      if (InPlace json = Member(field, value, mode)) members.push_back({field.name, std::move(*json)});
    }
    links.pop_back();
    return Json::Object(std::move(members));
  }

  InPlace Member(const Layout::Field& field, const FieldContent& value, Mode mode) {
    const bool isParentPublic = mode.isPublic;
    // Marks work in their given order, and the first that expands or hides the value ends the
    // loop: DontSave after a successful Expand has no effect.
    for (const FieldMark& mark : field.marks) {
      if (mark.kind == FieldMark::DontSave) {
        // The value is taken whole, so marks on fields inside it are not looked at.
        path.In(ignored) = value.shape == FieldContent::Value ? Leaf(value) : GetJTokenFromObject(value);
        return {};
      }
      // Under a public value only DontSave still counts; a converted field heeds just DontSave and
      // Expand.
      if (mode.isPublic || (field.isConverted && mark.kind != FieldMark::Expand)) continue;
      if (Expand(mark, value, mode)) return {};
      mode.isPublic = mark.kind == FieldMark::Public;
      // Recursion is inherited until StopExpand or Public ends it, for the field and all below.
      mode.expandRecursive = (mode.expandRecursive || mark.kind == FieldMark::ExpandRecursive) &&
                             mark.kind != FieldMark::StopExpand && !mode.isPublic;
    }
    // True only for the topmost public value. Those below it inherit isPublic and stay in place
    // inside it.
    if (mode.isPublic && !isParentPublic) {
      Json json = Value(value, mode);
      path.In(shown) = std::move(json);
      return {};
    }
    // Objects stay where they are while their fields are expanded in turn: with a = 1 and b = {c:
    // 2}, records are written for a and b.c, and an empty b remains.
    if (!mode.expandRecursive || field.isConverted || value.shape == FieldContent::Object) return Value(value, mode);
    WriteRecord(Keys::EXPAND_PREFIX, Value(value, mode));
    return {};
  }

  // False when the mark is none that expands this value.
  bool Expand(const FieldMark& mark, const FieldContent& value, Mode mode) {
    // A null does not show whether it was a list or a map, so the mark alone decides which prefix
    // it gets.
    const bool isNull = value.shape == FieldContent::Null;
    if (mark.kind == FieldMark::Expand) {
      WriteRecord(Keys::EXPAND_PREFIX, Value(value, mode));
    } else if (mark.kind == FieldMark::ExpandArray && (isNull || value.shape == FieldContent::List)) {
      // A null array has nothing to slice and gets a single null record instead.
      isNull ? WriteRecord(Keys::EXPAND_ARRAY_PREFIX, {}) : WriteSlices(Value(value, mode), mark.sliceSize);
    } else if (mark.kind == FieldMark::ExpandDictionary && (isNull || value.shape == FieldContent::Map)) {
      // Without this an empty map would leave no record at all, as the loop writes one for each
      // entry.
      if (value.size == 0) WriteRecord(Keys::EXPAND_DICTIONARY_PREFIX, Value(value, mode));
      for (size_t i = 0; i < value.size; ++i) {
        const auto [key, entry] = value.At(i);
        const GlobalPath::Step step(path, {key});
        WriteRecord(Keys::EXPAND_DICTIONARY_PREFIX, Value(entry, mode));
      }
    } else {
      // Also reached when a mark does not suit the shape, such as ExpandArray on a map; the caller
      // then goes on as if the value were not expanded.
      return false;
    }
    return true;
  }

  Json Value(const FieldContent& value, Mode mode) {
    switch (value.shape) {
      case FieldContent::Object:
        return Members(value, mode);
      case FieldContent::List:
        return Items(value, mode);
      case FieldContent::Map:
        return Entries(value, mode);
      default:
        return WithoutDeviceOnlyValues(Leaf(value));
    }
  }

  Json Items(const FieldContent& list, Mode mode) {
    std::vector<Json> items;
    items.reserve(list.size);
    // Elements always stay in the list, so positions hold; only fields of objects among them may
    // be filed away, under a path that includes the index.
    for (size_t i = 0; i < list.size; ++i) {
      const GlobalPath::Step step(path, {.index = static_cast<ptrdiff_t>(i)});
      items.push_back(Value(list.At(i).second, mode));
    }
    return Json::List(std::move(items));
  }

  Json Entries(const FieldContent& map, Mode mode) {
    std::vector<Json::Member> entries;
    entries.reserve(map.size);
    for (size_t i = 0; i < map.size; ++i) {
      const auto [key, entry] = map.At(i);
      const GlobalPath::Step step(path, {key});
      // In recursive mode a list leaves the map for a record of its own: {"a": [1, 2], "b": 3}
      // keeps only b.
      if (mode.expandRecursive && entry.shape == FieldContent::List) {
        WriteRecord(Keys::EXPAND_PREFIX, Items(entry, mode));
      } else {
        entries.push_back({std::string(key), Value(entry, mode)});
      }
    }
    return Json::Object(std::move(entries));
  }

  // Vectors are stored by the names of their components.
  static Json Leaf(const FieldContent& value) {
    static const FieldType* const vectors[] = {&FieldTypeOf<Vec2>(), &FieldTypeOf<Vec3>(), &FieldTypeOf<Vec4>()};
    // Types are compared by address, which relies on FieldTypeOf giving the same object for a type
    // each time.
    if (!std::ranges::count(vectors, value.type)) return GetJTokenFromObject(value);
    Json vector;
    for (int i = 0; i < value.type->numbers; ++i)
      vector[detail::ComponentNames[i]] = Json(value.type->getNumber(value.address, i));
    return vector;
  }

  Json WithoutDeviceOnlyValues(Json json) {
    // Only an object or a list can contain device-only places. What Take removes is kept among the
    // ignored values under the same path.
    const Json* places = json.IsObject() || json.IsList() ? path.FindIn(deviceOnlyPlaces) : nullptr;
    if (Json taken = places ? DeviceOnlyPlaces::Take(json, *places) : Json(); !taken.IsNull())
      path.In(ignored) = std::move(taken);
    return json;
  }

  const Json& deviceOnlyPlaces;
};

// Merges objects by name and lists by position, up to the shorter length. A null in a list keeps
// the old item: [9, null] on [1, 2, 3] gives [9, 2, 3], and [7, 8] on [1] gives [7]. A null
// anywhere else overwrites.
void ImposeWithLists(Json& to, const Json& from) {
  if (to.IsObject() && from.IsObject()) {
    for (const auto& [name, value] : from.Members()) ImposeWithLists(to[name], value);
  } else if (to.IsList() && from.IsList()) {
    for (size_t i = 0; i < std::min(to.Items().size(), from.Items().size()); ++i)
      if (!from.Items()[i].IsNull()) ImposeWithLists(to.Items()[i], from.Items()[i]);
  } else {
    to = from;
  }
}

}  // namespace

ProfileJson AdvancedPlayerProfileSerializer::GetJson(const Described& profile) const {
  return AdvancedWalk(deviceOnlyPlaces).Run(profile);
}

Json AdvancedPlayerProfileSerializer::ConvertToDefaultJsonObject(const Json& stored) const {
  Json plain = ResolveDefaultValues(stored);
  // Shallow ones first: an object is in its place before what goes into it.
  std::vector<ExpandedItem> items = ExpandedItem::AllOf(stored);
  // Slices are appended, so those of one array must come by rising index: 1, 0 is sorted to 0, 1.
  std::ranges::stable_sort(items, {},
                           [](const ExpandedItem& item) { return std::pair(item.segments.size(), item.sliceIndex); });
  for (const ExpandedItem& item : items) {
    if (item.IsSlice()) {
      item.AppendTo(item.PlaceIn(plain));
    } else {
      item.PlaceIn(plain) = *item.value;
    }
  }
  // Comes after the loop, whose assignments could otherwise overwrite public values already put in
  // place.
  ResolvePublicValues(stored, plain);
  return plain;
}

void AdvancedPlayerProfileSerializer::DeepImpose(Json& to, const Json& from) const { ImposeWithLists(to, from); }

}  // namespace lumora
