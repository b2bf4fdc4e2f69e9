/*
 * Translates between the JSON text of a frame and the message structs. The readers share
 * ReadFrame, which walks the object once and hands its members to a lambda that picks out the keys
 * it knows; others are passed over, so members may come in any order. Require then refuses a
 * message that lacks what it cannot do without. The writers put their members in a fixed order.
 * ForLog uses both directions to mask credentials and falls back to a fixed sentence when masking
 * is not enough.
 */
#include "backend/rpc/web_socket/web_socket_messages.h"

#include <simdjson.h>

#include <charconv>
#include <stdexcept>

#include "base/json.h"

namespace lumora::backend {
namespace {

namespace ondemand = simdjson::ondemand;

// The text under a key as the protocol sees it: a string without its quotes, anything else as JSON, null as nothing.
std::string TextOf(ondemand::value value) {
  const ondemand::json_type type = value.type();
  // The type is judged by the first character alone, so "nope" gets this far too; is_null() looks
  // at the whole word.
  if (type == ondemand::json_type::null) return value.is_null() ? "" : throw std::runtime_error("Broken null");
  if (type == ondemand::json_type::string) return std::string(std::string_view(value.get_string()));
  return std::string(std::string_view(simdjson::to_json_string(value)));
}

// Gives every member of the object to `take` once.
template <class Take>
void ReadMembers(ondemand::object object, Take take) {
  for (ondemand::field member : object) {
    const std::string key(std::string_view(member.unescaped_key()));
    take(key, member.value());
  }
}

// A parser serves one document at a time, so `take` must not call ReadFrame itself, nor keep a
// value beyond the call.
template <class Take>
void ReadFrame(std::string_view frame, Take take) {
  thread_local ondemand::parser kept;
  ondemand::parser passing;  // a parser holds on to the memory of its largest text
  // Frames of up to 1 MiB (1048576 bytes) share the parser of their thread; a larger one gets a
  // parser that is freed on return.
  ondemand::parser& parser = frame.size() > 1 << 20 ? passing : kept;
  // simdjson may read some bytes past the end of the text, so it needs a copy with room behind it.
  const simdjson::padded_string padded(frame);
  ondemand::document document = parser.iterate(padded);
  ReadMembers(document.get_object(), take);
  // Here the error is the good case: nothing but white space follows the last brace. The parser
  // would not complain by itself about the "1" in {"kind":"x"} 1.
  if (document.current_location().error() != simdjson::OUT_OF_BOUNDS) {
    throw std::runtime_error("There is something behind the message");
  }
}

// Whether the word "authorization" stands in the text in any way that JSON can spell it, in any case.
bool SpeaksOfCredentials(std::string_view text) {
  constexpr std::string_view word = "authorization";
  size_t found = 0;  // letters of the word
  for (size_t i = 0; i < text.size() && found < word.size(); ++i) {
    unsigned char letter = text[i];
    if (letter == '\\') {  // a frame that is quoted in another has more of them
      if (text.substr(i + 1, 3) != "u00" || i + 5 >= text.size()) continue;
      std::from_chars(&text[i + 4], &text[i + 4] + 2, letter, 16);
      i += 5;
    }
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    // After a miss, another try may have begun with this letter, or with the "a" in the middle of the word.
    found = letter == word[found] ? found + 1 : letter == 'u' && found == 9 ? 2 : letter == 'a';
  }
  return found == word.size();
}

// A message without a kind, or a response without the id it answers, is none.
void Require(const std::string& value, const char* key) {
  // TextOf turns null into an empty text, so {"kind":null} is refused just like a missing kind.
  if (value.empty()) throw std::runtime_error(std::string("The message has no \"") + key + '"');
}

void WriteText(JsonWriter& writer, std::string_view key, std::string_view text) {
  writer.Key(key);
  writer.Text(text);
}

}  // namespace

WebSocketMessageBase ReadMessageBase(std::string_view frame) {
  WebSocketMessageBase message;
  ReadFrame(frame, [&](std::string_view key, ondemand::value value) {
    if (key == "kind") message.Kind = TextOf(value);
  });
  Require(message.Kind, "kind");
  return message;
}

std::string ForLog(std::string_view frame) {
  // Most of the work is spared for a frame without the word; it comes back unchanged, even if it
  // is no JSON.
  if (!SpeaksOfCredentials(frame)) return std::string(frame);
  try {
    auto message = WebSocketPackageMessageJson::Read(frame);
    bool isMasked = false;
    for (auto& [name, value] : message.Headers) {
      // The word may stand anywhere in the name, so "Proxy-Authorization" is masked as well.
      if (!SpeaksOfCredentials(name)) continue;
      value = "...";
      isMasked = true;
    }
    // The data is copied into the log as it is, so a mention there rules out the masked form.
    if (isMasked && !SpeaksOfCredentials(message.Data)) return message.Write();
  } catch (const std::exception&) {
  }
  // Reached when the frame cannot be read as a package, when no header name has the word, or when
  // the data has it too.
  return "(not shown, for it speaks of credentials)";
}

std::string WebSocketPackageMessageJson::Write() const {
  std::string json;
  JsonWriter writer(json);
  writer.BeginObject();
  WriteText(writer, "kind", Kind);
  writer.Key("id");
  // The id is written even when there is none, as null, while the other members are left out when
  // empty.
  Id ? writer.Text(*Id) : writer.Null();
  if (!Service.empty()) WriteText(writer, "service", Service);
  if (!Method.empty()) WriteText(writer, "method", Method);
  if (!Headers.Empty()) {
    writer.Key("headers");
    writer.BeginObject();
    for (const auto& [name, value] : Headers) WriteText(writer, name, value);
    writer.EndObject();
  }
  if (!Data.empty()) {
    writer.Key("data");
    // The data goes in unquoted and unchecked, so it must already be valid JSON.
    writer.Raw(Data);
  }
  writer.EndObject();
  return json;
}

WebSocketPackageMessageJson WebSocketPackageMessageJson::Read(std::string_view frame) {
  WebSocketPackageMessageJson message;
  ReadFrame(frame, [&](std::string_view key, ondemand::value value) {
    if (key == "kind") message.Kind = TextOf(value);
    // Without the test for null, TextOf would make an empty id out of it instead of none.
    if (key == "id" && !value.is_null()) message.Id = TextOf(value);
    if (key == "service") message.Service = TextOf(value);
    if (key == "method") message.Method = TextOf(value);
    if (key == "data") message.Data = TextOf(value);
    if (key == "headers" && !value.is_null()) {
      ReadMembers(value.get_object(),
                  [&](const std::string& name, ondemand::value text) { message.Headers[name] = TextOf(text); });
    }
  });
  Require(message.Kind, "kind");
  return message;
}

std::string WebSocketResponseMessageJson::Write() const {
  // A failure carries plain text, which has to be quoted and escaped; the data of other kinds is
  // JSON already.
  const bool failed = Kind == WebSocketMessageKind::RPC_FAILURE || Kind == WebSocketMessageKind::BUZZER_FAILURE;
  std::string json;
  JsonWriter writer(json);
  writer.BeginObject();
  WriteText(writer, "kind", Kind);
  WriteText(writer, "ref", Ref);
  if (!Data.empty()) {
    writer.Key("data");
    failed ? writer.Text(Data) : writer.Raw(Data);
  }
  writer.EndObject();
  return json;
}

WebSocketResponseMessageJson WebSocketResponseMessageJson::Read(std::string_view frame) {
  WebSocketResponseMessageJson message;
  ReadFrame(frame, [&](std::string_view key, ondemand::value value) {
    if (key == "kind") message.Kind = TextOf(value);
    if (key == "ref") message.Ref = TextOf(value);
    if (key == "data") message.Data = TextOf(value);
  });
  Require(message.Kind, "kind");
  Require(message.Ref, "ref");
  return message;
}

std::string WebSocketFailureMessage::Write() const {
  std::string json;
  JsonWriter writer(json);
  writer.BeginObject();
  WriteText(writer, "kind", Kind);
  WriteText(writer, "cause", Cause);
  WriteText(writer, "data", Data);
  writer.EndObject();
  return json;
}

WebSocketFailureMessage WebSocketFailureMessage::Read(std::string_view frame) {
  WebSocketFailureMessage message;
  // Serves both forms: for members beside the kind and for those of an object under "data".
  const auto take = [&](std::string_view key, ondemand::value value) {
    if (key == "cause") message.Cause = TextOf(value);
    if (key == "data") message.Data = TextOf(value);
  };
  ReadFrame(frame, [&](std::string_view key, ondemand::value value) {
    if (key == "kind") message.Kind = TextOf(value);
    // Looking at the type does not use up the value, so it can still be opened or read afterwards.
    // For {"data":{"cause":"why","data":"what"}} the inner members fill Cause and Data.
    if (key == "data" && value.type() == ondemand::json_type::object) {
      ReadMembers(value.get_object(), take);
    } else {
      take(key, value);
    }
  });
  Require(message.Kind, "kind");
  return message;
}

}  // namespace lumora::backend
