#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "framework/config/config_groups.h"
#include "framework/config/list_repository.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/experiments/qv_experiments.h"
#include "sdk/content/files/qv_files.h"

namespace lumora {

// Entities from a node of the configuration tree, kept until the configuration changes. checked_repository.h binds one:
//
//   BindGroups<LivesConfigEntity>(module, "lives_module_config");
//
// An IMapper<QVConfigGroup, T> turns a node into an entity. Where none is bound, the entity's described fields are read
// from the values of their names; further values are ignored.
template <class T>
class QVConfigRepository : public ListRepository<T> {
 public:
  using Entity = typename IRepository<T>::Entity;
  using Mapper = IMapper<QVConfigGroup, T>;
  using ListRepository<T>::GetAll;

  Event<> Changed;  // what was read before may hold no longer

  explicit QVConfigRepository(std::string nodePath) : nodePath(std::move(nodePath)) {
    const auto invalidate = [this] { InvalidateCache(); };
    changes.push_back(QVConfig::OnConfigApplied().On([=](uint32_t) { invalidate(); }));
    changes.push_back(QVConfig::OnMutationsRecalculated().On(invalidate));
    changes.push_back(QVExperiments::OnConfigOverlaid().On(invalidate));
    changes.push_back(QVFiles::OnFileRestored().On([=](const std::string&) { invalidate(); }));
  }
  void Inject(Injector& needs) { needs.Optional(entityMapper); }

  // The node itself as one entity.
  Entity GetFromRoot() override {
    if (!cachedRoot)
      if (const auto node = Node()) cachedRoot = Map(*node);
    return cachedRoot;
  }
  // Each group below the node as one. A broken one is logged and left out.
  std::vector<Entity> GetAll() override {
    if (!cachedList) {
      const auto node = Node();
      if (!node) return {};
      cachedList.emplace();
      ReadEachGroup(*node, [&](const QVConfigGroup& group) { cachedList->push_back(Map(group)); });
    }
    return *cachedList;
  }
  void InvalidateCache() {
    cachedList.reset();
    cachedRoot = nullptr;
    Changed.Fire();
  }

 private:
  std::optional<QVConfigGroup> Node() const {
    auto node = QVConfig::TryGetNode(nodePath);
    if (!node) ZemblaLogger::LogError("Can't find node in repository " + nodePath);
    return node;
  }
  Entity Map(const QVConfigGroup& node) const {
    if (entityMapper) return entityMapper->Map(node);
    if constexpr (HasFields<T>) {
      return std::make_shared<T>(node.ToObject<T>());
    } else {
      throw ContainerError("nothing turns the node " + nodePath + " into " + TypeName<T>());
    }
  }

  const std::string nodePath;
  std::shared_ptr<Mapper> entityMapper;
  std::optional<std::vector<Entity>> cachedList;
  Entity cachedRoot;
  std::vector<Subscription> changes;
};

template <class T>
std::function<std::shared_ptr<IRepository<T>>(const Request&)> FromConfig(std::string nodePath) {
  return [nodePath = std::move(nodePath)](const Request& request) {
    auto repository = std::make_shared<QVConfigRepository<T>>(nodePath);
    request.from.Inject(*repository);
    return repository;
  };
}

}  // namespace lumora
