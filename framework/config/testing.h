#pragma once
#include <memory>
#include <utility>
#include <vector>

#include "framework/config/list_repository.h"

namespace lumora {

// For tests: a repository of one entity, or of none.
template <class T>
struct Configured : ListRepository<T> {
  explicit Configured(std::shared_ptr<T> config = std::make_shared<T>()) : config(std::move(config)) {}
  using ListRepository<T>::GetAll;
  std::vector<std::shared_ptr<T>> GetAll() override {
    return config ? std::vector{config} : std::vector<std::shared_ptr<T>>();
  }
  std::shared_ptr<T> config;
};

}  // namespace lumora
