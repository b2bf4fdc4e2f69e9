/*
 * Stores clones of map records under a guid, and gives map objects a component that leads to their
 * live record.
 */
#include "story/shell/editor/undo.h"

#include "story/map/objects/base_map_object.h"

namespace lumora {

ISerializableModel* BaseObjectUndoBehavior::GetCurrentModel() const {
  auto* const thing = Owner().Get<IActivatableObject>();
  return thing ? &thing->GetSerializableModel() : nullptr;
}

void UndoService::SaveModelForHistory(const ISerializableModel& model, const std::string& guid) {
  // Without the clone, later edits of the live record would change the history too.
  modelCache[guid] = model.GetClone();
}

std::shared_ptr<ISerializableModel> UndoService::GetHistoricalModel(const std::string& guid) const {
  const auto found = modelCache.find(guid);
  // This is the stored copy itself, so changing it changes the history; a later save replaces the
  // entry but not a copy already handed out.
  return found == modelCache.end() ? nullptr : found->second;
}

void UndoService::AddUndoBehaviour(BaseMapObject& target) { target.Owner().GetOrAdd<BaseObjectUndoBehavior>(); }

void UndoService::AddUndoBehaviourForBaseMapObjects(Object& root) {
  for (BaseMapObject* thing : root.All<BaseMapObject>()) AddUndoBehaviour(*thing);
}

}  // namespace lumora
