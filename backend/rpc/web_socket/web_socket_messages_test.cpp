/*
 * Holds the JSON of the messages fixed, in both directions. Written frames are compared as whole
 * strings, so the order of the members and the omission of empty ones are part of what is checked.
 * Further tests cover the two forms of a failure, what ForLog lets through, and the frames that
 * must be refused.
 */
#include "backend/rpc/web_socket/web_socket_messages.h"

#include <gtest/gtest.h>

namespace lumora::backend {
namespace {

using Kind = WebSocketMessageKind;

TEST(WebSocketMessages, PackagesLeaveOutWhatIsEmpty) {
  WebSocketPackageMessageJson call;
  call.Kind = Kind::RPC_REQUEST;
  EXPECT_EQ(call.Write(), R"({"kind":"rpc:request","id":null})");
  call.Id = "7";
  call.Service = "RoomService";
  call.Method = "join";
  // The space and the "1.0" would show if the data were parsed and written anew instead of copied.
  call.Data = R"({"room": 1.0})";
  call.Headers["Authorization"] = "Bearer \"me\"";
  const std::string text = call.Write();
  EXPECT_EQ(text, R"({"kind":"rpc:request","id":"7","service":"RoomService","method":"join",)"
                  R"("headers":{"Authorization":"Bearer \"me\""},"data":{"room": 1.0}})");

  const auto read = WebSocketPackageMessageJson::Read(text);
  EXPECT_EQ(read.Write(), text);
  EXPECT_EQ(read.Data, call.Data);
  EXPECT_EQ(read.Headers, call.Headers);
  // Null headers, a null id, an unknown member and a kind that comes last are all accepted.
  EXPECT_EQ(WebSocketPackageMessageJson::Read(R"({"headers":null,"id":null,"new":[{}],"kind":"x"})").Id, std::nullopt);
}

TEST(WebSocketMessages, ResponsesCarryJsonAndFailuresCarryText) {
  WebSocketResponseMessageJson answer;
  answer.Ref = "7";
  answer.Kind = Kind::RPC_RESPONSE;
  EXPECT_EQ(answer.Write(), R"({"kind":"rpc:response","ref":"7"})");
  answer.Data = "[1]";
  EXPECT_EQ(answer.Write(), R"({"kind":"rpc:response","ref":"7","data":[1]})");
  for (const auto kind : {Kind::RPC_FAILURE, Kind::BUZZER_FAILURE}) {
    answer.Kind = kind;
    answer.Data = "a \"b\"\n";
    // In the raw literal \n is a backslash and an "n", the escaped form of the real line break in
    // Data.
    EXPECT_EQ(answer.Write(), R"({"kind":")" + std::string(kind) + R"(","ref":"7","data":"a \"b\"\n"})");
    EXPECT_EQ(WebSocketResponseMessageJson::Read(answer.Write()).Data, answer.Data);
  }
  // A null counts as no data, and the space behind the object does no harm.
  EXPECT_EQ(WebSocketResponseMessageJson::Read(R"({"data":null,"ref":"7","kind":"rpc:response"} )").Data, "");
}

TEST(WebSocketMessages, FailuresAreReadInBothForms) {
  WebSocketFailureMessage failure;
  failure.Kind = Kind::FAILURE;
  failure.Cause = "why";
  failure.Data = "what";
  EXPECT_EQ(failure.Write(), R"({"kind":"?:failure","cause":"why","data":"what"})");
  for (const std::string& text :
       {failure.Write(), std::string(R"({"kind":"?:failure","data":{"cause":"why","data":"what"}})")}) {
    const auto read = WebSocketFailureMessage::Read(text);
    EXPECT_EQ(read.Cause, "why");
    EXPECT_EQ(read.Data, "what");
  }
}

TEST(WebSocketMessages, ShowNoCredentialsInLogs) {
  EXPECT_EQ(ForLog(R"({"kind":"rpc:request","id":"1","headers":{"authorization":"Bearer me","A":"b"}})"),
            R"({"kind":"rpc:request","id":"1","headers":{"authorization":"...","A":"b"}})");
  for (const char* frame : {
           R"({"kind":"?:failure","data":"{\"Authorization\":\"Bearer me\""})",
           R"({"kind":"?:failure","data":"{\"Auth\\u006frization\":\"Bearer me\""})",
           R"({"kind":"x","headers":{"AUTHORIZATION":"Bearer me"}})",
           R"({"kind":"x","headers":{"Authorization":"Bearer me","authorization":"Bearer you"}})",
           R"({"kind":"x","headers":{"A\u0055thorization":"Bearer me"}})",
           R"({"kind":"x","headers":{"Authorization":"Bearer me"},"data":{"Authorization":"Bearer me"}})",
       }) {
    EXPECT_EQ(ForLog(frame).find("Bearer"), std::string::npos) << frame;
  }
  // Begins the word without finishing it and ends in an escape too short to decode, so it must
  // come back unchanged.
  EXPECT_EQ(ForLog(R"(an author's caf\u00e9 \u00)"), R"(an author's caf\u00e9 \u00)");
}

TEST(WebSocketMessages, RefuseWhatIsNoMessage) {
  // Responses need both a kind and a ref, which makes them the strictest reader. Besides missing
  // members, the frames have broken ends, text behind the object and a byte that is not UTF-8.
  for (const char* frame :
       {"", "{", "[]", "7", "{}", R"({"kind":)", R"({"kind":"rpc:response"})", R"({"kind":null,"ref":"7"})",
        R"({"kind":"rpc:response","ref":"7","data":{)", R"({"kind":"x","ref":"7"}{})",
        R"({"kind":"x","ref":"7"} what })", R"({"kind":"x","ref":"7"}})", R"({"kind":"x","ref":"7"} 1)",
        "{\"kind\":\"\xff\",\"ref\":\"1\"}"}) {
    EXPECT_THROW(WebSocketResponseMessageJson::Read(frame), std::exception) << frame;
  }
}

}  // namespace
}  // namespace lumora::backend
