/*
 * Packs and unpacks whole blocks in one go with libdeflate, either as a bare deflate stream or in
 * a zlib wrapper. Both sides must name the same form.
 */
#include "base/deflate.h"

#include <libdeflate.h>

#include <memory>
#include <new>

namespace lumora {

std::string Deflate(std::string_view plain, Deflated form, int effort) {
  const std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> compressor(
      libdeflate_alloc_compressor(effort), libdeflate_free_compressor);
  // libdeflate also gives null for an effort outside its range of levels.
  if (!compressor) throw std::bad_alloc();
  const auto pack = form == Deflated::Bare ? libdeflate_deflate_compress : libdeflate_zlib_compress;
  // The zlib bound covers the bare form too, which lacks only the wrapper. The string is then cut
  // to the size really written.
  std::string packed(libdeflate_zlib_compress_bound(compressor.get(), plain.size()), '\0');
  packed.resize(pack(compressor.get(), plain.data(), plain.size(), packed.data(), packed.size()));
  return packed;
}

bool Inflate(std::string_view packed, Deflated form, std::span<char> room) {
  const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> decompressor(
      libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
  if (!decompressor) throw std::bad_alloc();
  const auto unpack = form == Deflated::Bare ? libdeflate_deflate_decompress : libdeflate_zlib_decompress;
  // With null for the written size, libdeflate succeeds only if the output fills `room` exactly.
  return unpack(decompressor.get(), packed.data(), packed.size(), room.data(), room.size(), nullptr) ==
         LIBDEFLATE_SUCCESS;
}

uint32_t Crc32(std::string_view bytes) { return libdeflate_crc32(0, bytes.data(), bytes.size()); }

}  // namespace lumora
