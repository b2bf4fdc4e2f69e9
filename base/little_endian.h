#pragma once
#include <bit>
#include <cstring>
#include <stdexcept>
#include <string_view>

namespace lumora {

// The number that stands there in a file's bytes, the lowest byte first. Throws std::runtime_error if they end earlier.
template <class T>
T NumberAt(std::string_view bytes, size_t at) {
  static_assert(std::endian::native == std::endian::little);
  T number{};
  if (at > bytes.size() || bytes.size() - at < sizeof number) throw std::runtime_error("the file ends too early");
  std::memcpy(&number, bytes.data() + at, sizeof number);
  return number;
}

}  // namespace lumora
