/*
 * Turns the current call stack into text, one line per frame. StackTrace collects the return
 * addresses and looks each up among the program's own functions, a sorted list made on first use
 * from the symbol table of its executable. For other addresses it takes the symbol out of the line
 * that backtrace_symbols gives. Mangled names are then made readable.
 */
#include <cxxabi.h>
#include <elf.h>
#include <execinfo.h>
#include <fcntl.h>
#include <link.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/log.h"
#include "base/text.h"

namespace lumora::log {
namespace {

// Covers the addresses from begin up to, but not including, end. The name points into the mapped
// file, so that mapping must never be undone.
struct Function {
  uintptr_t begin, end;
  const char* name;
};

// The program's own file, which stays mapped for the names. Empty when it cannot be read.
std::span<const char> OwnFile() {
  const int file = open("/proc/self/exe", O_RDONLY | O_CLOEXEC);
  if (file < 0) return {};
  struct stat status {};
  fstat(file, &status);
  void* const bytes = mmap(nullptr, status.st_size, PROT_READ, MAP_PRIVATE, file, 0);
  // A mapping outlives its descriptor.
  close(file);
  if (bytes == MAP_FAILED) return {};
  return {static_cast<const char*>(bytes), static_cast<size_t>(status.st_size)};
}

// Of the program itself, by address. Its symbols are not exported, so the system cannot name them.
std::vector<Function> OwnFunctions() {
  const std::span<const char> file = OwnFile();
  if (file.size() < sizeof(ElfW(Ehdr)) || std::memcmp(file.data(), ELFMAG, SELFMAG) != 0) return {};
  const auto* header = reinterpret_cast<const ElfW(Ehdr)*>(file.data());
  const std::span sections(reinterpret_cast<const ElfW(Shdr)*>(file.data() + header->e_shoff), header->e_shnum);
  const auto table = std::ranges::find(sections, uint32_t{SHT_SYMTAB}, &ElfW(Shdr)::sh_type);
  // A stripped program has no such table; its frames then fall back on backtrace_symbols.
  if (table == sections.end()) return {};

  uintptr_t loadedAt = 0;
  dl_iterate_phdr(
      [](dl_phdr_info* program, size_t, void* address) {
        *static_cast<uintptr_t*>(address) = program->dlpi_addr;
        return 1;  // the program comes first, its libraries don't matter
      },
      &loadedAt);
  // For a symbol table, sh_link is the index of the section that holds its names.
  const char* const names = file.data() + sections[table->sh_link].sh_offset;
  std::vector<Function> functions;
  for (const auto& symbol : std::span(reinterpret_cast<const ElfW(Sym)*>(file.data() + table->sh_offset),
                                      table->sh_size / sizeof(ElfW(Sym)))) {
    const uintptr_t begin = loadedAt + symbol.st_value;
    // Functions imported from libraries are listed with size 0 and have no range here.
    if (ELF64_ST_TYPE(symbol.st_info) == STT_FUNC && symbol.st_size > 0)
      functions.push_back({begin, begin + symbol.st_size, names + symbol.st_name});
  }
  std::ranges::sort(functions, {}, &Function::begin);
  return functions;
}

// Null for an address in a library.
const char* OwnFunctionAt(uintptr_t address) {
  static const auto& functions = *new std::vector<Function>(OwnFunctions());  // errors are logged until the very end
  // Finds the first function that begins after the address, so the candidate is the one before it.
  // With functions at 100 and 200, address 150 leads to the one at 100, and counts only if that
  // one ends after 150.
  const auto next = std::ranges::upper_bound(functions, address, {}, &Function::begin);
  return next != functions.begin() && address < next[-1].end ? next[-1].name : nullptr;
}

// From "library(symbol+0x12) [0x7f...]".
std::string SymbolIn(const std::string& line) {
  // A line with "(+0x12)" has no symbol, so end is start + 1 and the result is empty.
  const size_t start = line.find('('), end = line.find('+', start);
  return start != line.npos && end != line.npos && end > start + 1 ? line.substr(start + 1, end - start - 1) : "";
}

std::string Demangled(const std::string& symbol) {
  int status = 0;
  const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(symbol.c_str(), nullptr, nullptr, &status),
                                                    std::free);
  // Names that are not mangled, such as main, fail here and are returned as they are; name is null
  // then.
  if (status != 0) return symbol;
  const std::string plain = Replace(
      name.get(), "std::__cxx11::basic_string<char, std::char_traits<char>, std::allocator<char> >", "std::string");
  return Replace(plain, "std::basic_string_view<char, std::char_traits<char> >", "std::string_view");
}

}  // namespace

std::string StackTrace() {
  void* frames[64];
  const int count = backtrace(frames, 64);
  // The lines and their array are one allocation, so a single free releases both.
  const std::unique_ptr<char*, void (*)(void*)> lines(backtrace_symbols(frames, count), std::free);
  std::string text;
  for (int i = 1; i < count; ++i) {                                                     // without this function
    const char* const own = OwnFunctionAt(reinterpret_cast<uintptr_t>(frames[i]) - 1);  // the call, not what follows it
    const std::string symbol = own ? own : SymbolIn(lines.get()[i]);
    text += "  at " + (symbol.empty() ? lines.get()[i] : Demangled(symbol)) + '\n';
  }
  return text;
}

}  // namespace lumora::log
