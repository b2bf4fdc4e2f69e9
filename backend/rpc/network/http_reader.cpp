/*
 * Turns the bytes of a connection into messages with the http_parser library. Read feeds the
 * parser, whose callbacks gather target, headers and body in a Parser; when the head is complete,
 * EndHead judges it and may set a status for refusal, which stops the parsing. At a message's end
 * the parser pauses, so that the bytes behind it stay with the caller. Take must then be called
 * before the next Read, as it hands the message out and puts a fresh Parser in place.
 */
#include "backend/rpc/network/http_reader.h"

#include <http_parser.h>

#include <charconv>
#include <optional>
#include <utility>
#include <vector>

#include "base/text.h"

namespace lumora::backend {
namespace {

// The path with its escapes read and its detours taken out, so that it never leads above "/".
std::optional<std::string> PlainPath(std::string_view escaped) {
  std::string path;
  for (size_t i = 0; i < escaped.size(); ++i) {
    unsigned char letter = escaped[i];
    if (letter == '%') {
      const char* digits = escaped.data() + i + 1;
      // Both digits must be there and be read: "%4" at the end and "%4g" make the whole path
      // invalid.
      if (i + 2 >= escaped.size() || std::from_chars(digits, digits + 2, letter, 16).ptr != digits + 2) return {};
      i += 2;
    }
    if (letter < ' ') return {};
    path += static_cast<char>(letter);
  }
  // Escapes are read by now, so encoded dots and slashes count like plain ones: "/a/%2E%2E/b/" has
  // become "/a/../b/" and ends as "/b/". A ".." with nothing before it is ignored.
  std::vector<std::string> steps;
  bool isFolder = false;
  for (std::string& step : Split(path, '/')) {
    isFolder = step.empty() || step == "." || step == "..";
    if (step == ".." && !steps.empty()) steps.pop_back();
    if (!isFolder) steps.push_back(std::move(step));
  }
  return '/' + Join(steps, "/") + (isFolder && !steps.empty() ? "/" : "");
}

}  // namespace

struct HttpReader::Parser {
  explicit Parser(Kind kind) : kind(kind) {
    http_parser_init(&state, kind == Kind::Requests ? HTTP_REQUEST : HTTP_RESPONSE);
    // The callbacks find their Parser through this pointer, so it must not move; HttpReader holds
    // it by unique_ptr.
    state.data = this;
  }

  void AddToName(std::string_view part) {
    if (hasHead) return;  // headers behind a body count for nothing
    // A name may come in pieces when the bytes were split within it. The first piece after a value
    // opens a new pair, later ones are appended: "Hos" and "t" give one "Host".
    if (!std::exchange(isInName, true)) message.headers.emplace_back();
    message.headers.back().first += part;
  }
  void AddToValue(std::string_view part) {
    isInName = false;
    if (!hasHead && !message.headers.empty()) message.headers.back().second += part;
  }
  void AddToBody(std::string_view part) {
    // Checked before adding, so the body never grows past the limit, even when it comes in chunks
    // without an announced length.
    if (message.body.size() + part.size() > maxMessageSize) refusal = 413;
    if (!refusal) message.body += part;
  }

  void EndHead() {
    hasHead = true;
    for (auto& [name, value] : message.headers) {
      value = std::string(Trim(value));
      if (name.find(' ') != name.npos) refusal = 400;
      if (EqualsIgnoreCase(name, "Transfer-Encoding") && !EqualsIgnoreCase(value, "chunked")) refusal = 501;
    }
    // HTTP/1.0 connections count as not kept, even if the peer asks for it.
    message.keepsConnection = http_should_keep_alive(&state) && state.http_minor > 0;
    message.wantsWebSocket = state.upgrade && EqualsIgnoreCase(FindHeader(message.headers, "Upgrade"), "websocket");
    if (kind == Kind::Answers) {
      message.status = state.status_code;
      return;
    }
    message.method = http_method_str(static_cast<http_method>(state.method));
    // Later checks overwrite earlier ones: a bad target in a request of version 2 is refused with
    // 505, not 400.
    if (!ReadTarget()) refusal = 400;
    if (state.http_major != 1) refusal = 505;
    if ((state.flags & F_CONTENTLENGTH) && state.content_length > maxMessageSize) refusal = 413;
    isWaiting = state.http_minor > 0 && EqualsIgnoreCase(FindHeader(message.headers, "Expect"), "100-continue");
  }

  bool ReadTarget() {
    http_parser_url parts{};
    // The library stores offsets and lengths of the parts in 16 bits, so a longer target could not
    // be described.
    if (target.empty() || target.size() > UINT16_MAX) return false;
    if (http_parser_parse_url(target.data(), target.size(), false, &parts) != 0) return false;
    const auto text = [&](int part) { return target.substr(parts.field_data[part].off, parts.field_data[part].len); };
    const std::optional<std::string> path = PlainPath(text(UF_PATH));
    message.path = path.value_or("");
    message.query = text(UF_QUERY);
    return path.has_value();
  }

  static Parser& Of(http_parser* state) { return *static_cast<Parser*>(state->data); }
  template <void (Parser::*add)(std::string_view)>
  static int OnPart(http_parser* state, const char* part, size_t size) {
    (Of(state).*add)({part, size});
    return Of(state).refusal;
  }
  static int OnTarget(http_parser* state, const char* part, size_t size) {
    Of(state).target.append(part, size);
    return 0;
  }
  static int OnHead(http_parser* state) {
    // These numbers are the library's: 1 tells it that no body follows, which is how reading an
    // answer ends with its head.
    constexpr int goOn = 0, withoutBody = 1, fail = -1;
    Of(state).EndHead();
    return Of(state).refusal ? fail : Of(state).kind == Kind::Answers ? withoutBody : goOn;
  }
  static int OnEnd(http_parser* state) {
    Of(state).isComplete = true;
    // Without the pause, a second request in the same bytes would be added to this message.
    http_parser_pause(state, true);
    return 0;
  }

  const Kind kind;
  http_parser state;
  HttpMessage message;
  std::string target;
  bool isInName = false, hasHead = false, isWaiting = false, isComplete = false;
  int refusal = 0;
};

HttpReader::HttpReader(Kind kind) : parser(std::make_unique<Parser>(kind)) {}
HttpReader::~HttpReader() = default;

HttpReader::Result HttpReader::Read(std::string_view& bytes) {
  static constexpr http_parser_settings settings{.on_url = Parser::OnTarget,
                                                 .on_header_field = Parser::OnPart<&Parser::AddToName>,
                                                 .on_header_value = Parser::OnPart<&Parser::AddToValue>,
                                                 .on_headers_complete = Parser::OnHead,
                                                 .on_body = Parser::OnPart<&Parser::AddToBody>,
                                                 .on_message_complete = Parser::OnEnd};
  bytes.remove_prefix(http_parser_execute(&parser->state, &settings, bytes.data(), bytes.size()));
  // Must come before the check for errors, because a paused parser reports the pause as one.
  if (parser->isComplete) return Result::Complete;
  if (parser->state.http_errno != HPE_OK) return Result::Refused;
  // Cleared when told, so the caller hears of the wish for "100 Continue" once per message.
  return std::exchange(parser->isWaiting, false) ? Result::Waiting : Result::Incomplete;
}

HttpMessage HttpReader::Take() {
  return std::move(std::exchange(parser, std::make_unique<Parser>(parser->kind))->message);
}

size_t HttpReader::Unfinished() const { return parser->message.body.size(); }

int HttpReader::Refusal() const {
  // An own refusal goes first; of the library's errors, only too large a head has a status of its
  // own.
  return parser->refusal ? parser->refusal : parser->state.http_errno == HPE_HEADER_OVERFLOW ? 431 : 400;
}

}  // namespace lumora::backend
