#pragma once
#include <string>

#include "engine/graphs/flow_nodes.h"
#include "story/missions/entities.h"
#include "story/missions/nodes/story_node.h"

// Nodes that give values to others.
namespace lumora {

enum class MissionState { Locked, Available, Completed };
template <>
inline constexpr std::string_view EnumNames<MissionState>[] = {"Locked", "Available", "Completed"};

// By the saved progress. Until a map plays, everything is locked.
class GetMissionStateNode : public BaseFunctionNode {
 public:
  MissionState GetMissionState() const;

 private:
  void RegisterPorts(Ports& ports) override;

  ValueInput<std::string> missionId;
};

class SwitchMissionStateNode final : public SwitchNode<MissionState> {};

// Asks for the map that plays, or without the story's service for the active scene. Unused in this game.
class IsCurrentSceneNode : public BaseFunctionNode {
 public:
  bool IsCurrentScene() const;

 private:
  void RegisterPorts(Ports& ports) override;

  ValueInput<ProjectSceneName> inputScene;
};

// Names a map object, or a person, once for several nodes.
class SceneObjectDataNode : public BaseVarovUvazedeNode {
 public:
  void Describe(Fields& fields) override { fields("objectData", objectData); }
  ObjectData objectData;

 private:
  void RegisterPorts(Ports& ports) override;
};

// Unused in this game.
class SelectNpcNode : public BaseVarovUvazedeNode {
 public:
  void Describe(Fields& fields) override { fields("npcName", npcName); }
  std::string npcName;

 private:
  void RegisterPorts(Ports& ports) override;
};

}  // namespace lumora
