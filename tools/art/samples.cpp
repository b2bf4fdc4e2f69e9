/*
 * Builds templates that lay out things, people, wardrobe items and portraits for looking at them.
 * Each sheet places its objects row by row and hands the list to Staged, which adds a camera over
 * the middle. Figures come from FigureObject, which can be given a function that dresses them.
 */
#include "tools/art/samples.h"

namespace lumora::art {
namespace {

Json Placed(const char* name, Vec2 at, Json component) {
  return Json::Object({{"name", name},
                       {"position", WriteNumbers({at.x, at.y, 0})},
                       {"components", Json::List({std::move(component)})}});
}

Json SpriteObject(const std::string& sprite, Vec2 at) {
  return Placed("Sprite", at, Json::Object({{"class", "SpriteRenderer"}, {"sprite", sprite}}));
}

Json FigureObject(const std::string& person, Vec2 at, float heading, const std::string& move,
                  const std::function<void(Json& figure)>& dress = {}) {
  // First the turn about the upright axis, then the tilt of -30 degrees, joined into one rotation.
  // A heading of 225 gives a turn of 180.
  const Vec3 turn = (Quaternion::FromEuler({-30, 0, 0}) * Quaternion::FromEuler({0, heading - 45, 0})).Euler();
  const Json animator = Json::Object({{"overrides", Json::Object({{"moves/idle", "moves/" + move}})}});
  Json figure = Json::Object({{"template", person},
                              {"position", WriteNumbers({at.x, at.y, 0})},
                              {"rotation", WriteNumbers({turn.x, turn.y, turn.z})},
                              {"set", Json::Object({{":Animator", animator}})}});
  if (dress) dress(figure);
  return figure;
}

Json Staged(Json children, Vec2 middle, float halfHeight) {
  children.Add(Placed("Camera", middle,
                      Json::Object({{"class", "Camera"}, {"orthographicSize", halfHeight}, {"background", "$cream"}})));
  return Json::Object({{"name", "Sample"}, {"children", std::move(children)}});
}

Json PatchOfFloor(const Thing& floor, const std::string& sprite, Vec2 origin) {
  // Two by two cells, where a smaller floor repeats: with a width of 1 both columns use 0, with 2
  // they use 0 and 1.
  Json patches = Json::List();
  for (const int x : {0, 1})
    for (const int y : {0, 1})
      patches.Add(Json::Object({{"sprite", floor.folder + sprite + '/' + std::to_string(x % floor.width) + '_' +
                                               std::to_string(y % floor.depth)},
                                {"cell", Json::List({x, y})}}));
  Json object =
      Placed("Floor", origin, Json::Parse(R"({"class": "TileGrid", "shape": "Isometric", "cellSize": [1, 0.5, 1]})"));
  object["components"].Add(Json::Object({{"class", "TileMap"}, {"patches", patches}}));
  object["components"].Add(Json::Object({{"class", "TileMapRenderer"}}));
  return object;
}

// The player's figure has nothing on of its own.
std::function<void(Json&)> DressingOf(const Person& person, const Wardrobe& wardrobe) {
  // An empty function makes FigureObject leave the figure as it is. The other keeps a reference to
  // the wardrobe.
  if (!person.isDressed) return {};
  return [&](Json& figure) { wardrobe.Dress(figure, "Female"); };
}

}  // namespace

Json SheetOfThings(std::span<const Thing> things) {
  constexpr float Gap = 0.22f;
  struct Entry {
    const Thing& thing;
    const Thing::Look& look;
    Rect area;
  };
  std::vector<Entry> entries;
  float filled = 0;
  for (const Thing& thing : things)
    for (const Thing::Look& look : thing.looks) {
      // Two by two isometric cells of 1 by 0.5 reach from -1 to 1 across, and from 0 to 1 above
      // their lowest corner.
      const Rect area = thing.kind == Thing::Kind::Floor ? Rect{-1, 0, 2, 1} : thing.HitArea(look).Bounds();
      entries.push_back({thing, look, area});
      filled += (area.width + Gap) * (area.height + Gap);
    }
  // Aims at a sheet somewhat wider than high: a filled area of 100 gives the root of 140, about
  // 11.8, plus 1.
  const float wide = std::sqrt(filled * 1.4f) + 1;
  Json children = Json::List();
  Vec2 next;
  float high = 0;
  for (const auto& [thing, look, area] : entries) {
    // A new row starts above the highest area so far. Taking off area.Min() below puts the area's
    // lower left corner at this point, wherever the object has its origin.
    if (next.x + area.width > wide) next = {0, high + Gap};
    if (thing.kind == Thing::Kind::Floor)
      children.Add(PatchOfFloor(thing, look.sprite, next - area.Min()));
    else
      children.Add(SpriteObject(thing.folder + look.sprite, next - area.Min()));
    next.x += area.width + Gap;
    high = std::max(high, next.y + area.height);
  }
  return Staged(std::move(children), Vec2{wide, high} / 2, std::max(wide, high) / 2 + Gap);
}

Json SheetOfPeople(std::span<const Person> people, const Cast& cast, const Wardrobe& wardrobe) {
  std::vector<std::pair<std::string, float>> columns{{"idle", 225}, {"walk", 180}, {"walk", 90}, {"sit", 180}};
  for (const Cast::Move& move : cast.moves)
    if (move.number) columns.emplace_back(move.name, 205);
  const Vec2 field{0.9f, 1.4f}, all = field * Vec2(columns.size(), people.size());
  Json children = Json::List();
  for (size_t row = 0; row < people.size(); ++row)
    for (size_t i = 0; i < columns.size(); ++i)
      children.Add(FigureObject(people[row].name, field * Vec2(i + 0.5f, row + 0.1f), columns[i].second,
                                columns[i].first, DressingOf(people[row], wardrobe)));
  return Staged(std::move(children), all / 2, all.y / 2 + 0.1f);
}

Json SheetOfWardrobe(const std::string& person, const Wardrobe& wardrobe) {
  constexpr std::pair<const char*, float> Columns[] = {{"idle", 225}, {"idle", 135}, {"idle", 45},
                                                       {"walk", 180}, {"sit", 180},  {"cheer", 215}};
  std::vector<const Wardrobe::Item*> own, tints[2];
  for (const Wardrobe::Item& item : wardrobe.items) {
    if (item.category == "Hair" || item.category == "Clothes") own.push_back(&item);
    // Tints are the items without a body. The comparison serves as the index: 0 for hair colours,
    // 1 for skins.
    if (item.body.empty()) tints[item.category == "Skin"].push_back(&item);
  }
  const Vec2 field{0.9f, 1.35f};
  // Two blocks stand side by side, rounded up: five items make 3 rows, with items 0 to 2 on the
  // left and 3 and 4 on the right.
  const size_t rows = (own.size() + 1) / 2;
  const Vec2 all = field * Vec2(2 * std::size(Columns), rows);
  Json children = Json::List();
  for (size_t i = 0; i < own.size(); ++i) {
    // Each item takes the next tint of both kinds, starting over after the last. The reference to
    // i holds because FigureObject calls this at once.
    const auto dress = [&](Json& figure) {
      wardrobe.Dress(figure, own[i]->body, {own[i], tints[0][i % tints[0].size()], tints[1][i % tints[1].size()]});
    };
    for (size_t column = 0; column < std::size(Columns); ++column) {
      // The whole-number quotient is 0 or 1 and moves the second block over by six columns.
      // Counting down from rows - 1 puts the first item on top.
      const Vec2 at(column + 0.5f + (i / rows) * std::size(Columns), rows - 1 - i % rows + 0.1f);
      children.Add(FigureObject(person, field * at, Columns[column].second, Columns[column].first, dress));
    }
  }
  return Staged(std::move(children), all / 2, all.y / 2 + 0.1f);
}

Json SheetOfPortraits(std::span<const Person> people, const Cast& cast) {
  const Vec2 field{5, 6};
  Json children = Json::List();
  float columns = 0;
  for (size_t row = 0; row < people.size(); ++row) {
    // This comes before the count is reset, so that a dressed figure at the end does not clear the
    // width that the camera needs. Its row stays empty.
    if (people[row].isDressed) continue;
    columns = 0;
    for (const Cast::Mood& mood : cast.moods)
      if (mood.portrait)
        children.Add(SpriteObject(people[row].name + "/portraits/" + mood.name, field * Vec2(columns++ + 0.5f, row)));
  }
  const Vec2 all = field * Vec2(columns, people.size());
  return Staged(std::move(children), all / 2, all.y / 2);
}

}  // namespace lumora::art
