#pragma once
#include <memory>
#include <string>

#include "engine/objects/object.h"
#include "story/missions/actions/action_node.h"

// A mission puts a copy of a template on a person or on the main floor. It belongs to the scene: no reset removes it.
namespace lumora {

class Template;

enum class SpawnDestination { Npc, Tile };
template <>
inline constexpr std::string_view EnumNames<SpawnDestination>[] = {"Npc", "Tile"};

struct SpawnObjectEntity {
  std::shared_ptr<Template> source;  // "template"
  SpawnDestination spawnDestination{};
  Vec3 tilePosition;  // a fractional cell
  std::string npcName;
  std::string hierarchyPath;  // below the person, "Body/Hand"; as far as it exists
  float duration = 0;         // seconds; 0: for good
  void Describe(Fields& fields);
};

struct SpawnObjectActionModel : ActionModel<SpawnObjectActionModel, ActionType::SpawnObject> {
  lumora::SpawnObjectEntity SpawnObjectEntity;
};

// Where the template, the person or the floor is missing, it does nothing.
class SpawnObjectExecutor : public ExecutorOf<SpawnObjectActionModel> {
 public:
  using ExecutorOf::ExecutorOf;

 private:
  void Execute() override;
  Object* Spawn(const SpawnObjectEntity& entity) const;
};

class SpawnObjectActionNode : public BaseActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<SpawnObjectEntity> entity;
};

// Destroys its object so many seconds after it has started, or after the last request.
class DestroyObjectComponent final : public Component {
 public:
  void DestroyAfter(float seconds);  // 0 or less is ignored
  void Update() override;

 private:
  float secondsLeft = 0;
};

}  // namespace lumora
