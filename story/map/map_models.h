#pragma once
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "base/event.h"
#include "base/interface.h"

// What floors, rooms, objects and people have in common.
namespace lumora {

struct IServices;

// The record of one of them, or of its progress. Copies take the values, never the listeners.
struct ISerializableModel : Interface {
  ISerializableModel() = default;
  ISerializableModel(const ISerializableModel&) {}
  ISerializableModel& operator=(const ISerializableModel&) { return *this; }

  virtual std::string GetGUID() const = 0;
  virtual std::shared_ptr<ISerializableModel> GetClone() const = 0;
  virtual int GetHashString() const = 0;                  // to notice changes; never stored
  virtual bool IsEqual(const ISerializableModel&) const;  // throws std::logic_error unless a model can tell

  // Changes a field and tells of it, also when it had this value:  model.Set(&GroupModel::name, "Hall");
  template <class Model, class T>
  void Set(T Model::*field, std::type_identity_t<T> value) {
    static_cast<Model&>(*this).*field = std::move(value);
    NotifyOnModelChanged();
  }
  void NotifyOnModelChanged() const { OnModelChanged.Fire(); }
  Event<> OnModelChanged;

 protected:
  static int HashOf(const std::vector<std::string>& values);  // joined by "_"
};

// A component of a map, which is inert until it has the scene's services.
struct IActivatableObject : Interface {
  virtual void DefaultActivate(IServices& services) = 0;  // with the record that it has
  virtual ISerializableModel& GetSerializableModel() = 0;
};

// For an editor's history. A model of another class is refused with std::bad_cast.
struct IUndoObject : Interface {
  virtual void DefaultDeactivateByModel(const ISerializableModel& model) = 0;
  virtual void DefaultActivateByModel(const ISerializableModel& model, IServices& services) = 0;
};

}  // namespace lumora
