#include "modules/time_bonus/time_bonus_view_manager.h"

#include "base/zembla_logger.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"

namespace lumora {

void TimeBonusViewManager::Inject(Injector& needs) {
  needs(bonuses);
  needs(mapIcons);
  needs(assets);
  needs(world);
  popups.Inject(needs);
}

void TimeBonusViewManager::ShowAllAvailablePopups() {
  offersWait = !wasOnMap;
  if (offersWait) return;
  for (const AvailableConfigEntity& bonus : bonuses->GetAvailableBonuses()) ShowPopup(bonus);
}

void TimeBonusViewManager::ShowPopup(const AvailableConfigEntity& bonus) {
  TimeBonusPopupViewEntity data;
  data.Config = bonus.ConfigEntity;
  data.PlayerProfileEntity = bonus.PlayerProfile;
  PopupOptions<TimeBonusAvailablePopupView> options{.OpenBehaviour = OpenBehaviour::Queue};
  options.OnOpened = [this](TimeBonusAvailablePopupView& popup) {
    popup.OnCollect = [this](auto& popup) { OnCollectHandler(popup); };
  };
  const auto& looks = bonus.ConfigEntity->BundleConfig;
  if (looks) options.PopupConfig = looks->PopupsConfigInstaller;
  const std::string id = looks ? looks->PopupAssetConfig : TimeBonusAvailablePopupView::PopupId;
  popups.OpenAs<TimeBonusAvailablePopupView>(id, std::move(data), std::move(options));
}

void TimeBonusViewManager::OnCollectHandler(TimeBonusAvailablePopupView& popup) {
  const TimeBonusConfigEntity& bonus = *popup.Data().Config;
  const bool isStillThere = FindAvailable(bonus.Id).has_value();  // another popup may have paid it
  if (isStillThere && !bonuses->CollectBonus(bonus.Id)) return;
  mapIcons->RemoveIcon(bonus.IconId());
  popup.Close();
}

// --- beside the map

void TimeBonusViewManager::CheckNewTimeBonuses(const OnRegionsEnteredSignal&) {
  if (!std::exchange(wasOnMap, true)) looking = world->EachSecond([this] { ShowNewIcons(); });
  available.clear();
  ShowNewIcons();
  if (offersWait) ShowAllAvailablePopups();
}

void TimeBonusViewManager::ShowNewIcons() {
  const std::set<std::string> before = std::exchange(available, {});
  for (const AvailableConfigEntity& bonus : bonuses->GetAvailableBonuses()) {
    const TimeBonusConfigEntity& config = *bonus.ConfigEntity;
    available.insert(config.Id);
    if (!before.contains(config.Id) && !mapIcons->IsIconExists(config.IconId())) CreateIcon(bonus.ConfigEntity);
  }
}

// A new player first has the story's opening. After it the icon is enough.
void TimeBonusViewManager::OnMissionStarted(const OnMissionStartedSignal&) { offersWait = false; }

void TimeBonusViewManager::CreateIcon(const std::shared_ptr<TimeBonusConfigEntity>& bonus) {
  assets->LoadAsync<Template>(
      bonus->BundleConfig ? bonus->BundleConfig->IconAssetConfig : "TimeBonusIcon",
      [this, bonus](std::shared_ptr<Template> pattern) {
        LetGo(*assets);
        // Two may have been asked for at once, and a quick player has the bonus by now.
        if (mapIcons->IsIconExists(bonus->IconId()) || !FindAvailable(bonus->Id)) return;
        Object* const icon = mapIcons->CreateIcon(bonus->IconId(), pattern, IconSide::Left, 0);
        auto* const view = icon ? icon->Get<TimeBonusIconView>() : nullptr;
        if (!view) return;
        if (view->text) view->text->text = "TB " + bonus->Id;
        view->Keep(view->OnClick.On([this, bonus] {
          const auto available = FindAvailable(bonus->Id);
          if (available) {
            ShowPopup(*available);
          } else {
            mapIcons->RemoveIcon(bonus->IconId());
          }
        }));
      },
      [](const std::exception& error) { ZemblaLogger::LogError(error); });
}

std::optional<AvailableConfigEntity> TimeBonusViewManager::FindAvailable(const std::string& bonusId) {
  for (const AvailableConfigEntity& bonus : bonuses->GetAvailableBonuses())
    if (bonus.ConfigEntity->Id == bonusId) return bonus;
  return std::nullopt;
}

}  // namespace lumora
