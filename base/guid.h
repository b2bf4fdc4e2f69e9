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
  // Reads 32 hex digits, plain or as 8-4-4-4-12, with or without braces.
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
