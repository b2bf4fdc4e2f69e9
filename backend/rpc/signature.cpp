#include "backend/rpc/signature.h"

#include <openssl/evp.h>

#include <algorithm>
#include <stdexcept>
#include <vector>

#include "base/text.h"

namespace lumora::backend {
namespace {

std::string Digest(const EVP_MD* kind, std::string_view text, const char* digits) {
  unsigned char bytes[EVP_MAX_MD_SIZE];
  unsigned int size = 0;
  if (!EVP_Digest(text.data(), text.size(), bytes, &size, kind, nullptr)) throw std::runtime_error("No digest");
  std::string hex;
  for (unsigned int i = 0; i < size; ++i) {
    hex += digits[bytes[i] >> 4];
    hex += digits[bytes[i] & 15];
  }
  return hex;
}

void FoldObject(const Json& object, std::string& text) {
  std::vector<const Json::Member*> sorted;
  for (const auto& member : object.Members()) sorted.push_back(&member);
  std::ranges::sort(sorted, IsBeforeInUtf16, &Json::Member::key);
  text += '{';
  for (const auto* member : sorted) {
    text += member->key + '=';
    FoldJson(member->value, text);
  }
  text += '}';
}

}  // namespace

bool IsBeforeInUtf16(std::string_view a, std::string_view b) {
  const auto rank = [](unsigned char byte) { return byte == 0xee || byte == 0xef ? byte + 0x100 : byte; };
  const auto [one, other] = std::ranges::mismatch(a, b);
  return other != b.end() && (one == a.end() || rank(*one) < rank(*other));
}

std::string ComputeSignature(std::string_view signable, std::string_view timestamp) {
  const Json body = Json::Parse(signable);
  if (!body.IsObject()) body.Fail("Only a JSON object can be signed");
  std::string text;
  FoldJson(Json::Object({{"timestamp", timestamp}, {"body", body}}), text);

  std::string header;
  JsonWriter writer(header);
  writer.BeginObject();
  writer.Key("sig");
  writer.Text(Digest(EVP_md5(), text, "0123456789ABCDEF"));
  writer.Key("timestamp");
  writer.Text(timestamp);
  writer.EndObject();
  return ToBase64(header);
}

void FoldJson(const Json& value, std::string& text) {
  switch (value.GetKind()) {
    case Json::Kind::Object:
      FoldObject(value, text);
      break;
    case Json::Kind::List:
      text += '[';
      for (const auto& item : value.Items()) FoldJson(item, text);
      text += ']';
      break;
    case Json::Kind::Number:
      text += "n:" + value.Number();
      break;
    case Json::Kind::Bool:
      text += value.Bool() ? "b:true" : "b:false";
      break;
    case Json::Kind::Null:
      text += "n:null";
      break;
    case Json::Kind::Text:
      text += "s:" + value.Text();
      break;
  }
  text += '\n';
}

std::string ComputeSignatureObsolete(std::string_view signable, std::string_view salt, std::string_view key) {
  return Digest(EVP_sha256(), std::string(signable).append(salt).append(key), "0123456789abcdef");
}

}  // namespace lumora::backend
