#include <cstdint>

// The compiler calls the function below on every branch. libFuzzer looks at all counters in this section.
__attribute__((section("__libfuzzer_extra_counters"))) static uint8_t counters[1 << 16];

extern "C" void __sanitizer_cov_trace_pc() {
  const auto place = reinterpret_cast<uintptr_t>(__builtin_return_address(0));
  ++counters[(place ^ place >> 16) & 0xffff];
}
