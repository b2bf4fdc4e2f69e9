#include "sdk/session/profile/profile_walk.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "base/json_text.h"
#include "base/text.h"
#include "engine/objects/value_fields.h"

namespace lumora {
namespace {

using ProfileKeys = BasePlayerProfileSerializer;
constexpr size_t DeepestExpandedKey = 200;

int IndexInKey(const std::string& segment) {
  int index = 0;
  const auto [end, error] = std::from_chars(segment.data(), segment.data() + segment.size(), index);
  if (error != std::errc() || *end) throw std::runtime_error('"' + segment + "\" is no index.");
  return index;
}

std::string MillisecondsText(DateTime time) {
  const DateTime::Kind kind = time.GetKind();
  const std::string zone = kind == DateTime::Kind::Utc ? "Z" : kind == DateTime::Kind::Local ? "zzz" : "";
  return time.Text("yyyy-MM-ddTHH:mm:ss.fff" + zone);
}

// A letter that is cut short is mended when it is written. So must it be here, or what the backend has of this very
// profile would look like another.
void MendTexts(Json& json) {
  if (json.IsText() && !IsUtf8(json.Text())) json = MendUtf8(json.Text());
  if (json.IsList()) std::ranges::for_each(json.Items(), MendTexts);
  if (!json.IsObject()) return;
  for (auto& [key, value] : json.Members()) {
    if (!IsUtf8(key)) key = MendUtf8(key);
    MendTexts(value);
  }
}

}  // namespace

std::string GlobalPath::FullPath() const {
  std::string text;
  for (const Segment& segment : segments) {
    if (&segment != segments.data()) text += '.';
    text += segment.index < 0 ? std::string(segment.name) : std::to_string(segment.index);
  }
  return text;
}

Json& GlobalPath::In(Json& tree) const {
  Json* node = &tree;
  for (const auto& [name, index] : segments) {
    while (index >= 0 && (node->IsNull() || std::ssize(node->Items()) <= index)) node->Add({});
    node = index < 0 ? &(*node)[name] : &node->Items()[index];
  }
  return *node;
}

const Json* GlobalPath::FindIn(const Json& tree) const {
  const Json* node = &tree;
  for (const auto& [name, index] : segments) {
    if (index < 0) {
      node = node->Find(name);
    } else {
      node = node->IsList() && index < std::ssize(node->Items()) ? &node->Items()[index] : nullptr;
    }
    if (!node) break;
  }
  return node;
}

ProfileJson ProfileWalk::Run(const Described& profile) {
  const Layout layout(profile);
  Json stored = Members(FieldContent::OfObject(layout, &profile));
  std::ranges::move(records, std::back_inserter(stored.Members()));
  if (!shown.Members().empty()) stored[ProfileKeys::PUBLIC] = std::move(shown);
  MendTexts(stored);
  return {std::move(stored), std::move(ignored)};
}

Json ProfileWalk::GetJTokenFromObject(const FieldContent& value) {
  static const FieldType *const integer = &FieldTypeOf<int>(), *const text = &FieldTypeOf<std::string>(),
                                *const json = &FieldTypeOf<Json>(), *const time = &FieldTypeOf<DateTime>(),
                                *const truth = &FieldTypeOf<bool>(), *const real = &FieldTypeOf<float>();
  if (value.shape == FieldContent::Null) return {};
  if (value.type == integer) return value.As<int>();
  if (value.type == truth) return value.As<bool>();
  if (value.type == real) return double{value.As<float>()};
  if (value.type == text) return value.As<std::string>();
  if (value.type == json) return value.As<Json>();
  if (value.type == time) return MillisecondsText(value.As<DateTime>());

  std::string written;
  JsonWriter out(written);
  value.shape == FieldContent::Object ? value.layout->Write(value.address, out, value.typeName)
                                      : value.type->write(value.address, out);
  return Json::Parse(written);
}

void ProfileWalk::WriteRecord(std::string_view prefix, Json value, const std::string& ending) {
  records.push_back({std::string(prefix) + path.FullPath() + ending, std::move(value)});
}

void ProfileWalk::WriteSlices(Json collection, int sliceSize) {
  const auto cut = [&](auto& all, auto makeSlice) {
    const size_t size = sliceSize > 0 ? sliceSize : all.size() + 1;
    for (size_t start = 0; start == 0 || start < all.size(); start += size) {
      const auto first = std::make_move_iterator(all.begin() + start);
      WriteRecord(ProfileKeys::EXPAND_ARRAY_PREFIX, makeSlice({first, first + std::min(size, all.size() - start)}),
                  '.' + std::to_string(start / size));
    }
  };
  collection.IsList() ? cut(collection.Items(), &Json::List) : cut(collection.Members(), &Json::Object);
}

bool ProfileWalk::IsLinked(const FieldContent& object) const {
  return object.shape == FieldContent::Object && std::ranges::count(links, std::pair(object.address, object.layout));
}

std::vector<ExpandedItem> ExpandedItem::AllOf(const Json& stored) {
  std::vector<ExpandedItem> items;
  for (const auto& [key, value] : stored.Members()) {
    for (const std::string_view prefix :
         {ProfileKeys::EXPAND_PREFIX, ProfileKeys::EXPAND_DICTIONARY_PREFIX, ProfileKeys::EXPAND_ARRAY_PREFIX}) {
      if (!key.starts_with(prefix)) continue;
      ExpandedItem item{.prefix = prefix, .segments = Split(key.substr(prefix.size()), '.'), .value = &value};
      if (item.IsSlice()) item.sliceIndex = value.IsNull() ? -1 : IndexInKey(item.segments.back());
      if (item.IsSlice() && !value.IsNull()) item.segments.pop_back();
      if (item.segments.empty() || item.segments.size() > DeepestExpandedKey)
        throw std::runtime_error('"' + key + "\" is no path in a profile.");
      items.push_back(std::move(item));
    }
  }
  return items;
}

Json& ExpandedItem::PlaceIn(Json& plain) const {
  Json* node = &plain;
  for (const std::string& segment : segments)
    node = node->IsList() ? &node->Items().at(IndexInKey(segment)) : &(*node)[segment];
  return *node;
}

void ExpandedItem::AppendTo(Json& list) const {
  if (list.IsNull()) {
    list = *value;
  } else if (!value->IsNull()) {
    for (const Json& item : value->Items()) list.Add(item);
  }
}

}  // namespace lumora
