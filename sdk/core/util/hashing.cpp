#include "sdk/core/util/hashing.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <span>

#include "base/deflate.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

std::string LowerHex(std::span<const unsigned char> bytes) {
  std::string text;
  for (const unsigned char byte : bytes) text += {"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]};
  return text;
}

std::string DigestOf(const EVP_MD* kind, std::string_view bytes) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  if (!EVP_Digest(bytes.data(), bytes.size(), digest, &size, kind, nullptr)) throw std::runtime_error("No digest");
  return LowerHex({digest, size});
}

}  // namespace

std::string SHA256Digest::Get(std::string_view bytes) { return DigestOf(EVP_sha256(), bytes); }

std::string QVBaseHashAlgorithm::GetMD5(std::string_view bytes) { return DigestOf(EVP_md5(), bytes); }

std::string QVBaseHashAlgorithm::GetCRC(std::string_view bytes) {
  const uint32_t sum = Crc32(bytes);
  const unsigned char digest[] = {uint8_t(sum >> 24), uint8_t(sum >> 16), uint8_t(sum >> 8), uint8_t(sum)};
  return LowerHex(digest);
}

std::string QVBaseHashAlgorithm::GetHMAC(std::string_view bytes, std::string_view key) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  if (!HMAC(EVP_sha1(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const unsigned char*>(bytes.data()),
            bytes.size(), digest, &size))
    throw std::runtime_error("No digest");
  return LowerHex({digest, size});
}

HashController::HashController(SdkRuntime& sdk, std::shared_ptr<QVBaseHashAlgorithm> given)
    : BaseController(sdk), custom(std::move(given)) {
  if (sdk.Settings().Bundles.Hashing.HashAlgorithm == AvaliableHashAlgorithm::Custom && !custom)
    QVDebug::Bundles.LogError("QVBaseHashAlgorithm:: QVApi.CustomHashAlgorithm is null! Using Sha256.");
}

bool HashController::HashEnabled() const {
  return sdk.Settings().Bundles.Hashing.HashAlgorithm != AvaliableHashAlgorithm::None;
}

std::optional<std::string> HashController::Compute(std::string_view bytes, const std::string& path) const {
  switch (sdk.Settings().Bundles.Hashing.HashAlgorithm) {
    case AvaliableHashAlgorithm::None:
      return {};
    case AvaliableHashAlgorithm::SHA256:
      return QVBaseHashAlgorithm::GetSHA256(bytes);
    case AvaliableHashAlgorithm::MD5:
      return QVBaseHashAlgorithm::GetMD5(bytes);
    case AvaliableHashAlgorithm::CRC:
      return QVBaseHashAlgorithm::GetCRC(bytes);
    case AvaliableHashAlgorithm::HMAC:
      return QVBaseHashAlgorithm::GetHMAC(bytes, sdk.Settings().Keys.HmacKey);
    case AvaliableHashAlgorithm::Custom:
      break;
  }
  try {
    return custom ? custom->ComputeHash(bytes, path) : QVBaseHashAlgorithm::GetSHA256(bytes);
  } catch (const std::exception& error) {
    QVDebug::Bundles.LogError("QVBaseHashAlgorithm:: Custom hash function is failed with exception: \"{0}\"!",
                              {error.what()});
    return "";
  }
}

}  // namespace lumora
