#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Bytes as zip archives and PNG pictures pack them, and the sum that both keep.
namespace lumora {

enum class Deflated { Bare, WithSum };  // in an archive, in a picture

// The effort is 1 to 12: from 10 on it takes very long.
std::string Deflate(std::string_view plain, Deflated form, int effort);
// False when they are damaged or do not fill the room exactly.
bool Inflate(std::string_view packed, Deflated form, std::span<char> room);

uint32_t Crc32(std::string_view bytes);

}  // namespace lumora
