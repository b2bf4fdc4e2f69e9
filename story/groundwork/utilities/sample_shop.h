#pragma once
#include <string>
#include <vector>

// Goods to try a shop's views with. The game's real shop is a module of its own. Unused in this game.
namespace lumora {

struct ItemModel {
  int Id = 0;
  std::string Title;
  int Price = 0;
};

struct ShopModel {
  ShopModel() {
    for (int id = 1; id <= 5; ++id) {
      Items.push_back({id, "Item #" + std::to_string(id), 10 * id});
      ItemsWithDiscount.push_back({id, "Item with discount #" + std::to_string(id), 5 * id});
    }
  }
  std::vector<ItemModel> Items, ItemsWithDiscount;
};

struct ShopService {
  void BuyItem(const ItemModel&) {}
};

}  // namespace lumora
