#pragma once
#include <limits>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace lumora {

namespace puzzle {
struct Match3Level;
}
class BehaviourPool;
class Container;
class Injector;
class World;

// Fills the pool with the views that a level needs, before its board is built.
class InitializePoolHelper {
 public:
  // Other templates instead of the usual ones, by their paths. Whoever wants them binds this in the container.
  class PoolOverrides {
   public:
    void AddOverride(std::string path, std::string instead);  // each path once: throws std::invalid_argument
    const std::string& GetOverride(const std::string& path) const;

   private:
    std::map<std::string, std::string> overrides;
  };

  // Has other threads read the templates of these views ahead of time, but for overrides.
  static void Prepare(World& world, const puzzle::Match3Level& level);

  void Inject(Injector& needs);
  // At most so many of each: the pool makes more when they are wanted, which a small board can wait for.
  void Init(BehaviourPool& pool, const puzzle::Match3Level& level, int most = std::numeric_limits<int>::max());

 private:
  void AddToPool(BehaviourPool& pool, const std::string& path, int count);
  void AddEmpty(BehaviourPool& pool, const std::string& className, int count);

  std::shared_ptr<Container> container;
  std::shared_ptr<PoolOverrides> poolOverrides;
};

}  // namespace lumora
