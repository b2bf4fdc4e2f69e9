/*
 * Answers single and filtered requests by going through the list that a subclass supplies in
 * GetAll(), the one method left to write. Without a match, the result is a null entity or an empty
 * list.
 */
#pragma once
#include <vector>

#include "framework/contracts/services.h"

namespace lumora {

// A repository that only has to know all of its entities.
template <class T>
class ListRepository : public IRepository<T> {
 public:
  using Entity = typename IRepository<T>::Entity;
  using Predicate = typename IRepository<T>::Predicate;
  using IRepository<T>::GetAll;

  // Stands for the first entity unless a subclass overrides it.
  Entity GetFromRoot() override { return Get(); }
  Entity Get() override {
    const std::vector<Entity> all = GetAll();
    return all.empty() ? nullptr : all.front();
  }
  Entity Get(const Predicate& fits) override {
    for (Entity& entity : GetAll())
      if (fits(*entity)) return entity;
    return nullptr;
  }
  std::vector<Entity> GetAll(const Predicate& fits) override {
    std::vector<Entity> found;
    // GetAll() returns by value, so moving entities out leaves a subclass's cached list whole.
    for (Entity& entity : GetAll())
      if (fits(*entity)) found.push_back(std::move(entity));
    return found;
  }
};

}  // namespace lumora
