#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "sdk/core/base_controller.h"

// Digests as lower-case hexadecimal texts. For any thread.
namespace lumora {

struct SHA256Digest {
  static std::string Get(std::string_view bytes);
};

// How stored files are checked. The game may bring its own, built on these.
class QVBaseHashAlgorithm {
 public:
  virtual ~QVBaseHashAlgorithm() = default;
  virtual std::string ComputeHash(std::string_view bytes, const std::string& filePath) = 0;

  static std::string GetSHA256(std::string_view bytes) { return SHA256Digest::Get(bytes); }
  static std::string GetMD5(std::string_view bytes);
  static std::string GetCRC(std::string_view bytes);
  static std::string GetHMAC(std::string_view bytes, std::string_view key);  // with SHA-1
};

// Hashes with the algorithm that the settings choose.
class HashController : public BaseController {
 public:
  explicit HashController(SdkRuntime& sdk, std::shared_ptr<QVBaseHashAlgorithm> custom = nullptr);

  bool HashEnabled() const;
  // Nothing while hashing is off; the empty text when the game's algorithm throws.
  std::optional<std::string> Compute(std::string_view bytes, const std::string& path) const;

 private:
  const std::shared_ptr<QVBaseHashAlgorithm> custom;
};

}  // namespace lumora
