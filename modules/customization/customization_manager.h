/*
 * Declares the manager that stands between the catalogue, the player's profile and the figures on
 * show. Callers dress a preview first, through calls that return which item went on in which
 * category, and then hand the same figure to Save. Figures given to InitializeActiveInstance are
 * dressed again after each save until they are unregistered or gone. Inject has to come before
 * everything else, since the other methods use the injected services unchecked.
 */
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/services/signals.h"
#include "framework/contracts/services.h"
#include "modules/customization/figure.h"
#include "modules/customization/player_profile.h"

namespace lumora {

struct OnPlayerCustomizationItemNewStateChanged {
  bool AnyItemNew;  // that fits the saved figure
};

// The player's figure: what it looks like, what it could wear, and who shows it.
class PlayerCustomizationManager final : public IPlayerCustomizationManager {
 public:
  void Inject(Injector& needs);

  std::vector<std::shared_ptr<ICustomizationCategory>> GetAvailableCustomizations() override;
  // Read from the profile on each call, as are gender and the random mark, so there is no copy
  // here to keep in step.
  std::string Name() override { return Look()->Name; }
  void SetName(const std::string& name) override;
  lumora::Gender Gender() override { return Look()->Gender; }
  void SetGender(lumora::Gender gender) override;
  bool IsRandomCustomization() override { return Look()->IsRandomCustomization; }

  // --- previews; nothing happens to figures that cannot be dressed
  void ApplyCustomizationToPreview(Instance& instance, const std::string& category, const std::string& item) override;
  // Chooses among granted items that suit the gender, while InitializePreview tries the category's
  // default first.
  Shown RandomizePreview(Instance& instance, lumora::Gender gender) override;
  Shown InitializePreview(Instance& instance, lumora::Gender gender) override;
  Shown InitializePreviewBasedOnSavedProfile(Instance& instance) override;

  // --- the saved look, and the figures that follow it
  void AddItemAndSave(const std::string& categoryId, const std::string& itemId) override;
  // Takes the whole look from what the figure wears, and does nothing if it cannot be dressed.
  void Save(Instance& instance, bool random) override;
  void Reset() override;
  void InitializeActiveInstance(Instance& instance) override;
  void UnregisterActiveInstance(Instance& instance) override;

  // --- items that are won
  bool IsItemGranted(const std::string& categoryId, const std::string& itemId) override;
  bool GrantItem(const std::string& categoryId, const std::string& itemId, bool markAsNew) override;
  std::shared_ptr<IPlayerCustomizationEntity> GetItemInfo(const std::string& categoryId,
                                                          const std::string& itemId) override;
  bool IsAnyItemNew() override;
  bool IsItemNew(const std::string& categoryId, const std::string& itemId) override;
  void MarkItemNewState(const std::string& categoryId, const std::string& itemId, bool isNew) override;

 private:
  std::shared_ptr<PlayerCustomizationPlayerProfile> Look();
  // Null if there is no record, which is also so for items granted by default.
  GrantedItem* FindGranted(const std::string& categoryId, const std::string& itemId);
  bool IsGranted(const std::string& categoryId, PlayerCustomizationEntity& item);
  void TellWhetherAnyIsNew();
  Shown Choose(Instance& instance, lumora::Gender gender, bool useDefault);
  // Adds at most one pair to shown, and none if the category has nothing to wear.
  void ApplyDefault(PlayerCustomizationInstance& figure, const std::string& categoryId, lumora::Gender gender,
                    bool useDefault, Shown& shown);
  Shown ApplySavedLook(PlayerCustomizationInstance& figure);

  std::shared_ptr<CustomizationConfigRuntime> config;
  std::shared_ptr<IRandomManager> random;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<SignalBus> signalBus;
  std::vector<Ref<PlayerCustomizationInstance>> instances;  // that always show the saved look
  // Set by the first GetAvailableCustomizations, which gives the items their predicate.
  bool isGrantedPredicateSetToItems = false;
};

}  // namespace lumora
