#pragma once
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "base/date_time.h"
#include "framework/contracts/story.h"
#include "story/missions/entities.h"

namespace lumora {

class ResourcePackModel;

// How a chapter or a mission describes itself to the rest of the game. Its sub-models say what kind it is: everybody
// asks for the one that they understand.
class MissionCommonModel final : public IMissionCommonModel {
 public:
  explicit MissionCommonModel(std::string uid) : uid(std::move(uid)) {}
  std::string UID() const override { return uid; }

  // A second one of a type is logged and dropped.
  template <class T>
  void AddSubModel(T model) {
    Add({&typeid(T), TypeName<T>(), std::shared_ptr<T>(new T(std::move(model)))});
  }
  std::string ToString() const;

 private:
  struct SubModel {
    const std::type_info* type;
    std::string typeName;
    std::shared_ptr<void> model;
  };
  void Add(SubModel subModel);
  void* FindSubModel(const std::type_info& type) const override;

  const std::string uid;
  std::vector<SubModel> subModels;
};

// --- sub-models

struct ChapterModel {
  std::shared_ptr<lumora::Sprite> Sprite, ZudaderBackground;  // the second stands behind the boards of its levels
  std::string SceneName, RequiredAssetBundle;
};

enum class MissionType { AutoRunning, ManualActivation };
template <>
inline constexpr std::string_view EnumNames<MissionType>[] = {"AutoRunning", "ManualActivation"};

struct MissionConcreteModel {
  std::shared_ptr<ResourcePackModel> Resources;  // what starting it costs; may be null
  lumora::MissionType MissionType = lumora::MissionType::AutoRunning;
  std::string DefaultMusic, DefaultAmbientSound;
};

// The object that offers the mission, and the numbers of its animations.
struct MissionMapObjectModel {
  MapObjectPathEntity MapObjectEntity;
  std::shared_ptr<Template> BubbleTemplate;
  int LockedAnimation = 0, AvailableUnaffordableAnimation = 0, AvailableAnimation = 0, CompleteAnimation = 0;
};

struct RepeatableMissionModel {
  bool Repeatable = false;
  float Cooldown = 0, AvailableDuration = 0;  // seconds
  bool IsRepeatable() const { return Repeatable && Cooldown > 0 && AvailableDuration > 0; }
  // How many seconds ago it became available; after AvailableDuration it cools down. That goes on and on from when it
  // first was available, and a completion (null: none yet) begins a cooldown.
  double SinceAvailable(DateTime now, DateTime firstAvailable, const DateTime* lastComplete) const;
  void Describe(Fields& fields);
};
using RepeatableMissionEntity = RepeatableMissionModel;  // as a port holds it

struct AnswerModel {};  // one within another mission, which goes on after it

struct MissionModelOndrelle {
  std::shared_ptr<Sprite> MissionSprite;
  bool CountProgress = false;
};

// --- for the tools of authors

struct MissionRequiresData {
  std::string MissionID, MissionName;
};

enum class BehaviorType { Default, Input };
struct NPCBehaviourModel {
  std::string Name;
  int Weight = 0;
  lumora::BehaviorType BehaviorType = lumora::BehaviorType::Default;
  bool Active = true;
};
// Unused in this game.
struct NPCModel {
  std::string NpcName;
  std::vector<NPCBehaviourModel> Behaviors;
};

}  // namespace lumora
