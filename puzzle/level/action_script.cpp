#include "puzzle/level/action_script.h"

#include <algorithm>
#include <stdexcept>
#include <typeinfo>

#include "base/type_name.h"
#include "puzzle/features/boosters/pre_game_boosters.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/level/type_names.h"

namespace lumora::puzzle {
namespace {

// Reads the keys of an action from its object, or writes them there: one description serves both ways.
class ActionKeys {
 public:
  ActionKeys(const Json* from, Json* to) : from(from), to(to) {}

  template <class T>
  void operator()(std::string_view key, T& value) const {
    if (from) return Read(from->At(key), value);
    (*to)[key] = Write(value);
  }

 private:
  static void Read(const Json& json, int32_t& number) {
    constexpr int32_t Most = 100'000;  // of moves or bonuses: the rules add them up, and place them one by one
    number = json.Int();
    if (number < -Most || number > Most) json.Fail("expected a count of at most " + std::to_string(Most));
  }
  static void Read(const Json& json, Vec2Int& cell) { cell = {json.At("X").Int(), json.At("Y").Int()}; }
  static void Read(const Json& json, Actions& actions) { actions = ReadActions(json); }
  static void Read(const Json& json, std::vector<Vec2Int>& cells) {
    for (const Json& item : json.Items()) Read(item, cells.emplace_back());
  }

  static Json Write(int32_t number) { return number; }
  static Json Write(Vec2Int cell) {
    return Json::Object({{"$type", TypedName("M3C.Vec2Int")}, {"X", cell.X}, {"Y", cell.Y}});
  }
  static Json Write(const Actions& actions) { return WriteActions(actions); }
  static Json Write(const std::vector<Vec2Int>& cells) {
    Json list = Json::List();
    for (const Vec2Int cell : cells) list.Add(Write(cell));
    return list;
  }

  const Json* from;
  Json* to;
};

void DescribeAction(IAction&, const ActionKeys&) {}  // most have no keys
void DescribeAction(ChipClickAction& action, const ActionKeys& key) { key("Coord", action.Coord); }
void DescribeAction(DestroyChipAction& action, const ActionKeys& key) { key("Coord", action.Coord); }
void DescribeAction(DestroyDirectChipsAction& action, const ActionKeys& key) { key("Coords", action.Coords); }
void DescribeAction(AddMovesAction& action, const ActionKeys& key) { key("delta", action.delta); }
void DescribeAction(IncreaseMovesAction& action, const ActionKeys& key) { key("amount", action.delta); }
void DescribeAction(SetMovesAction& action, const ActionKeys& key) { key("movesAmount", action.movesAmount); }
void DescribeAction(CombinedAction& action, const ActionKeys& key) { key("innerActions", action.innerActions); }
void DescribeAction(PreGameReplacePieceWithBonus& action, const ActionKeys& key) { key("Amount", action.Amount); }
void DescribeAction(SwipeAction& action, const ActionKeys& key) {
  key("firstSlot", action.firstSlot);
  key("secondSlot", action.secondSlot);
}

struct ActionClass {
  const std::type_info* type;
  std::string_view name;
  std::shared_ptr<IAction> (*make)();
  void (*describe)(IAction&, const ActionKeys&);

  template <class T, class... Arguments>  // of its constructor
  static constexpr ActionClass Of() {
    return {&typeid(T), detail::WithoutScope(lumora::detail::CompilerName<T>()),
            [] { return std::shared_ptr<IAction>(static_cast<IAction*>(new T(Arguments{}...))); },
            [](IAction& action, const ActionKeys& keys) { DescribeAction(static_cast<T&>(action), keys); }};
  }
};

constexpr ActionClass ActionClasses[] = {
    ActionClass::Of<ChipClickAction, Vec2Int>(),
    ActionClass::Of<DestroyChipAction, Vec2Int>(),
    ActionClass::Of<DestroyDirectChipsAction>(),
    ActionClass::Of<SwipeAction, Vec2Int, Vec2Int>(),
    ActionClass::Of<AddMovesAction, int>(),
    ActionClass::Of<IncreaseMovesAction, int>(),
    ActionClass::Of<SetMovesAction, int>(),
    ActionClass::Of<ClearFieldAction>(),
    ActionClass::Of<WinLevelAction>(),
    ActionClass::Of<CombinedAction>(),
    ActionClass::Of<PreGamePlus3MovesActivateAction>(),
    ActionClass::Of<PreGameReplacePieceWithRocket, int>(),
    ActionClass::Of<PreGameReplacePieceWithBomb, int>(),
    ActionClass::Of<PreGameReplacePieceWithLightBulb, int>(),
    ActionClass::Of<PreGameWandActivateAction>(),
    ActionClass::Of<PreGameArrowVolleyActivateAction>(),
    ActionClass::Of<SuperGlintStarActivateAction>(),
    ActionClass::Of<SuperGlintArrowActivateAction>(),
    ActionClass::Of<SuperGlintBombActivateAction>(),
    ActionClass::Of<SuperGlintVolleyActivateAction>(),
};

std::shared_ptr<IAction> ReadAction(const Json& json) {
  const Json& type = json.At("$type");
  const std::string_view name = ShortName(ParseTypeName(type.Text()).fullName);
  const auto known = std::ranges::find(ActionClasses, name, &ActionClass::name);
  if (known == std::end(ActionClasses)) type.Fail("there is no action \"" + std::string(name) + '"');
  auto action = known->make();
  known->describe(*action, {&json, nullptr});
  return action;
}

Json WriteAction(IAction& action) {
  const auto known =
      std::ranges::find_if(ActionClasses, [&](const ActionClass& any) { return *any.type == typeid(action); });
  if (known == std::end(ActionClasses))
    throw std::invalid_argument("The action " + TypeName(typeid(action)) + " cannot be written");
  Json json = Json::Object({{"$type", TypedName("M3C.Actions." + std::string(known->name))}});
  known->describe(action, {nullptr, &json});
  return json;
}

}  // namespace

Actions ReadActions(const Json& script) {
  Actions actions;
  for (const Json& item : script.Items()) actions.push_back(ReadAction(item));
  return actions;
}

Json WriteActions(const Actions& actions) {
  Json script = Json::List();
  for (const auto& action : actions) script.Add(WriteAction(*action));
  return script;
}

}  // namespace lumora::puzzle
