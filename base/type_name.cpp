#include "base/type_name.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>
#include <mutex>
#include <typeindex>
#include <unordered_map>

namespace lumora {
namespace {

std::string DottedName(std::string_view cppName) {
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

}  // namespace

const std::string& detail::LazyName::Get() {
  const std::string* known = made.load(std::memory_order_acquire);
  if (known) return *known;
  auto name = std::make_unique<std::string>(isCpp ? DottedName(text) : std::string(text));
  return made.compare_exchange_strong(known, name.get()) ? *name.release() : *known;
}

std::string_view ShortName(std::string_view fullName) {
  return fullName.substr(fullName.rfind('.') + 1);  // npos + 1 == 0
}

const std::string& TypeName(const std::type_info& type) {
  static std::mutex mutex;
  static auto& names = *new std::unordered_map<std::type_index, std::string>;  // also for who ends with the program
  const std::lock_guard lock(mutex);
  const auto [known, isNew] = names.try_emplace(type);
  if (isNew) {
    int status = 0;
    std::unique_ptr<char, void (*)(void*)> text(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    known->second = DottedName(status == 0 ? text.get() : type.name());
  }
  return known->second;
}

}  // namespace lumora
