#include "sdk/session/profile/json_flattenizer.h"

#include <algorithm>
#include <charconv>
#include <vector>

#include "backend/rpc/signature.h"
#include "base/read_number.h"
#include "base/text.h"
#include "sdk/core/json/json_extensions.h"
#include "sdk/core/util/delimited_string.h"

namespace lumora {
namespace {

const DelimitedString FlatPaths{'\\', '.', {"[", "]"}};
constexpr size_t DeepestFlatPath = 200;
constexpr size_t MostListGaps = 100;  // in one record, of which there may be many; our own have none

std::string SeventeenDigits(double number) {
  char digits[32];
  char* const end = std::to_chars(digits, std::end(digits), number, std::chars_format::general, 17).ptr;
  std::replace(digits, end, 'e', 'E');
  return {digits, end};
}

// Each segment of the path is followed by a dot.
void Flattenize(const Json& value, std::string& path, JsonFlattenizer::Values& into) {
  const size_t length = path.size();
  const auto leaf = [&](const char* type, std::string text) {
    into[path.substr(0, std::max<size_t>(length, 1) - 1).append(type)] = std::move(text);
  };
  const auto below = [&](const std::string& segment, const Json& inner) {
    Flattenize(inner, path.append(segment) += '.', into);
    path.resize(length);
  };
  switch (value.GetKind()) {
    case Json::Kind::Null:
      return leaf(":null", "null");
    case Json::Kind::Bool:
      return leaf(":bool", value.Bool() ? "True" : "False");
    case Json::Kind::Number:
      if (JsonExtensions::IsInteger(value)) return leaf(":long", value.Number());
      return leaf(":float", SeventeenDigits(value.Double()));
    case Json::Kind::Text:
      return leaf(":str", value.Text());
    case Json::Kind::List:
      if (value.Items().empty()) return leaf(":agg", "arr");
      for (size_t i = 0; i < value.Items().size(); ++i) below('[' + std::to_string(i) + ']', value.Items()[i]);
      return;
    case Json::Kind::Object:
      if (value.Members().empty()) return leaf(":agg", "obj");
      for (const auto& [name, inner] : value.Members()) below(FlatPaths.Escape(name), inner);
  }
}

template <class T>
std::optional<T> FlatNumber(std::string_view text) {
  text = Trim(text);
  if (text.starts_with('+')) text.remove_prefix(1);
  return ReadNumber<T>(text);
}

std::optional<Json> ExtractValue(std::string_view type, const std::string& text) {
  if (type == ":str") return Json(text);
  if (type == ":long") return Json(FlatNumber<int64_t>(text).value_or(0));
  if (type == ":float") return Json(FlatNumber<double>(text).value_or(0));
  if (type == ":bool") return Json(EqualsIgnoreCase(Trim(text), "true"));
  if (type == ":null") return Json();
  if (type == ":agg" && text == "arr") return Json::List();
  if (type == ":agg" && text == "obj") return Json::Object();
  return {};
}

std::optional<int32_t> ArrayIndexOf(std::string_view segment) {
  if (!segment.starts_with('[') || !segment.ends_with(']')) return {};
  return FlatNumber<int32_t>(segment.substr(1, segment.size() - 2));
}

// A value that grows leaf by leaf; unlike a Json, it finds its members fast however many they are.
struct GrowingValue {
  Json value;                             // of a list or an object: an empty one
  std::vector<GrowingValue> items;        // of a list, or the members of an object
  OrderedMap<std::string, size_t> names;  // of those members, with their places

  // Drops a leaf whose path contradicts what is there. False when a list would need more gaps than are left.
  bool Place(std::span<const std::string> path, Json leaf, size_t& gapsLeft) {
    GrowingValue* at = this;
    bool isVacant = value.IsNull();
    for (const std::string& segment : path) {
      const auto index = ArrayIndexOf(segment);
      if (index && *index < 0) return false;
      if (isVacant) at->value = index ? Json::List() : Json::Object();
      if (index ? !at->value.IsList() : !at->value.IsObject()) return true;
      if (!index) {
        isVacant = !at->names.Contains(segment);
        if (isVacant) {
          at->names[segment] = at->items.size();
          at->items.emplace_back();
        }
        at = &at->items[at->names[segment]];
        continue;
      }
      if (const size_t place = *index; place >= at->items.size()) {
        if (place - at->items.size() > gapsLeft) return false;
        gapsLeft -= place - at->items.size();
        at->items.resize(place + 1);
      }
      at = &at->items[*index];
      isVacant = at->value.IsNull();
    }
    *at = {std::move(leaf)};
    return true;
  }

  Json Finish() {
    for (const auto& [name, place] : names) value.Members().push_back({name, items[place].Finish()});
    if (value.IsList())
      for (GrowingValue& item : items) value.Add(item.Finish());
    return std::move(value);
  }
};

}  // namespace

JsonFlattenizer::Values JsonFlattenizer::JsonToDictionary(const Json& value) {
  Values values;
  std::string path;
  Flattenize(value, path, values);
  return values;
}

std::optional<Json> JsonFlattenizer::ToJson(const Values& values) {
  std::vector<const Values::Entry*> sorted;
  for (const auto& entry : values) sorted.push_back(&entry);
  std::ranges::sort(sorted, backend::IsBeforeInUtf16, &Values::Entry::first);

  GrowingValue root;
  size_t gapsLeft = values.Size() + MostListGaps;  // "[10]" comes before "[2]", so each entry may fill one
  for (const Values::Entry* entry : sorted) {
    const std::string_view key = entry->first;
    const size_t colon = key.rfind(':');
    if (colon == key.npos) return {};
    auto leaf = ExtractValue(key.substr(colon), entry->second);
    if (colon == 0) return entry == sorted.front() ? leaf : std::nullopt;
    const auto path = FlatPaths.SplitAndUnEscape(key.substr(0, colon));
    if (leaf && (path.size() > DeepestFlatPath || !root.Place(path, std::move(*leaf), gapsLeft))) return {};
  }
  return root.Finish();
}

}  // namespace lumora
