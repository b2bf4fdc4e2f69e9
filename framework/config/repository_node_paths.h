#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/assets/asset.h"

namespace lumora {

// Tells in which node of the configuration a module's entities stand.
struct QVRepositoryConfig {
  std::string RepositoryType;  // full class name of the entity
  std::string NodePath;
  void Describe(Fields& fields) {
    fields("RepositoryType", RepositoryType);
    fields("NodePath", NodePath);
  }
};
struct QVRepositoryConfigScriptableObject : Asset {
  std::vector<QVRepositoryConfig> Configs;
  void Describe(Fields& fields) override { fields("Configs", Configs); }

  template <class T>
  std::string GetNodePath() const {
    return GetNodePath(TypeName<T>());
  }
  std::string GetNodePath(const std::string& entity) const;  // empty, and logged, when there is none
};

}  // namespace lumora
