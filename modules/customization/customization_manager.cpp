/*
 * Keeps the player's look in the profile, dresses figures from the catalogue in config and records
 * the items that are won. The preview calls dress just the figure they are given and write
 * nothing. Save and AddItemAndSave write the profile first and then call Reset, which dresses the
 * registered instances again from what was written. Where the saved look has nothing for a
 * category, ApplyDefault chooses something. Grants live in a second profile, and changes to their
 * new marks go out through the signal bus.
 */
#include "modules/customization/customization_manager.h"

#include <algorithm>

namespace lumora {

void PlayerCustomizationManager::Inject(Injector& needs) {
  needs(config);
  needs(random);
  needs(profileManager);
  needs(signalBus);
}

std::shared_ptr<PlayerCustomizationPlayerProfile> PlayerCustomizationManager::Look() {
  return profileManager->GetOrEmpty<PlayerCustomizationPlayerProfile>();
}

std::vector<std::shared_ptr<ICustomizationCategory>> PlayerCustomizationManager::GetAvailableCustomizations() {
  std::vector<std::shared_ptr<ICustomizationCategory>> all;
  // The exchange returns the old flag and sets it, so only the first call hands the items their
  // predicate, while the list is built on each call. The predicate holds this manager by plain
  // pointer, so the manager has to live as long as items may be asked.
  const bool isFirst = !std::exchange(isGrantedPredicateSetToItems, true);
  for (const auto& [id, category] : config->Categories) {
    all.push_back(category);
    if (!isFirst) continue;
    for (const auto& [itemId, item] : category->Items)
      item->SetIsGrantedPredicate([this, id](PlayerCustomizationEntity& asked) { return IsGranted(id, asked); });
  }
  return all;
}

void PlayerCustomizationManager::SetName(const std::string& name) {
  Look()->Name = name;
  profileManager->Save();
  // The name is saved before anyone hears of it, so a listener that reads the profile finds the
  // new one. Instances that are not active ones give null in the cast and are passed over.
  for (const auto& instance : instances)
    if (auto* const avatar = dynamic_cast<IActivePlayerCustomizationInstance*>(instance.Get()))
      avatar->NameUpdated.Fire(name);
}

void PlayerCustomizationManager::SetGender(lumora::Gender gender) {
  // Dresses nobody by itself. The window calls Save right after it, and the Reset in there already
  // reads the new gender.
  Look()->Gender = gender;
  profileManager->Save();
}

// --- previews

void PlayerCustomizationManager::ApplyCustomizationToPreview(Instance& instance, const std::string& category,
                                                             const std::string& item) {
  auto* const figure = dynamic_cast<PlayerCustomizationInstance*>(&instance);
  // An unknown item or a figure of another kind leaves everything as it was.
  if (const auto found = config->Find(category, item); figure && found) figure->Dress(category, found);
}

void PlayerCustomizationManager::ApplyDefault(PlayerCustomizationInstance& figure, const std::string& categoryId,
                                              lumora::Gender gender, bool useDefault, Shown& shown) {
  // The result of Find is used unchecked, so categoryId must come from the catalogue. Both callers
  // take it from a loop over config->Categories.
  const CustomizationCategoryRuntime& category = **config->Categories.Find(categoryId);
  auto chosen = useDefault ? category.DefaultFor(gender) : nullptr;
  if (!chosen) {
    // Without a default the choice falls among items that suit the gender and are granted. With
    // the hats cap (Female), bowler (Male) and an ungranted crown (Both), a female figure is left
    // with the cap alone, so NextInt(0, 1) has to give index 0.
    std::vector<CustomizationCategoryRuntime::Item> granted;
    std::ranges::copy_if(category.SuitableFor(gender), std::back_inserter(granted),
                         [&](const auto& item) { return IsGranted(categoryId, *item); });
    // A category with nothing to offer stays undressed and is missing from shown. It also keeps
    // NextInt from being asked for a number in an empty range.
    if (granted.empty()) return;
    chosen = granted[random->NextInt(0, static_cast<int>(granted.size()))];
  }
  figure.Dress(categoryId, chosen);
  shown.emplace_back(categoryId, chosen->Id());
}

IPlayerCustomizationManager::Shown PlayerCustomizationManager::Choose(Instance& instance, lumora::Gender gender,
                                                                      bool useDefault) {
  Shown shown;
  // Another kind of instance gives an empty list.
  if (auto* const figure = dynamic_cast<PlayerCustomizationInstance*>(&instance))
    for (const auto& [id, category] : config->Categories) ApplyDefault(*figure, id, gender, useDefault, shown);
  return shown;
}

IPlayerCustomizationManager::Shown PlayerCustomizationManager::RandomizePreview(Instance& instance,
                                                                                lumora::Gender gender) {
  return Choose(instance, gender, false);
}
IPlayerCustomizationManager::Shown PlayerCustomizationManager::InitializePreview(Instance& instance,
                                                                                 lumora::Gender gender) {
  return Choose(instance, gender, true);
}

IPlayerCustomizationManager::Shown PlayerCustomizationManager::InitializePreviewBasedOnSavedProfile(
    Instance& instance) {
  auto* const figure = dynamic_cast<PlayerCustomizationInstance*>(&instance);
  return figure ? ApplySavedLook(*figure) : Shown();
}

// --- the saved look

IPlayerCustomizationManager::Shown PlayerCustomizationManager::ApplySavedLook(PlayerCustomizationInstance& figure) {
  Shown shown;
  const auto look = Look();
  // A saved item that has left the catalogue is skipped here, and its category then gets a default
  // below like one that was never saved.
  for (const auto& [category, itemId] : look->AppliedItems)
    if (const auto item = config->Find(category, itemId)) {
      figure.Dress(category, item);
      shown.emplace_back(category, itemId);
    }
  // Marks where the saved items end, because ApplyDefault appends to the same list while the loop
  // runs. If only Hat was saved, saved is 1: Hat is found in that part and skipped, Coat is not
  // and gets a default. The iterators are taken afresh on each round, since appending may move the
  // elements.
  const size_t saved = shown.size();
  for (const auto& [id, category] : config->Categories)
    if (!std::ranges::count(shown.begin(), shown.begin() + saved, id, &Shown::value_type::first))
      ApplyDefault(figure, id, look->Gender, true, shown);
  return shown;
}

void PlayerCustomizationManager::Reset() {
  // Figures that are gone must leave the list first, as the next loop dereferences each entry.
  std::erase_if(instances, [](const auto& instance) { return !instance; });
  for (const auto& instance : instances) ApplySavedLook(*instance);
}

void PlayerCustomizationManager::Save(Instance& instance, bool isRandom) {
  const auto* const figure = dynamic_cast<PlayerCustomizationInstance*>(&instance);
  if (!figure) return;
  const auto look = Look();
  look->IsRandomCustomization = isRandom;
  ++look->CustomizationCounter;
  // Cleared first, so that a category the figure no longer wears does not linger from the earlier
  // look.
  look->AppliedItems.Clear();
  for (const auto& [category, worn] : figure->AppliedCustomizations) look->AppliedItems[category] = worn.Entity->Id();
  profileManager->Save();
  // Comes last, because it dresses the registered figures from the profile that has just been
  // written.
  Reset();
}

void PlayerCustomizationManager::AddItemAndSave(const std::string& categoryId, const std::string& itemId) {
  // An unknown id must not reach the profile. For a known one just its own category changes, and
  // the rest of the look stays.
  if (!config->Find(categoryId, itemId)) return;
  Look()->AppliedItems[categoryId] = itemId;
  profileManager->Save();
  Reset();
}

void PlayerCustomizationManager::InitializeActiveInstance(Instance& instance) {
  auto* const figure = dynamic_cast<PlayerCustomizationInstance*>(&instance);
  if (!figure) return;
  ApplySavedLook(*figure);
  UnregisterActiveInstance(instance);  // it may have been made ready twice
  instances.emplace_back(figure);
}

void PlayerCustomizationManager::UnregisterActiveInstance(Instance& instance) {
  // Entries whose figure is gone are swept out along the way. An instance that was never
  // registered does no harm.
  std::erase_if(instances, [&](const auto& known) { return !known || known.Get() == &instance; });
}

// --- items that are won

GrantedItem* PlayerCustomizationManager::FindGranted(const std::string& categoryId, const std::string& itemId) {
  // The result points into the profile's own list, so writing through it changes the profile.
  // Adding a grant may move the elements, so use the pointer at once and don't keep it.
  std::vector<GrantedItem>& granted = profileManager->GetOrEmpty<GrantedItemsPlayerProfile>()->GrantedItems;
  const auto found = std::ranges::find_if(
      granted, [&](const GrantedItem& item) { return item.CategoryId == categoryId && item.ItemId == itemId; });
  return found == granted.end() ? nullptr : &*found;
}

bool PlayerCustomizationManager::IsGranted(const std::string& categoryId, PlayerCustomizationEntity& item) {
  // Items granted by default need no record, so FindGranted alone doesn't tell whether an item may
  // be worn.
  return item.IsGrantedByDefault() || FindGranted(categoryId, item.Id());
}

bool PlayerCustomizationManager::IsItemGranted(const std::string& categoryId, const std::string& itemId) {
  const auto item = config->Find(categoryId, itemId);
  return item && IsGranted(categoryId, *item);
}

bool PlayerCustomizationManager::GrantItem(const std::string& categoryId, const std::string& itemId, bool markAsNew) {
  const auto item = config->Find(categoryId, itemId);
  // Refusing what is already granted keeps this method from adding a second record for the same
  // item.
  if (!item || IsGranted(categoryId, *item)) return false;
  profileManager->GetOrEmpty<GrantedItemsPlayerProfile>()->GrantedItems.push_back({categoryId, itemId, markAsNew});
  // The record must already be in the list, since the signal carries a fresh IsAnyItemNew. It may
  // carry false even now: a new item for men says nothing to a female figure.
  if (markAsNew) TellWhetherAnyIsNew();
  profileManager->Save();
  return true;
}

std::shared_ptr<IPlayerCustomizationEntity> PlayerCustomizationManager::GetItemInfo(const std::string& categoryId,
                                                                                    const std::string& itemId) {
  return config->Find(categoryId, itemId);
}

bool PlayerCustomizationManager::IsAnyItemNew() {
  return std::ranges::any_of(profileManager->GetOrEmpty<GrantedItemsPlayerProfile>()->GrantedItems,
                             [this](const GrantedItem& granted) {
                               const auto item = config->Find(granted.CategoryId, granted.ItemId);
                               // The gender is the saved one, not that of a preview. A record
                               // without an item in the catalogue doesn't count.
                               return granted.IsNew && item && item->Fits(Gender());
                             });
}

bool PlayerCustomizationManager::IsItemNew(const std::string& categoryId, const std::string& itemId) {
  const GrantedItem* const granted = FindGranted(categoryId, itemId);
  return granted && granted->IsNew;
}

void PlayerCustomizationManager::MarkItemNewState(const std::string& categoryId, const std::string& itemId,
                                                  bool isNew) {
  GrantedItem* const granted = FindGranted(categoryId, itemId);
  // The exchange stores the new mark and returns the old one, so a mark that stays the same sends
  // no signal.
  if (!granted || std::exchange(granted->IsNew, isNew) == isNew) return;
  TellWhetherAnyIsNew();
}

void PlayerCustomizationManager::TellWhetherAnyIsNew() {
  signalBus->Fire(OnPlayerCustomizationItemNewStateChanged{IsAnyItemNew()});
}

}  // namespace lumora
