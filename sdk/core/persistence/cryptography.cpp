#include "sdk/core/persistence/cryptography.h"

#include <openssl/evp.h>
#include <openssl/sha.h>

#include <memory>
#include <stdexcept>

#include "base/text.h"

namespace lumora {
namespace {

constexpr int CipherBlock = 16;

const unsigned char* BytesOf(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

std::string Sha1Of(std::string_view bytes) {
  unsigned char digest[SHA_DIGEST_LENGTH];
  return {reinterpret_cast<char*>(SHA1(BytesOf(bytes), bytes.size(), digest)), sizeof(digest)};
}

std::string RunCipher(const Cryptography& cipher, bool encrypts, std::string_view input, std::string_view password) {
  if (cipher.vector.size() != CipherBlock) throw std::runtime_error("The cipher's vector must have 16 bytes.");
  const std::string base = Sha1Of(std::string(password) + cipher.salt);
  const std::string key = Sha1Of(base) + Sha1Of('1' + base);  // the first 32 bytes count

  const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  std::string output(input.size() + CipherBlock, '\0');
  auto* const out = reinterpret_cast<unsigned char*>(output.data());
  int most = 0, rest = 0;
  if (!EVP_CipherInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, BytesOf(key), BytesOf(cipher.vector), encrypts) ||
      !EVP_CipherUpdate(context.get(), out, &most, BytesOf(input), static_cast<int>(input.size())) ||
      !EVP_CipherFinal_ex(context.get(), out + most, &rest))
    throw std::runtime_error("The data is damaged, or was encrypted with another key.");
  output.resize(most + rest);
  return output;
}

}  // namespace

std::string Cryptography::Encrypt(std::string_view text, std::string_view password) const {
  return ToBase64(EncryptBytes(text, password));
}

std::string Cryptography::Decrypt(std::string_view base64, std::string_view password) const {
  std::string bytes;
  if (!FromBase64(base64, bytes)) throw std::runtime_error("The text is not Base64.");
  return DecryptBytes(bytes, password);
}

std::string Cryptography::EncryptBytes(std::string_view bytes, std::string_view password) const {
  return RunCipher(*this, true, bytes, password);
}

std::string Cryptography::DecryptBytes(std::string_view bytes, std::string_view password) const {
  return RunCipher(*this, false, bytes, password);
}

}  // namespace lumora
