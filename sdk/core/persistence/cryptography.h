#pragma once
#include <string>
#include <string_view>

namespace lumora {

// The cipher of the SDK's files: AES-256 in CBC mode, with a key derived from a password. Every operation throws
// std::runtime_error for what it cannot read. For any thread.
struct Cryptography {
  std::string salt, vector;  // 16 bytes each

  std::string Encrypt(std::string_view text, std::string_view password) const;  // to Base64
  std::string Decrypt(std::string_view base64, std::string_view password) const;
  std::string EncryptBytes(std::string_view bytes, std::string_view password) const;
  std::string DecryptBytes(std::string_view bytes, std::string_view password) const;
};

}  // namespace lumora
