#include "ui/popups/popup_view_manager.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "engine/widgets/controls.h"
#include "framework/views/look_first.h"
#include "framework/views/sounds.h"

namespace lumora {
namespace {

constexpr const char* OpenSound = "Popup_Open";
constexpr const char* CloseSound = "Popup_Close";
constexpr const char* ButtonSound = "Button";

void Fail(const std::string& why, const OnFailure& failure) {
  ZemblaLogger::LogError(why);
  Call(failure, std::runtime_error(why));
}

// What others do when they hear of a popup must not keep it on the screen.
template <class... Parameters, class... Arguments>
void Tell(const std::function<void(Parameters...)>& callback, Arguments&&... arguments) {
  try {
    Call(callback, arguments...);
  } catch (const std::exception& error) {
    ZemblaLogger::LogError(error);
  }
}

}  // namespace

void PopupViewManager::Inject(Injector& needs) {
  needs(audioManager);
  needs(faderViewManager);
  needs(instantiatedPopups);
  needs(popupManager);
  needs(container);
  needs(signalBus);
  std::shared_ptr<IAssetsManagerAsync> assetsManager;
  needs(assetsManager);
  Initialize(assetsManager);
}

void PopupViewManager::Initialize(const std::shared_ptr<IAssetsManagerAsync>& assetsManager) {
  assetsManager->LoadAsync<Template>(
      CanvasTemplate,
      [=, this, self = Ref(*this)](std::shared_ptr<Template> pattern) {
        if (!self) return;
        LetGo(*assetsManager);
        popupsCanvas = lumora::Instantiate(*container, *pattern, &Owner());
        wasInitialized = true;
      },
      [](const std::exception& error) { ZemblaLogger::LogError(error); });
}

void PopupViewManager::OpenPopup(PopupRequest request, OnFailure failure) {
  request->IsAnswer |= GetWorld().Use<Ui>().IsAnswering();
  const std::string& id = request->PopupId;
  if (!wasInitialized)
    return Fail("Trying to open popup before popup view manager was initialized popupId = " + id, failure);
  const auto config = popupManager->GetConfig(id);
  if (!config) return Fail("No config for " + id + " popup", failure);
  if (BasePopup* const cached = TakeCached(id)) {
    cached->Reset();
    return Show(*cached, request, failure);
  }
  Create(
      config, request->BundlesManagerAsync, [=, this](BasePopup& popup) { Show(popup, request, failure); }, failure);
}

void PopupViewManager::OpenPopup(PopupRequest request, const std::string& popupConfig, OnFailure failure) {
  request->IsAnswer |= GetWorld().Use<Ui>().IsAnswering();
  popupManager->SetupConfig(
      popupConfig, request->BundlesManagerAsync,
      [=, self = Ref(*this)] {
        if (self) self->OpenPopup(request, failure);
      },
      [failure](const std::exception& error) { Fail(error.what(), failure); });
}

// --- making

BasePopup* PopupViewManager::TakeCached(const std::string& popupId) {
  instantiatedPopups->RemoveValue({});  // those that went with their scene
  BasePopup* const popup = instantiatedPopups->Get(popupId).Get();
  if (popup) instantiatedPopups->RemoveValue(popup);
  return popup;
}

void PopupViewManager::Create(const std::shared_ptr<PopupConfigEntity>& config,
                              const std::shared_ptr<IAssetsManagerAsync>& assets, OnReady ready, OnFailure failure) {
  const auto instantiate = [=, this](const Template& pattern) {
    BasePopup* popup = nullptr;
    try {
      popup = &Instantiate(*config, pattern);
    } catch (const std::exception& error) {
      return Fail(error.what(), failure);
    }
    ready(*popup);
  };
  if (config->TemplateToInstantiate) return instantiate(*config->TemplateToInstantiate);
  if (!assets) return Fail("Nobody knows where the template is from. PopupId = " + config->PopupId, failure);
  assets->LoadAsync<Template>(
      config->TemplatePath,
      [=, self = Ref(*this)](std::shared_ptr<Template> pattern) {
        LetGo(*assets);
        if (self) instantiate(*pattern);
      },
      [=](const std::exception& error) {
        LetGo(*assets);
        ZemblaLogger::LogError(error.what() + (" PopupId = " + config->PopupId));
        Call(failure, error);
      });
}

Object* PopupViewManager::FindParent(const PopupConfigEntity& config) const {
  Object* const parent = GetWorld().Find(config.PathToInstantiate);
  return parent ? parent : popupsCanvas.Get();  // a popup that nobody sees could never be closed
}

BasePopup& PopupViewManager::Instantiate(const PopupConfigEntity& config, const Template& pattern) {
  Object& object = lumora::Instantiate(*container, pattern, FindParent(config));
  auto* const popup = object.Get<BasePopup>();
  if (!popup) {
    GetWorld().Destroy(object);
    throw std::runtime_error("There is no popup view component attached");
  }
  popup->SetCloseOnBackgroundClickParameters(config.CloseOnBackgroundClick);
  if (!popup->IsMuteButtonSounds())
    for (Button* const button : object.All<Button>(Include::Inactive))
      if (!button->Owner().Get<PlayButtonClick>())
        button->Keep(button->onClick.On([audio = audioManager] { audio->PlaySound(ButtonSound); }));
  return *popup;
}

void PopupViewManager::PreSetup(const std::shared_ptr<IAssetsManagerAsync>& assetsManager,
                                const std::vector<std::shared_ptr<PopupsConfigEntity>>& lists) {
  for (const auto& list : lists) {
    for (PopupConfigEntity& entry : list->Config) {
      if (entry.InitializationBehaviour == PopupOpenType::Lazy || instantiatedPopups->IsKeyInCache(entry.PopupId))
        continue;
      const std::shared_ptr<PopupConfigEntity> config(list, &entry);
      const auto keep = [=, this](BasePopup& popup) {
        popup.Owner().SetActive(false);
        instantiatedPopups->Set(config->PopupId, popup);
        popup.Owner().SetParent(popupsCanvas.Get());
      };
      Create(config, assetsManager, keep, {});
    }
  }
}

// --- opening

void PopupViewManager::Show(BasePopup& popup, const PopupRequest& request, const OnFailure& failure) {
  popup.Owner().SetActive(false);
  try {
    if (!popup.Accepts(request))
      throw std::runtime_error("The request for " + request->PopupId + " has no data for a " + popup.Class().fullName);
    popup.Init(request);
  } catch (const std::exception& error) {
    GetWorld().Destroy(popup.Owner());
    return Fail(error.what(), failure);
  }
  const bool isChild = request->OpenBehaviour == OpenBehaviour::Child;
  const bool isCovered = IsAllCovered() && !popup.CoversAll();
  if (!IsPopups() || (isChild && !isCovered)) return Activate(popup);
  popup.Owner().SetParent(popupsCanvas.Get());  // the scene may change while it waits
  if (isChild) {
    covered.emplace_back(popup);
  } else {
    popupsQueue.Add(popup);
  }
}

bool PopupViewManager::IsAllCovered() const {
  return std::ranges::any_of(opened, [](const Opened& entry) { return entry.popup && entry.popup->CoversAll(); });
}

void PopupViewManager::OpenCovered() {
  if (IsAllCovered()) return;
  for (const Ref<BasePopup>& popup : std::exchange(covered, {}))
    if (popup) ActivateWaiting(*popup);
}

bool PopupViewManager::ActivateNext() {
  while (BasePopup* const next = popupsQueue.Pop())
    if (ActivateWaiting(*next)) return true;
  return false;
}

bool PopupViewManager::ActivateWaiting(BasePopup& popup) {
  const PopupDataEntity& request = *popup.PopupDataEntity();
  if (request.IsObsolete && request.IsObsolete()) {
    GetWorld().Destroy(popup.Owner());
    return false;
  }
  if (const auto config = popupManager->GetConfig(request.PopupId)) popup.Owner().SetParent(FindParent(*config));
  Activate(popup);
  return true;
}

void PopupViewManager::Activate(BasePopup& popup) {
  signalBus->Fire(OnBeforeActivatePopup{&popup});
  if (!popup.PopupDataEntity()->HideFader) faderViewManager->SetFader(popup.Owner());
  if (BasePopup* const below = CurrentOpenedPopup()) {
    below->SetChild(&popup);
    popup.SetParent(below);
    signalBus->Fire(OnPopupFocusOut{below});
  }
  popup.Owner().SetActive(true);
  FocusOn(&popup);
  opened.push_back({popup, popup.OnOpen.On([this](BasePopup& popup) { HandleOpened(popup); }),
                    popup.OnClose.On([this](BasePopup& popup) { HandleClosed(popup); })});

  popup.Open();
  if (!IsOpen(popup)) return;  // it had nothing to show
  if (!popup.PopupDataEntity()->IsAnswer) LetLookFirst(GetWorld());
  popup.Owner().SetSiblingIndex(std::numeric_limits<size_t>::max());
  signalBus->Fire(OnPopupOpenedSignal{&popup});
  if (!popup.IsMuteOpenSound())
    audioManager->PlaySound(popup.OpenSoundKey().empty() ? OpenSound : popup.OpenSoundKey());
}

bool PopupViewManager::IsOpen(const BasePopup& popup) const {
  return std::ranges::any_of(opened, [&](const Opened& entry) { return entry.popup == &popup; });
}

void PopupViewManager::FocusOn(BasePopup* popup) {
  focused = popup;
  signalBus->Fire(OnPopupFocusIn{popup});
}

void PopupViewManager::FocusOnTopmost() {
  BasePopup& popup = *opened.back().popup;
  popup.ShowIfHided();
  FocusOn(&popup);
}

void PopupViewManager::HandleOpened(BasePopup& popup) {
  for (Opened& entry : opened)
    if (entry.popup == &popup) entry.opens.End();
  Tell(popup.PopupDataEntity()->OnOpened, popup);
  Tell(OnPopupOpenEvent, popup.PopupDataEntity());
}

// --- closing

void PopupViewManager::HandleClosed(BasePopup& popup) {
  std::erase_if(opened, [&](const Opened& entry) { return !entry.popup || entry.popup == &popup; });
  const PopupRequest request = popup.PopupDataEntity();
  if (!request->HideFader) {
    faderViewManager->ReParentFader(popup.Owner(), popupsCanvas.Get());
    faderViewManager->Disable(popup.Owner());
  }
  GetWorld().Use<Ui>().Uncover();
  LeaveTheScreen(popup);
  Tell(request->OnClosed, popup);
  Tell(OnPopupClosedEvent, request);
  signalBus->Fire(OnPopupClosedSignal{&popup});
  Dispose(popup);
}

void PopupViewManager::LeaveTheScreen(BasePopup& popup) {
  BasePopup* const below = popup.Parent();
  BasePopup* const above = popup.Child();
  if (below) below->SetChild(above);
  if (above) above->SetParent(below);  // it must not give the focus back to one that is gone
  popup.SetParent(nullptr);
  popup.SetChild(nullptr);
  if (IsPopups() && CurrentOpenedPopup() != &popup) return;  // one above it has the focus, and keeps it

  if (!opened.empty()) return FocusOnTopmost();
  signalBus->Fire(OnPopupFocusOut{&popup});
  focused = nullptr;
  GoOn(popup);
}

void PopupViewManager::GoOn(BasePopup& last) {
  if (ActivateNext()) return;
  if (!last.IsMuteCloseSound())
    audioManager->PlaySound(last.CloseSoundKey().empty() ? CloseSound : last.CloseSoundKey());
  signalBus->Fire(OnAllPopupsClosedSignal{&last});
}

void PopupViewManager::Dispose(BasePopup& popup) {
  const auto config = popupManager->GetConfig(popup.PopupDataEntity()->PopupId);
  switch (config ? config->DestroyBehaviour : PopupCloseType::Destroy) {
    case PopupCloseType::DoNothing:
      instantiatedPopups->RemoveValue(popup);
      break;
    case PopupCloseType::Cache:
      instantiatedPopups->RemoveValue({});
      if (!instantiatedPopups->IsKeyInCache(config->PopupId)) instantiatedPopups->Set(config->PopupId, popup);
      popup.Owner().SetActive(false);
      break;
    case PopupCloseType::Destroy:
      instantiatedPopups->RemoveValue(popup);
      GetWorld().Destroy(popup.Owner());
      break;
  }
}

// Popups that go with their scene close without a word. The one below them goes on, or else the next.
void PopupViewManager::Update() {
  OpenCovered();
  if (std::erase_if(opened, [](const Opened& entry) { return !entry.popup; }) == 0 || IsPopups()) return;
  if (opened.empty()) {
    ActivateNext();
  } else {
    FocusOnTopmost();
  }
}

}  // namespace lumora
