#pragma once
#include <atomic>
#include <concepts>
#include <string>
#include <string_view>
#include <typeinfo>

namespace lumora {

// Names a class for saved files, sorting and log lines where its C++ name is not the right one:
//
//   struct LivesPlayerProfile : BasePlayerProfile {
//     static constexpr NameOf<LivesPlayerProfile> FullName = "Zembla.Modules.Lives.Entities.LivesPlayerProfile";
//   };
//
// A class derived from it needs a name of its own; it does not inherit this one.
template <class T>
struct NameOf {
  constexpr NameOf(const char* text) : text(text) {}
  std::string_view text;
};

namespace detail {
template <class T>
constexpr std::string_view CompilerName() {
  std::string_view text = __PRETTY_FUNCTION__;
  text.remove_prefix(text.find("T = ") + 4);
  return text.substr(0, text.find_first_of(";]"));
}
// A name that is worked out when it is first asked for, on any thread.
struct LazyName {
  const std::string& Get();
  std::string_view text;
  bool isCpp = false;
  std::atomic<const std::string*> made = nullptr;
};
template <class T>
concept Named = requires {
  { T::FullName } -> std::same_as<const NameOf<T>&>;
};
}  // namespace detail

// The full name of a class, parts joined by dots: "Zembla.Modules.Lives.Entities.LivesPlayerProfile", or for a class
// that names itself nowhere its C++ name without the game's own namespace ("LivesManager", "puzzle.Group").
template <class T>
const std::string& TypeName() {
  if constexpr (detail::Named<T>) {
    static constinit detail::LazyName name{T::FullName.text};
    return name.Get();
  } else {
    static constinit detail::LazyName name{detail::CompilerName<T>(), true};
    return name.Get();
  }
}

// The C++ name of an object's class, for log lines.
const std::string& TypeName(const std::type_info& type);

// What follows the last dot of a full name.
std::string_view ShortName(std::string_view fullName);

template <class T>
std::string_view ShortTypeName() {
  return ShortName(TypeName<T>());
}

}  // namespace lumora
