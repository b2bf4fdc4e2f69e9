#pragma once
#include <cstddef>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>

// The members of a plain struct with their names, without the struct having to list them:
//
//   ForEachMember(signal, [](std::string_view name, auto& member) { ... });
//
// It may have up to six, each of which can be made from {}, and a base class only if it has none.
namespace lumora {
namespace detail {

// Counts the members by trying how many values the struct can be made of.
template <class T>
constexpr auto AddressesOfMembers(T& whole) {
  if constexpr (requires { T{{}, {}, {}, {}, {}, {}}; }) {
    auto& [a, b, c, d, e, f] = whole;
    return std::tuple(&a, &b, &c, &d, &e, &f);
  } else if constexpr (requires { T{{}, {}, {}, {}, {}}; }) {
    auto& [a, b, c, d, e] = whole;
    return std::tuple(&a, &b, &c, &d, &e);
  } else if constexpr (requires { T{{}, {}, {}, {}}; }) {
    auto& [a, b, c, d] = whole;
    return std::tuple(&a, &b, &c, &d);
  } else if constexpr (requires { T{{}, {}, {}}; }) {
    auto& [a, b, c] = whole;
    return std::tuple(&a, &b, &c);
  } else if constexpr (requires { T{{}, {}}; }) {
    auto& [a, b] = whole;
    return std::tuple(&a, &b);
  } else {
    auto& [a] = whole;
    return std::tuple(&a);
  }
}

// Room for a T that is never made: only the addresses of its members are taken.
template <class T>
union Unmade {
  constexpr Unmade() : nothing() {}
  constexpr ~Unmade() {}
  char nothing;
  T whole;
};
template <class T>
inline Unmade<T> unmade;

// The compiler spells such an address as "(& unmade<Won>.Unmade<Won>::whole.Won::level)".
template <auto Address>
constexpr std::string_view MemberName() {
  std::string_view text = __PRETTY_FUNCTION__;
  text = text.substr(0, text.find(';'));
  text = text.substr(0, text.find_last_not_of(")]") + 1);
  return text.substr(text.find_last_of(".:") + 1);
}

}  // namespace detail

template <class T, class Visit>
void ForEachMember(T& whole, const Visit& visit) {
  static_assert(std::is_aggregate_v<T>, "only the members of plain structs can be told");
  if constexpr (!std::is_empty_v<T>) {
    const auto members = detail::AddressesOfMembers(whole);
    [&]<size_t... I>(std::index_sequence<I...>) {
      (visit(detail::MemberName<std::get<I>(detail::AddressesOfMembers(detail::unmade<T>.whole))>(),
             *std::get<I>(members)),
       ...);
    }
    (std::make_index_sequence<std::tuple_size_v<decltype(members)>>());
  }
}

}  // namespace lumora
