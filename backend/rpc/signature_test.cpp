#include "backend/rpc/signature.h"

#include <gtest/gtest.h>

#include "base/text.h"

namespace lumora::backend {
namespace {

std::string Fold(std::string_view json) {
  std::string text;
  FoldJson(Json::Parse(json), text);
  return text;
}

TEST(Signature, FoldsEveryKindOfValueIntoItsOwnForm) {
  EXPECT_EQ(Fold(R"({"timestamp":"T","body":{"b":1,"a":"x"}})"), "{body={a=s:x\nb=n:1\n}\ntimestamp=s:T\n}\n");
  EXPECT_EQ(Fold(R"([{"b":true,"a":[]},{},-2.5,false,null,"k=\"v\"\n"])"),
            "[{a=[]\nb=b:true\n}\n{}\nn:-2.5\nb:false\nn:null\ns:k=\"v\"\n\n]\n");
  EXPECT_EQ(Fold("{\"\uFF21\":1,\"🐢\":2,\"é\":3}"), "{é=n:3\n🐢=n:2\n\uFF21=n:1\n}\n");
}

// The digest was computed with md5sum over the canonical text.
TEST(Signature, PacksDigestAndTimestampIntoTheHeader) {
  std::string header;
  ASSERT_TRUE(FromBase64(ComputeSignature(R"({"b":1,"a":"x"})", "T"), header));
  EXPECT_EQ(header, R"({"sig":"5D661D5DB29947D50C1195DC59887DD4","timestamp":"T"})");
}

TEST(Signature, DoesNotDependOnTheOrderOrLayoutOfTheBody) {
  EXPECT_EQ(ComputeSignature(R"({"a":1,"b":{"c":2,"d":3}})", "T"),
            ComputeSignature("{ \"b\" : { \"d\" : 3,\n \"c\" : 2 }, \"a\" : 1 }", "T"));
  EXPECT_NE(ComputeSignature(R"({"a":1})", "T"), ComputeSignature(R"({"a":1})", "U"));
}

TEST(Signature, RefusesABodyThatIsNoObject) {
  for (const char* body : {"", "[]", "null", "{\"a\":"}) EXPECT_THROW(ComputeSignature(body, "T"), JsonError) << body;
}

TEST(Signature, TheOlderFormIsAPlainDigestOfAllThreeTexts) {
  EXPECT_EQ(ComputeSignatureObsolete("a", "b", "c"),
            "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

}  // namespace
}  // namespace lumora::backend
