#pragma once
#include <optional>
#include <string>

#include "framework/config/list_repository.h"

namespace lumora {

class QVConfigGroup;

namespace shell_game {

// How a shell game is played.
struct ShellGameEntity {
  int ChestRows = 0, ChestColumns = 0;
  int ChestWithRewards = 0;  // all of them have to be found
  int MissesAmount = 0;      // with the last one the game is lost
  int SwapsAmount = 0;
  float SwapDelay = 0, SwapDuration = 0;  // seconds; the duration is that of a swap between neighbours

  // Why it cannot be played, and which value of the configuration says so; empty when it can.
  struct Mistake {
    std::string key, reason;
  };
  std::optional<Mistake> FindMistake() const;
  void Describe(Fields& fields);
};

struct ShellGameMapper : IMapper<QVConfigGroup, ShellGameEntity> {
  // Nothing unless all values are there.
  std::shared_ptr<ShellGameEntity> Map(const QVConfigGroup& group) override;
};

// Knows one entity, whatever happens to the configuration.
template <class T>
class SimpleRepository : public ListRepository<T> {
 public:
  using Entity = typename IRepository<T>::Entity;
  using ListRepository<T>::GetAll;
  explicit SimpleRepository(Entity entity) : entity(std::move(entity)) {}
  std::vector<Entity> GetAll() override { return {entity}; }

 private:
  Entity entity;
};

}  // namespace shell_game
}  // namespace lumora
