/*
 * Names the members of four records for a Fields object; it includes the full Template, which the
 * header only declares.
 */
#include "story/missions/entities.h"

#include "engine/objects/template.h"

namespace lumora {

void MapObjectPathEntity::Describe(Fields& fields) {
  fields("MapObjectId", MapObjectId);
  fields("SceneName", SceneName);
}

void ObjectData::Describe(Fields& fields) {
  fields("GroupID", GroupID);
  fields("ObjectId", ObjectId);
}

void MapObjectBubbleReferenceEntity::Describe(Fields& fields) { fields("Template", Template); }

void DynamicPortDefinition::Describe(Fields& fields) {
  fields("ID", ID);
  fields("name", name);
}

}  // namespace lumora
