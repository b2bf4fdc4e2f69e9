#include "sdk/whole/api_controller.h"

#include <optional>
#include <stdexcept>

#include "sdk/content/config/config_controller.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/content/ladders/ladders_controller.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/settings/settings.h"
#include "sdk/core/time/time_controller.h"
#include "sdk/economy/multiplayer/skirmo_controller.h"
#include "sdk/economy/payments/purchase_analytics.h"
#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/flows/flows_controller.h"
#include "sdk/flows/prediction/augury_controller.h"
#include "sdk/monitoring/log/monitor_logger.h"
#include "sdk/monitoring/monitoring_controller.h"
#include "sdk/monitoring/testing/testing_controller.h"
#include "sdk/session/analytics/analytics_controller.h"
#include "sdk/session/analytics/system_analytics_controller.h"
#include "sdk/session/analytics/telemetry_controller.h"
#include "sdk/session/analytics/traits_sender.h"
#include "sdk/session/clients/service_clients.h"
#include "sdk/session/identity/credential_manager.h"
#include "sdk/session/identity/identity_controller.h"
#include "sdk/session/identity/logon_strategy_controller.h"
#include "sdk/session/login/backend_controller.h"
#include "sdk/session/notifications/notification_controller.h"
#include "sdk/session/profile/player_profile_data_controller.h"
#include "sdk/session/social/society_controller.h"

namespace lumora {

ApiController::ApiController(World& world, SdkSetup given) : SdkRuntime(world, std::move(given)) {
  // The settings, which have the last word, are read during Init. What the game does before it is to be timed, too.
  MeasureController::IsMeasureEnabled = setup.monitoringPasswordHash && QVMonitoring::IsMeasuringEnabledOnStart();
}

ApiController::~ApiController() { dispatcher.Close(); }  // a worker may still be building

void ApiController::Init(std::shared_ptr<IPlayerProfile> gameProfile, std::function<void()> onReady) {
  const Measured timer("Init()");
  InternalPreInit([=, this] {
    profile = gameProfile;
    InternalInit();
    isInitialized = true;
    EndOfInit(onReady);
  });
}

void ApiController::MultithreadInit(std::shared_ptr<IPlayerProfile> gameProfile, std::function<void()> onReady,
                                    OnFail onFail) {
  const Measured timer("MultithreadInit()");
  InternalPreInit([=, this] {
    profile = gameProfile;
    isBuilding = true;
    dispatcher.StartThread([=, this] {
      std::exception_ptr failure;
      try {
        InternalInit();
      } catch (...) {
        failure = std::current_exception();
      }
      dispatcher.Enqueue([=, this] {
        isBuilding = false;
        isInitialized = !failure;
        failure ? SafeCallback::Call(onFail, failure) : EndOfInit(onReady);
      });
    });
  });
}

void ApiController::InternalPreInit(std::function<void()> goOn) {
  if (std::exchange(initCalled, true)) throw std::logic_error("QVApi.Init() called twice.");
  std::optional<Measured> all(std::in_place, "InternalPreInit()"), step(std::in_place, "LoadSettings()");
  LoadSettings();
  step.reset();
  auto& monitorLogger = Build<MonitorLogger>();
  if (QVMonitoring::IsLoggingEnabled()) monitorLogger.Start();
  step.emplace("QVDebug.Init()");
  QVDebug::Setup(Settings().Environment(), Settings().Log);
  step.reset();
  MeasureController::IsMeasureEnabled = QVMonitoring::IsMeasureEnabled();

  auto& systemAnalytics = Build<SystemAnalyticsController>();
  auto& logonStrategy = Build<LogonStrategyController>(CustomLogonStrategy);
  if (logonStrategy.IsNewInstallation()) systemAnalytics.SendAppInstall();
  all.reset();
  const auto asking = std::make_shared<std::optional<Measured>>(std::in_place, "logonStrategy.GetDeviceId()");
  logonStrategy.GetDeviceId([goOn, asking](const std::string&) {
    asking->reset();
    goOn();
  });
  asking->reset();  // the id may come later
}

void ApiController::InternalInit() {
  const Measured timer("InternalInit()");
  const GeneralApplicationSettings& general = Settings().General;
  const bool hasOneServer = setup.backend && !setup.backend->empty();
  const ServiceEndpoints endpoints =
      hasOneServer ? ServiceEndpoints::Under(*setup.backend) : Settings().GetEnvironmentEndpoints();
  clock.Follow(Build<RuntimeToggleReliableServerTime>(true));

  auto& systemAnalytics = Get<SystemAnalyticsController>();
  auto& logonStrategy = Get<LogonStrategyController>();
  const DeviceIdentity installation{logonStrategy.DeviceId(), logonStrategy.DeviceIdType()};
  auto& traits = Build<TraitsController>(installation.Id);
  Build<TraitsSender>(installation, traits);

  auto& credentials = Build<CredentialManager>(traits);
  auto& identity = Build<IdentityController>(endpoints, credentials, logonStrategy, general.HttpRequestTimeout);
  auto& clients = Build<ServiceClients>(identity.Signet, identity, endpoints, general.HttpRequestTimeout);

  auto& profileData = Build<PlayerProfileDataController>(
      profile, clients.Coffer, identity, IPlayerProfileSerializer::Of(general.ProfileSerializerVersion));

  Build<SocietyController>(identity, clients.Coffer.Query, profileData);

  ReportPurchases(Build<TallyholdController>(clients.Tallyhold, traits), systemAnalytics);

  Build<NotificationController>(Build<ExchangeController>(clients.Coffer.Exchange), clients.Notifications);

  Build<TimeController>(clients.AppStatusClients);

  BuildSession();

  Build<FacebookController>();

  Build<SkirmoController>(endpoints.Skirmo, identity, traits);

  Build<FormulaCalculator>(traits);

  auto& telemetry = Build<TelemetryController>(traits, systemAnalytics);
  auto& analytics = Build<AnalyticsController>(clients.Whirlo.Event, traits, telemetry, installation);
  Build<TestingController>(analytics, systemAnalytics, traits);
  Build<LocalEventsController>();

  BuildContent(endpoints);

  Build<MonitoringController>();

  Build<LaddersController>(clients.Ranksmith, traits, Get<FormulaCalculator>(), Get<GameEventsController>());
}

void ApiController::BuildSession() {
  SessionServices services;
  services.GetServerTime = [this](auto onSuccess, auto onFail) {
    Get<TimeController>().GetServerTime([onSuccess](DateTime) { onSuccess(); }, [onFail](auto) { onFail(); });
  };

  auto& data = Get<PlayerProfileDataController>();
  services.LoadRemotePlayerProfile = [&data](auto onSuccess, auto onFail) {
    data.LoadRemotePlayerProfile(onSuccess, [onFail](auto) { onFail(); });
  };

  auto& economy = Get<TallyholdController>();
  services.IsProfileInSync = [&data, &economy] {
    return data.RemoteProfileIsLoaded() && !data.SavingInProcess() && !economy.HasForgotten();
  };
  economy.progress = {std::bind_front(&PlayerProfileDataController::Awaits, &data),
                      std::bind_front(&PlayerProfileDataController::CatchUp, &data),
                      std::bind_front(&PlayerProfileDataController::NoteArrivalOfGoods, &data)};
  for (Event<>* known : {&data.OnBackendKnown, &data.OnRemoteProfileIsLoaded})
    known->On([&economy] { economy.GoOn(); }).Forever();
  data.Accompany({std::bind_front(&TallyholdController::MeetCopies, &economy),
                  std::bind_front(&TallyholdController::KeepForgotten, &economy)});
  services.InitialLoadPackages = std::bind_front(&TallyholdController::InitialLoadPackages, &economy);
  services.InitialLoadEconomyProfile = std::bind_front(&TallyholdController::InitialLoadUserProfile, &economy);
  services.StartEconomyQueue = [&economy] { economy.StartProcessing(); };
  services.SafeRetrieveFullUserProfile = std::bind_front(&TallyholdController::SafeRetrieveFullUserProfile, &economy);

  services.InitialLoadNotifications =
      std::bind_front(&NotificationController::InitialLoadNotifications, &Get<NotificationController>());

  auto& session = Build<BackendController>(Get<IdentityController>(), std::move(services));
  data.MustKeepStill = [&economy, &session] { return economy.HasForgotten() || session.IsLinking(); };
  for (Event<>* inSync : {&data.OnRemoteProfileIsLoaded, &data.OnSaveCompleted})
    inSync->On([&session] { session.ProcessWaitingLinks(); }).Forever();
  for (Event<std::exception_ptr>* failed : {&data.OnRemoteProfileLoadingFailed, &data.OnSaveFailed})
    failed->On([&session](std::exception_ptr error) { session.FailWaitingLinks(error); }).Forever();
  data.OnIdentityReplaced.On([&session] { session.FollowIdentity(); }).Forever();
  data.OnProfileUpdated.On([this] { SafeCallback::Fire(OnProfileUpdate); }).Forever();
  const auto tellAnalytics = [this](const signet::Alias& alias, const std::string& previous,
                                    const std::string& current) {
    Get<SystemAnalyticsController>().SendDeviceMerge(alias, current, previous);
  };
  session.OnBindingComplete.On(tellAnalytics).Forever();
}

void ApiController::EndOfInit(const std::function<void()>& onReady) {
  SafeCallback::Fire(OnInit);
  SafeCallback::Call(onReady);
  Get<FlowsController>().StartProcessing();
  Get<SystemAnalyticsController>().Initialize(Get<AnalyticsController>(),
                                              [this] { return configController->Version(); });
}

void ApiController::Login(std::function<void()> onDone) {
  if (loginCalled) throw std::logic_error("QVApi.Login() called twice.");
  if (!initCalled) throw SdkNotInitedException("Login");
  loginCalled = true;

  const Measured timer("backendController.Login()");
  const auto callBack = [this, onDone] {
    Get<AnalyticsController>().StartProcessingQueue();
    SafeCallback::Call(onDone);
  };
  Get<BackendController>().Login({callBack, [this] { OnCompletelySync(); }});
}

void ApiController::OnCompletelySync() {
  if (auto* prediction = Find<AuguryController>()) prediction->StartQueueAndDownloadRemoteProblems();

  Get<LaddersController>().StartSendingScores();

  Get<ExchangeController>().StartExchangeQueue();

  Get<TraitsSender>().Initialize(Get<ServiceClients>().Whirlo.Trait);
}

void ApiController::SaveData() { Get<PlayerProfileDataController>().SavePlayerProfile(); }

}  // namespace lumora
