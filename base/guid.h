#pragma once
#include <array>
#include <compare>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace lumora {

// A 128-bit identifier, in the order of its text form.
struct Guid {
  std::array<uint8_t, 16> bytes{};

  static Guid New();  // random (version 4)
  // Reads 32 hex digits, plain or as 8-4-4-4-12, bare, in braces or in round brackets; also the form of a C
  // initialiser, {0x0f8fad5b,0xd9cb,0x469f,{0xa1,0x65,0x70,0x86,0x77,0x28,0x95,0x0e}}. White space may stand around it.
  static std::optional<Guid> Parse(std::string_view text);

  bool IsEmpty() const { return *this == Guid(); }
  std::string Text() const;  // "0f8fad5b-d9cb-469f-a165-70867728950e"
  auto operator<=>(const Guid&) const = default;
};

}  // namespace lumora

template <>
struct std::hash<lumora::Guid> {
  size_t operator()(const lumora::Guid& guid) const noexcept;
};
