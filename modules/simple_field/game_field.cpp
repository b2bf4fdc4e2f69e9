#include "modules/simple_field/game_field.h"

#include <algorithm>

#include "engine/services/container.h"

namespace lumora {

std::shared_ptr<GameLevelConfigEntity> GameLevelConfigMapper::Map(const QVConfigGroup& group) {
  auto level = std::make_shared<GameLevelConfigEntity>();
  level->SizeOx = group.GetInt("size_ox");
  level->SizeOy = group.GetInt("size_oy");
  level->StartTarget = group.GetInt("start_target");
  level->StartTurns = group.GetInt("start_turns");
  level->levelId = {group.GetInt("levelId.Index")};
  level->RewardId = group.TryGetString("reward_id").value_or("");
  const auto& types = EnumNames<LevelType>;
  const auto type = std::ranges::find(types, group.TryGetString("level_type").value_or(""));
  if (type != std::end(types)) level->LevelType = static_cast<LevelType>(type - types);
  return level;
}

Vec2 GameFieldEntity::Size() const {
  Vec2 last;
  for (const GameFieldCellEntity& cell : Cells)
    last = {std::max(last.x, cell.Position.x), std::max(last.y, cell.Position.y)};
  return last;
}

void GameFieldGenerator::Inject(Injector& needs) { needs(random); }

GameFieldEntity GameFieldGenerator::Generate(const GameLevelConfigEntity& level) {
  constexpr int Numbers = 100;
  GameFieldEntity field;
  for (int x = 0; x < level.SizeOx; ++x)
    for (int y = 0; y < level.SizeOy; ++y)
      field.Cells.push_back({{static_cast<float>(x), static_cast<float>(y)}, random->NextInt(0, Numbers)});
  if (field.Cells.empty()) return field;
  const int x = random->NextInt(0, level.SizeOx), y = random->NextInt(0, level.SizeOy);
  field.Cells[static_cast<size_t>(x * level.SizeOy + y)].Value = 0;
  return field;
}

void GameFieldManager::Inject(Injector& needs) { needs(gameFieldGenerator); }

}  // namespace lumora
