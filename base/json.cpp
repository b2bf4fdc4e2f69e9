#include "base/json.h"

#include <simdjson.h>

#include <algorithm>
#include <charconv>
#include <cstring>
#include <unordered_map>

#include "base/json_diagnosis.h"
#include "base/json_source.h"
#include "base/json_text.h"
#include "base/text.h"

namespace lumora {
namespace {

constexpr int MaxDepth = 512;
constexpr const char* KindNames[] = {"null", "true or false", "a number", "a text", "a list", "an object"};

// Finds the members of an object while it is read, in about the same time however many there are.
class MemberIndex {
 public:
  explicit MemberIndex(std::vector<Json::Member>& members) : members(members) {}

  // A fresh value under this key, in the place of an earlier one or else at the end. The key must outlive the index.
  Json& Put(std::string_view key) {
    const size_t place = Place(key);
    if (place < members.size()) return members[place].value = Json();
    return members.emplace_back(Json::Member{std::string(key), Json()}).value;
  }

 private:
  static constexpr size_t Few = 16;  // so many keys are found faster by looking at each

  size_t Place(std::string_view key) {
    const auto few = members.begin() + std::min(members.size(), Few);
    const auto found = std::ranges::find(members.begin(), few, key, &Json::Member::key);
    if (found != few || members.size() < Few) return found - members.begin();
    return later.try_emplace(key, members.size()).first->second;
  }

  std::vector<Json::Member>& members;
  std::unordered_map<std::string_view, size_t> later;  // of the members behind the first few
};

}  // namespace

// Turns a text into a tree. Any failure sends the text to the diagnosis, which is slower and more talkative.
class JsonReader {
 public:
  explicit JsonReader(std::string_view text, bool refusesTwins = false)
      : text(text), padded(text), begin(padded.data()), refusesTwins(refusesTwins) {}

  Json Read() {
    Json json;
    if (!Top(json)) ReportJsonMistake(text, MaxDepth);
    return json;
  }

 private:
  using JsonType = simdjson::ondemand::json_type;

  void Place(const char* start, Json& json) {
    // The text is passed once from front to back.
    while (const void* found = std::memchr(place, '\n', static_cast<size_t>(start - place))) {
      place = lineStart = static_cast<const char*>(found) + 1;
      ++line;
    }
    place = start;
    json.line = line;
    json.column = 1 + static_cast<int>(start - lineStart);
  }

  static bool AtEnd(simdjson::ondemand::document& document) {
    return document.current_location().error() == simdjson::OUT_OF_BOUNDS;
  }

  // A text that is one plain value has an interface of its own in simdjson; a list around it makes it like the others.
  bool Top(Json& json) {
    thread_local simdjson::ondemand::parser parser;
    simdjson::ondemand::document document;
    JsonType type;
    if (parser.iterate(padded).get(document) || document.type().get(type)) return false;
    if (type == JsonType::array || type == JsonType::object) {
      simdjson::ondemand::value value;
      return !document.get_value().get(value) && Value(value, json, 0) && AtEnd(document);
    }
    Json list;
    if (!JsonReader('[' + std::string(text) + ']').Top(list) || list.Items().size() != 1) return false;
    json = std::move(list.Items()[0]);
    json.column -= json.line == 1;
    return true;
  }

  bool Value(simdjson::ondemand::value& source, Json& json, int depth) {
    JsonType type;
    if (depth > MaxDepth || source.type().get(type)) return false;
    const std::string_view token = source.raw_json_token();
    Place(token.data(), json);
    switch (type) {
      case JsonType::null:
        return Trim(token) == "null";
      case JsonType::boolean: {
        bool value;
        if (source.get_bool().get(value)) return false;
        json.value = value;
        return true;
      }
      case JsonType::number: {
        const size_t length = JsonNumberLength(token);
        if (length == 0 || !Trim(token.substr(length)).empty()) return false;
        json.value.emplace<Json::NumberText>(std::string(token.substr(0, length)));
        return true;
      }
      case JsonType::string: {
        std::string_view value;
        if (source.get_string().get(value)) return false;
        json.value.emplace<std::string>(value);
        return true;
      }
      case JsonType::array: {
        simdjson::ondemand::array array;
        size_t count = 0;
        if (source.get_array().get(array) || array.count_elements().get(count)) return false;
        auto& items = json.value.emplace<std::vector<Json>>();
        items.reserve(count);
        for (auto item : array) {
          simdjson::ondemand::value value;
          if (item.get(value) || !Value(value, items.emplace_back(), depth + 1)) return false;
        }
        return true;
      }
      case JsonType::object: {
        simdjson::ondemand::object object;
        if (source.get_object().get(object)) return false;
        auto& all = json.value.emplace<std::vector<Json::Member>>();
        MemberIndex members(all);
        for (auto field : object) {
          std::string_view key;
          if (field.unescaped_key().get(key)) return false;
          const size_t known = all.size();
          Json& member = members.Put(key);
          simdjson::ondemand::value value;
          if (field.value().get(value) || !Value(value, member, depth + 1)) return false;
          if (refusesTwins && all.size() == known) member.Fail(Quoted(key) + " stands here twice");
        }
        return true;
      }
    }
    return false;
  }

  const std::string_view text;
  simdjson::padded_string padded;
  const char* begin;
  const char* place = begin;
  const char* lineStart = begin;
  int line = 1;
  const bool refusesTwins;
};

bool IsUtf8(std::string_view text) { return simdjson::validate_utf8(text.data(), text.size()); }

JsonError::JsonError(int line, int column, const std::string& reason)
    : std::runtime_error(
          line == 0 ? reason : "line " + std::to_string(line) + ", column " + std::to_string(column) + ": " + reason),
      line(line),
      column(column),
      reason(reason) {}

Json::Json() = default;
Json::Json(std::string text) : value(std::move(text)) {}
Json::Json(std::string_view text) : value(std::string(text)) {}
Json::Json(const char* text) : value(std::string(text)) {}
Json::Json(const Json& other) = default;
Json::Json(Json&& other) noexcept = default;
Json& Json::operator=(const Json& other) = default;
Json& Json::operator=(Json&& other) noexcept = default;
Json::~Json() = default;

void Json::SetBool(bool truth) { value = truth; }
void Json::SetWhole(int64_t number) { value = NumberText{std::to_string(number)}; }
void Json::SetWhole(uint64_t number) { value = NumberText{std::to_string(number)}; }

Json::Json(double number) {
  std::string text;
  JsonWriter(text).Double(number);
  if (text == "null") return;
  value = NumberText{std::move(text)};
}

Json Json::List(std::vector<Json> items) {
  Json json;
  json.value = std::move(items);
  return json;
}

Json Json::Object(std::vector<Member> members) {
  Json json;
  json.value = std::move(members);
  return json;
}

Json Json::Parse(std::string_view text) { return JsonReader(text).Read(); }
Json ParseJsonSource(std::string_view text) { return JsonReader(text, true).Read(); }

std::string Json::Write(bool pretty) const {
  std::string text;
  JsonWriter(text, pretty).Value(*this);
  return text;
}

void Json::Fail(const std::string& reason) const { throw JsonError(line, column, reason); }

namespace {
template <class T>
T& Expect(T* found, const Json& json, Json::Kind wanted) {
  if (!found)
    json.Fail(std::string("expected ") + KindNames[int(wanted)] + ", found " + KindNames[int(json.GetKind())]);
  return *found;
}
}  // namespace

bool Json::Bool() const { return Expect(std::get_if<bool>(&value), *this, Kind::Bool); }
const std::string& Json::Text() const { return Expect(std::get_if<std::string>(&value), *this, Kind::Text); }
const std::string& Json::Number() const { return Expect(std::get_if<NumberText>(&value), *this, Kind::Number).text; }
const std::vector<Json>& Json::Items() const {
  return Expect(std::get_if<std::vector<Json>>(&value), *this, Kind::List);
}
std::vector<Json>& Json::Items() { return Expect(std::get_if<std::vector<Json>>(&value), *this, Kind::List); }
const std::vector<Json::Member>& Json::Members() const {
  return Expect(std::get_if<std::vector<Member>>(&value), *this, Kind::Object);
}
std::vector<Json::Member>& Json::Members() {
  return Expect(std::get_if<std::vector<Member>>(&value), *this, Kind::Object);
}

int64_t Json::Int64() const {
  const std::string& text = Number();
  int64_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error == std::errc() && end == text.data() + text.size()) return number;
  // Other writers give whole numbers a fraction of zero.
  const NearestInteger nearest(text);
  if (nearest.IsRounded()) Fail("expected a whole number, found " + text);
  const std::optional<int64_t> whole = nearest.As<int64_t>();
  if (!whole) Fail("the number " + text + " is out of range");
  return *whole;
}

int Json::Int() const {
  const int64_t number = Int64();
  if (number != static_cast<int>(number)) Fail("the number " + Number() + " is out of range");
  return static_cast<int>(number);
}

double Json::Double() const {
  const std::string& text = Number();
  double number = 0;
  if (!ReadJsonNumber(text, number)) Fail("the number " + text + " is out of range");
  return number;
}

const Json* Json::Find(std::string_view key) const {
  if (const auto* members = std::get_if<std::vector<Member>>(&value))
    for (const Member& member : *members)
      if (member.key == key) return &member.value;
  return nullptr;
}
Json* Json::Find(std::string_view key) { return const_cast<Json*>(static_cast<const Json*>(this)->Find(key)); }

const Json& Json::At(std::string_view key) const {
  Members();
  const Json* found = Find(key);
  if (!found) Fail("\"" + std::string(key) + "\" is missing");
  return *found;
}

Json& Json::operator[](std::string_view key) {
  if (IsNull()) value.emplace<std::vector<Member>>();
  if (Json* found = Find(key)) return *found;
  return Members().emplace_back(Member{std::string(key), Json()}).value;
}

bool Json::Remove(std::string_view key) {
  return std::erase_if(Members(), [&](const Member& member) { return member.key == key; }) > 0;
}

void Json::Add(Json item) {
  if (IsNull()) value.emplace<std::vector<Json>>();
  Items().push_back(std::move(item));
}

bool Json::operator==(const Json& other) const { return value == other.value; }

}  // namespace lumora
