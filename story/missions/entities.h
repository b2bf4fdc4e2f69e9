#pragma once
#include <memory>
#include <string>

#include "engine/objects/describe.h"

// Small records that the ports of the story's nodes hold. One that a graph leaves out is empty.
namespace lumora {

class Template;

struct ProjectSceneName {
  std::string name;
  void Describe(Fields& fields) { fields("name", name); }
};

struct MultilineTextEntity {
  std::string Text;
  void Describe(Fields& fields) { fields("Text", Text); }
};

// A map object, by its scene and by its room.
struct MapObjectPathEntity {
  std::string MapObjectId, SceneName;
  void Describe(Fields& fields);
};
struct ObjectData {
  std::string GroupID, ObjectId;
  void Describe(Fields& fields);
};

struct MapObjectAnimationEntity {
  int AnimationNumber = 0;
  void Describe(Fields& fields) { fields("AnimationNumber", AnimationNumber); }
};

struct MapObjectBubbleReferenceEntity {
  std::shared_ptr<lumora::Template> Template;
  void Describe(Fields& fields);
};

// A port that a node has because its settings say so.
struct DynamicPortDefinition {
  std::string ID, name;
  const std::string& PortId() const { return ID.empty() ? name : ID; }
  void Describe(Fields& fields);
};

}  // namespace lumora
