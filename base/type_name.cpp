#include "base/type_name.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace lumora {

std::string detail::DottedName(std::string_view cppName) {
  std::string name;
  for (size_t i = 0; i < cppName.size(); ++i) {
    if (cppName.substr(i).starts_with("lumora::")) {
      i += 7;
    } else if (cppName.substr(i).starts_with("::")) {
      name += '.';
      ++i;
    } else {
      name += cppName[i];
    }
  }
  return name;
}

std::string TypeName(const std::type_info& type) {
  int status = 0;
  std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
  return detail::DottedName(status == 0 ? text.get() : type.name());
}

}  // namespace lumora
