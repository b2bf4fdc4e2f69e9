/*
 * Converts an event and a tree of nodes to and from JSON with RapidJSON alone, without the type
 * tables. Reading parses the whole text into a document and picks members out by name, so their
 * order in an object does not matter; writing streams into a buffer, so the order of calls is the
 * order of the JSON. The tree functions call themselves once for each nested group. The text must
 * be well-formed and have the expected members, because RapidJSON's accessors assert on a missing
 * name or a wrong type.
 */
#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "backend/wire/hand_written.h"

namespace lumora::backend::hand_written {
namespace {

using namespace pelagon::common;
using Value = rapidjson::Value;
using Writer = rapidjson::Writer<rapidjson::StringBuffer>;

// Points into the parsed document and must not outlive it. The stored length keeps a text with a
// null character in it whole.
std::string_view View(const Value& value) { return {value.GetString(), value.GetStringLength()}; }
// JSON null becomes a default Text, which PutText turns back into null.
wire::Text Text(const Value& value) { return value.IsNull() ? wire::Text() : wire::Text(View(value)); }
DateTime Time(const Value& value) { return DateTime::ParseWire(View(value)).value().ToLocal(); }

void Put(Writer& writer, std::string_view text) { writer.String(text.data(), static_cast<unsigned>(text.size())); }
// Null() returns a bool while Put returns nothing, so the cast gives both arms of the conditional
// the type void.
void PutText(Writer& writer, const wire::Text& text) { text ? Put(writer, text) : void(writer.Null()); }

template <class V, class F>
void ReadMap(const Value& object, wire::Map<std::string, V>& map, F read) {
  // When a name is repeated, the last value wins.
  for (const auto& member : object.GetObject()) map[std::string(View(member.name))] = read(member.value);
}
// The callback must write exactly one JSON value, the one that belongs to the key just written.
template <class V, class F>
void WriteMap(Writer& writer, const char* key, const wire::Map<std::string, V>& map, F write) {
  writer.Key(key);
  writer.StartObject();
  for (const auto& [name, value] : map) {
    writer.Key(name.data(), static_cast<unsigned>(name.size()));
    write(value);
  }
  writer.EndObject();
}

// The name of the first member tells the kind and the rest sits under "val": {"nin":{"val":5}}
// gives a NodeVar::nin that holds 5.
NodeVar ReadVar(const Value& json) {
  const auto& member = *json.MemberBegin();
  const std::string_view kind = View(member.name);
  const Value& value = member.value["val"];
  if (kind == "nin") return NodeVar::nin{{value.GetInt()}};
  if (kind == "nlo") return NodeVar::nlo{{value.GetInt64()}};
  if (kind == "ndb") return NodeVar::ndb{{value.GetDouble()}};
  if (kind == "nbo") return NodeVar::nbo{{value.GetBool()}};
  if (kind == "nst") return NodeVar::nst{{Text(value)}};
  throw std::runtime_error("unknown kind");
}

template <class N>
void ReadBase(const Value& json, N& node) {
  node.Name = Text(json["name"]);
  node.Id = Text(json["id"]);
  // This member and "meta" may be absent, hence FindMember; operator[] would assert on a missing
  // name.
  if (const auto hidden = json.FindMember("hidden"); hidden != json.MemberEnd()) node.Hidden = hidden->value.GetBool();
  if (const auto meta = json.FindMember("meta"); meta != json.MemberEnd()) {
    ReadMap(meta->value["general"], node.Meta.emplace().General, Text);
  }
}

NodeGroup ReadGroup(const Value& json) {
  NodeGroup group;
  for (const Value& child : json["children"].GetArray()) {
    const auto& member = *child.MemberBegin();
    // Each child is an object whose first member names its kind; whatever is not "gr" is read as a
    // value node.
    if (View(member.name) == "gr") {
      group.Children.push_back(Node::gr{ReadGroup(member.value)});
    } else {
      NodeValue value;
      ReadBase(member.value, value);
      value.Value = ReadVar(member.value["value"]);
      group.Children.push_back(Node::va{std::move(value)});
    }
  }
  ReadBase(json, group);
  return group;
}

// Writes members only: the caller opens and closes the object, since groups and values each add
// members of their own.
template <class N>
void WriteBase(Writer& writer, const N& node) {
  writer.Key("name");
  PutText(writer, node.Name);
  if (node.Hidden) {
    writer.Key("hidden");
    writer.Bool(*node.Hidden);
  }
  writer.Key("id");
  PutText(writer, node.Id);
  if (node.Meta) {
    writer.Key("meta");
    writer.StartObject();
    WriteMap(writer, "general", node.Meta->General, [&](const wire::Text& text) { PutText(writer, text); });
    writer.EndObject();
  }
}

void WriteVar(Writer& writer, const NodeVar& value) {
  const auto wrap = [&](const char* kind, auto write) {
    writer.StartObject();
    writer.Key(kind);
    writer.StartObject();
    writer.Key("val");
    write();
    writer.EndObject();
    writer.EndObject();
  };
  // The value has one kind, so at most one of these tests succeeds. For a nin of 5, wrap writes
  // {"nin":{"val":5}}, the form that ReadVar takes apart.
  if (const auto* number = value.As<NodeVar::nin>()) wrap("nin", [&] { writer.Int(number->Value.Val); });
  if (const auto* number = value.As<NodeVar::nlo>()) wrap("nlo", [&] { writer.Int64(number->Value.Val); });
  if (const auto* number = value.As<NodeVar::ndb>()) wrap("ndb", [&] { writer.Double(number->Value.Val); });
  if (const auto* truth = value.As<NodeVar::nbo>()) wrap("nbo", [&] { writer.Bool(truth->Value.Val); });
  if (const auto* text = value.As<NodeVar::nst>()) wrap("nst", [&] { PutText(writer, text->Value.Val); });
}

void WriteGroup(Writer& writer, const NodeGroup& group) {
  writer.StartObject();
  writer.Key("children");
  writer.StartArray();
  for (const Node& child : group.Children) {
    writer.StartObject();
    if (const auto* inner = child.As<Node::gr>()) {
      writer.Key("gr");
      WriteGroup(writer, inner->Value);
    } else {
      // A child that is not a group has to be a Node::va, as the pointer is used without a test.
      const NodeValue& value = child.As<Node::va>()->Value;
      writer.Key("va");
      writer.StartObject();
      WriteBase(writer, value);
      writer.Key("value");
      WriteVar(writer, value.Value);
      writer.EndObject();
    }
    writer.EndObject();
  }
  writer.EndArray();
  WriteBase(writer, group);
  writer.EndObject();
}

}  // namespace

whirlo::ClientEvent ReadEvent(std::string_view text) {
  rapidjson::Document json;
  // The size is passed along because a string_view need not end in a null character.
  json.Parse(text.data(), text.size());
  whirlo::ClientEvent event;
  ReadMap(json["varchars"], event.Varchars, Text);
  event.DeviceSessions = json["deviceSessions"].GetInt();
  event.DeviceIdType = Text(json["deviceIdType"]);
  event.DeviceDays = json["deviceDays"].GetInt();
  ReadMap(json["datetimes"], event.Datetimes, Time);
  event.Online = json["online"].GetBool();
  ReadMap(json["int8s"], event.Int8s, [](const Value& value) { return value.GetInt64(); });
  // The cast keeps the low 16 bits, so a number outside the range of int16_t changes: 40000 would
  // become -25536.
  event.Timezone = static_cast<int16_t>(json["timezone"].GetInt());
  event.AppVersion = Text(json["appVersion"]);
  event.EventAt = Time(json["eventAt"]);
  ReadMap(json["int4s"], event.Int4s, [](const Value& value) { return value.GetInt(); });
  event.EventID = static_cast<int16_t>(json["eventID"].GetInt());
  // A date without a time of day has its own pattern, so it does not go through Time; the parsed
  // day is split and narrowed into the three fields.
  const DateTime::Fields day = DateTime::Parse(View(json["eventDate"]), "yyyy-MM-dd").value().Split();
  event.EventDate = {static_cast<int16_t>(day.year), static_cast<uint8_t>(day.month), static_cast<uint8_t>(day.day)};
  event.DeviceId = Text(json["deviceId"]);
  ReadMap(json["doubles"], event.Doubles, [](const Value& value) { return value.GetDouble(); });
  return event;
}

std::string Write(const whirlo::ClientEvent& event) {
  rapidjson::StringBuffer buffer;
  Writer writer(buffer);
  writer.StartObject();
  WriteMap(writer, "varchars", event.Varchars, [&](const wire::Text& text) { PutText(writer, text); });
  writer.Key("deviceSessions");
  writer.Int(event.DeviceSessions);
  writer.Key("deviceIdType");
  PutText(writer, event.DeviceIdType);
  writer.Key("deviceDays");
  writer.Int(event.DeviceDays);
  WriteMap(writer, "datetimes", event.Datetimes, [&](const DateTime& time) { Put(writer, time.WireText()); });
  writer.Key("online");
  writer.Bool(event.Online);
  WriteMap(writer, "int8s", event.Int8s, [&](int64_t value) { writer.Int64(value); });
  writer.Key("timezone");
  writer.Int(event.Timezone);
  writer.Key("appVersion");
  PutText(writer, event.AppVersion);
  writer.Key("eventAt");
  Put(writer, event.EventAt.WireText());
  WriteMap(writer, "int4s", event.Int4s, [&](int32_t value) { writer.Int(value); });
  writer.Key("eventID");
  writer.Int(event.EventID);
  writer.Key("eventDate");
  // Goes through a DateTime to get the zero padding of the pattern: year 2024, month 3, day 5
  // becomes 2024-03-05.
  Put(writer, DateTime(event.EventDate.year, event.EventDate.month, event.EventDate.day).Text("yyyy-MM-dd"));
  writer.Key("deviceId");
  PutText(writer, event.DeviceId);
  WriteMap(writer, "doubles", event.Doubles, [&](double value) { writer.Double(value); });
  writer.EndObject();
  // Copies the text out, since the buffer ends with this function.
  return {buffer.GetString(), buffer.GetSize()};
}

NodeGroup ReadTree(std::string_view text) {
  rapidjson::Document json;
  json.Parse(text.data(), text.size());
  return ReadGroup(json);
}

std::string Write(const NodeGroup& tree) {
  rapidjson::StringBuffer buffer;
  Writer writer(buffer);
  WriteGroup(writer, tree);
  return {buffer.GetString(), buffer.GetSize()};
}

}  // namespace lumora::backend::hand_written
