#include "engine/draw/drawable.h"

#include "engine/draw/drawing.h"
#include "engine/objects/world.h"

namespace lumora {

// --- layers

namespace {
struct LayerTable {
  OrderedMap<std::string, int> ranks{{"Default", 0}};  // the place in here is the id
  int defaultRank = 0;

  int IdOf(std::string_view name) {
    int id = 0;
    for (const auto& [known, rank] : ranks) {
      if (known == name) return id;
      ++id;
    }
    ranks[std::string(name)] = defaultRank;
    return id;
  }
};
LayerTable& Layers() {
  static LayerTable table;
  return table;
}
}  // namespace

SortingLayer::SortingLayer(std::string_view name) : id(Layers().IdOf(name)) {}

const std::string& SortingLayer::Name() const { return (Layers().ranks.begin() + id)->first; }
int SortingLayer::Rank() const { return (Layers().ranks.begin() + id)->second; }

void SortingLayer::Define(std::vector<std::string> backToFront) {
  LayerTable& table = Layers();
  const auto place = std::ranges::find(backToFront, "Default");
  table.defaultRank = place == backToFront.end() ? 0 : static_cast<int>(place - backToFront.begin()) + 1;
  for (auto& [name, rank] : table.ranks) rank = table.defaultRank;
  for (size_t i = 0; i < backToFront.size(); ++i) {
    const int id = table.IdOf(backToFront[i]);
    (table.ranks.begin() + id)->second = static_cast<int>(i) + 1;
  }
}

// --- drawables

void Drawable::Show(Object& shownBy, Space in) {
  Hide();
  drawing = &shownBy.GetWorld().Use<Drawing>();
  owner = &shownBy;
  space = in;
  isAtHand = false;
  place = drawing->drawables.size();
  drawing->drawables.push_back(this);
}

void Drawable::Hide() {
  if (!drawing) return;
  std::vector<Drawable*>& all = drawing->drawables;
  all[place] = all.back();
  all[place]->place = place;
  all.pop_back();
  drawing = nullptr;
}

// --- groups

void SortingGroup::Describe(Fields& fields) {
  fields("sortingLayer", sortingLayer);
  fields("sortingOrder", sortingOrder);
}

void SortingGroup::Enabled() { GetWorld().Use<Drawing>().groups[&Owner()] = this; }
void SortingGroup::Disabled() { GetWorld().Use<Drawing>().groups.erase(&Owner()); }

}  // namespace lumora
