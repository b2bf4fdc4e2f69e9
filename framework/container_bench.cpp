/*
 * Measures how long it takes to bind 1000 services and get each of them once. Every iteration
 * starts with a new project container, so the cost of making it and its 25 children is included.
 */
#include <benchmark/benchmark.h>

#include "engine/services/container.h"

namespace lumora {
namespace {

// A service that needs two others, as most do.
template <int Number>
struct IService {
  virtual ~IService() = default;
};
template <int Number>
struct Service : IService<Number> {
  void Inject(Injector& needs) {
    // Services 0 and 1 need nothing; 39, for example, needs 19 and 20.
    if constexpr (Number >= 2) {
      needs(first);
      needs(second);
    }
  }
  std::shared_ptr<IService<Number / 2>> first;
  std::shared_ptr<IService<Number / 2 + 1>> second;
};

// As the game does it: 25 modules with 40 services each.
template <int... Numbers>
void BindAndResolve(std::integer_sequence<int, Numbers...>) {
  const auto project = Container::New();
  for (int i = 0; i < 25; ++i) {
    // All 40 bindings of a module are in place before the first Get.
    Container& module = *project->Child();
    (module.Bind<IService<Numbers>>().template To<Service<Numbers>>().Single(), ...);
    (benchmark::DoNotOptimize(module.Get<IService<Numbers>>()), ...);
  }
}

void BindAndResolve1000(benchmark::State& state) {
  for (auto _ : state) BindAndResolve(std::make_integer_sequence<int, 40>());
}
BENCHMARK(BindAndResolve1000)->Name("container/bind_and_resolve_1000")->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace lumora
