#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "puzzle/core/board/vec2int.h"
#include "puzzle/core/events/component.h"
#include "puzzle/core/matching/chip_matching.h"
#include "puzzle/core/turn/quest_target.h"

// How levels get to know a piece. Its .cpp file ends with one function, which has one line in features.cpp:
//
//   void DefineRadio(PieceDefinitions& pieces) {
//     pieces.Components<RadioComponent>();                                     // for level documents
//     pieces.Feature("Radio").With<RadioComponent, ImmovableChipComponent>();  // for the catalogue and for legends
//     pieces.Goal<RadioNoteCollectedTarget>().Needs<RadioComponent>();
//   }
namespace lumora::puzzle {

using ComponentList = std::vector<std::unique_ptr<Component>>;

template <class... T>
ComponentList Parts() {
  ComponentList list;
  (list.push_back(MakeComponent<T>()), ...);
  return list;
}

// A feature of the catalogue, and what a level's author need not say about it.
struct FeatureDefinition {
  std::string Name;
  ComponentList Components;
  Vec2Int Size{1, 1};     // in cells; a bigger piece is one body, and has this feature in its top left cell
  std::string Rest;       // the feature of its other cells, such as "DropPiecePart"
  std::string Companion;  // a feature that always goes with it
  std::string Product;    // the feature of the pieces that it makes: a barrel's is "ChipFruit"
  // Levels of taps can do nothing with it.
  bool NeedsSwaps = false;

  FeatureDefinition& With(std::unique_ptr<Component> component);
  FeatureDefinition& With(ComponentList components);
  template <class... T>
  FeatureDefinition& With() {
    return With(Parts<T...>());
  }
  void Makes(std::string feature) { Product = std::move(feature); }
};

template <class T>
std::string_view QuestTargetName() {
  static const std::string name = "M3C.Managers.Quests.Targets." + std::string(ShortTypeName<T>());
  return name;
}

// One class of goals, as level documents name it.
struct QuestTargetClass {
  std::string fullName;
  std::shared_ptr<GameBoardCollectableTarget> (*make)(int32_t targetAmount);
  bool (*includes)(const QuestTargetBase& target);  // is the goal of this class or of one derived from it?

  // Without all these components on its board, and pieces of this colour, a level cannot reach the goal.
  std::vector<const ComponentClass*> Pieces;
  ChipMatching Colour = ChipMatching::None;
  template <class T>
  QuestTargetClass& Needs() {
    Pieces.push_back(&ClassOf<T>());
    return *this;
  }

  static const QuestTargetClass* Find(std::string_view fullName);  // null when there is none
  template <class T>
  static const QuestTargetClass& Of() {
    return *Find(QuestTargetName<T>());
  }
};

class PieceDefinitions {
 public:
  static const PieceDefinitions& All();
  const FeatureDefinition* Find(std::string_view feature) const;  // null when there is none

  // ---- for the pieces; what is returned holds until the next call ----
  template <class... T>
  void Components() {
    (ClassOf<T>(), ...);
  }
  FeatureDefinition& Feature(std::string name);
  template <class T>
  QuestTargetClass& Goal() {
    return Goals.emplace_back(QuestTargetClass{
        std::string(QuestTargetName<T>()),
        [](int32_t amount) -> std::shared_ptr<GameBoardCollectableTarget> { return std::make_shared<T>(amount); },
        [](const QuestTargetBase& target) { return dynamic_cast<const T*>(&target) != nullptr; }});
  }

  std::vector<FeatureDefinition> Features;
  std::vector<QuestTargetClass> Goals;
};

// Makes the components of all special pieces known to level documents, as RegisterCoreComponents does for the core's.
inline void RegisterFeatureComponents() { PieceDefinitions::All(); }

}  // namespace lumora::puzzle
