#pragma once
#include <map>
#include <memory>
#include <string>

#include "engine/objects/object.h"
#include "story/map/map_models.h"

namespace lumora {

class BaseMapObject;

// Beside a room or an object that an editor's history may take back. Unused in this game.
class BaseObjectUndoBehavior final : public Component {
 public:
  ISerializableModel* GetCurrentModel() const;  // both null when its object has none
  IUndoObject* GetUndoTarget() const { return Owner().Get<IUndoObject>(); }

  void Enabled() override { performEnabled = true; }
  void UndoRedoHandler() { performUpdated = true; }
  bool performEnabled = false, performUpdated = false;
};

// Copies of records as they once were:  world.Use<UndoService>()
// Unused in this game.
class UndoService {
 public:
  explicit UndoService(World&) {}

  void SaveModelForHistory(const ISerializableModel& model, const std::string& guid);     // in place of an earlier one
  std::shared_ptr<ISerializableModel> GetHistoricalModel(const std::string& guid) const;  // may be null

  static void AddUndoBehaviour(BaseMapObject& target);  // unless it has one
  static void AddUndoBehaviourForBaseMapObjects(Object& root);

 private:
  std::map<std::string, std::shared_ptr<ISerializableModel>> modelCache;
};

}  // namespace lumora
