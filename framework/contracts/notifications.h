/*
 * Declares the data, interfaces and signals for messages between players, device reminders and the
 * social network, with hardly any logic of its own. A reminder is filled as a
 * GameNotificationBase, or given as texts and a time, and goes to ILocalNotificationsScheduler,
 * which answers a number that later serves to cancel it. Whether reminders may show depends on two
 * consents, the system's and the player's, behind the permissions handler. Results that take time
 * come back through callbacks, and the signals at the end carry small values or nothing at all.
 */
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "base/interface.h"
#include "base/ordered_map.h"
#include "engine/time/routine.h"
#include "framework/contracts/callbacks.h"
#include "framework/contracts/services.h"

// Notifications between players, reminders that the device shows while the game is closed, and the social network.
namespace lumora {

// Declaring these two is enough here, because the header only holds shared pointers to them. Code
// that looks inside one has to include its full definition.
class QVFlow;
class Texture;

// A message to other players. Two are equal when their ids are.
struct NotificationEntity {
  std::string Id;
  OrderedMap<std::string, std::string> Title, Message;  // by language
  OrderedMap<std::string, std::string> Data;
  DateTime Time;
  std::string Url;
  std::vector<Guid> RecipientUserIds;
  // Looks at the id alone: an edited copy with another title or time still equals the old one, and
  // two entities whose ids are both empty are equal too. It cannot serve to detect changes.
  bool operator==(const NotificationEntity& other) const { return Id == other.Id; }
};

struct INotificationManager : IRetriveableFromServer<std::vector<NotificationEntity>> {
  using IRetriveableFromServer::RetrieveFromServer;
  virtual bool IsSubscriptionEnabled() = 0;
  virtual void CreateNotification(const NotificationEntity& notification, OnSuccess<NotificationEntity> success,
                                  OnFailure failure) = 0;
  virtual void CancelNotification(const std::string& id, Callback success, OnFailure failure) = 0;
  virtual void CancelNotification(const NotificationEntity& notification, Callback success, OnFailure failure) = 0;
  virtual std::vector<NotificationEntity> GetNotifications() = 0;
  // A method of this name would hide the inherited RetrieveFromServer from callers of this
  // interface; the using-declaration at the top keeps both overloads visible.
  virtual void RetrieveFromServer(const Guid& playerId, OnSuccess<std::vector<NotificationEntity>> success,
                                  OnFailure failure) = 0;
  virtual void UpdateNotification(const NotificationEntity& notification, OnSuccess<NotificationEntity> success,
                                  OnFailure failure) = 0;
};
// Merges what the server and the game know of a notification; the first available one that is bound does it.
struct INotificationUpdater : Interface {
  // Both arguments have the same type, so swapping them compiles without a warning: the server's
  // state comes first, the game's second.
  virtual NotificationEntity UpdateNotifications(const NotificationEntity& remote, const NotificationEntity& local) = 0;
  virtual bool IsAvailable(const NotificationEntity& notification) = 0;
};

// --- reminders of the device

// What scheduled the reminder that brought the player in.
enum class LocalNotificationsLoginPromptSource { None, Reactivation, Chest, PetMission };
// Counts from 1, so a value-initialized variable holds 0, which is none of the named values. Give
// such fields an explicit start value, as the login signal below does.
enum class LocalNotificationsLoginType { TappedNotification = 1, EnteredWithinConfiguredTimeFromNotification = 2 };
enum class LocalNotificationsRequestPromptSource { StartTimedUnlock = 1, AfterChestPEF = 2 };
enum class LocalNotificationsSoftPromptDisplayStatus { NoError, FlowPreventedDisplay, OSPromptNotAllowed };
// This enum counts from 0, so its names need no filler: None is at index 0 and PetMission at index
// 3.
template <>
inline constexpr std::string_view EnumNames<LocalNotificationsLoginPromptSource>[] = {"None", "Reactivation", "Chest",
                                                                                      "PetMission"};
// The empty first entry fills index 0, which no enumerator has, and so keeps index and value
// equal: TappedNotification is 1 and stands at index 1. A new enumerator needs its name at the
// index of its value.
template <>
inline constexpr std::string_view EnumNames<LocalNotificationsLoginType>[] = {
    "", "TappedNotification", "EnteredWithinConfiguredTimeFromNotification"};
template <>
inline constexpr std::string_view EnumNames<LocalNotificationsRequestPromptSource>[] = {"", "StartTimedUnlock",
                                                                                        "AfterChestPEF"};

class GameNotificationBase {
 public:
  virtual ~GameNotificationBase() = default;
  // Optional, so that a reminder without a number differs from one with the number 0.
  std::optional<int> Id;                     // as the device numbers it
  std::string Title, Body, Subtitle, Group;  // the group is the channel
  std::optional<int> BadgeNumber;
  bool ShouldAutoCancel = false;
  std::optional<DateTime> DeliveryTime;
  std::string SmallIcon, LargeIcon, MetaData;
  lumora::LocalNotificationsLoginPromptSource LocalNotificationsLoginPromptSource = {};

  bool Scheduled() const { return scheduled; }
  // The flag is private, so an override has to call this base version, or Scheduled() goes on
  // answering false.
  virtual void OnScheduled() { scheduled = true; }  // the device has accepted it
  void Describe(Fields& fields);
  std::string Text() const;  // for lines of the log

 private:
  bool scheduled = false;
};
using Notification = std::shared_ptr<GameNotificationBase>;

struct PendingNotification {
  // Explicit, so that a bare Notification does not turn into a pending one unnoticed. Since a null
  // one is refused, NotificationBase points to something after construction; the field is public,
  // though, and whoever assigns it later has to keep that up.
  explicit PendingNotification(Notification notification);  // throws std::invalid_argument without one
  bool Reschedule = false;
  Notification NotificationBase;
};

// One configured reminder; its delay counts from now.
struct LocalNotificationConfig {
  int64_t Seconds = 0;
  std::string Title, Body, Group, IconSmall, IconLarge;
  std::string Text() const;
};
struct LocalNotificationsConfigEntity {
  // In minutes, while LocalNotificationConfig counts in seconds: 120 here is as long as 7200
  // there.
  int NotificationLoginTimeLimitInMinutes = 0;
  std::shared_ptr<QVFlow> SoftPromptDisplayFlow;
};
struct LocalNotificationsPermissionsQuery {
  // Starts as false, so an answer that nobody filled in reads as a refusal.
  bool PermissionGranted = false;
  std::string ErrorMessage;
};

// Scheduling answers the notification's number, or -1 when nothing was scheduled.
struct ILocalNotificationsScheduler : Interface {
  // What the overloads with plain texts need besides title, body and time. A default one has the
  // source None, empty strings and no badge number.
  struct Details {
    LocalNotificationsLoginPromptSource Source = {};
    std::string Channel, SmallIcon, LargeIcon, MetaData;
    std::optional<int> BadgeNumber;
  };
  virtual int ScheduleNotification(const Notification& notification) = 0;
  // The type of the third argument selects the overload: a whole number is a delay in seconds, so
  // 3600 means one hour from now, a TimeSpan is a delay as well, and a DateTime is the moment of
  // delivery itself.
  virtual int ScheduleNotification(const std::string& title, const std::string& body, int64_t seconds,
                                   const Details& details) = 0;
  virtual int ScheduleNotification(const std::string& title, const std::string& body, TimeSpan remaining,
                                   const Details& details) = 0;
  virtual int ScheduleNotification(const std::string& title, const std::string& body, DateTime delivery,
                                   const Details& details) = 0;
  virtual void CancelScheduledNotification(int id) = 0;
  virtual void CancelAllScheduledNotifications() = 0;
  virtual void RemoveDeliveredNotification(int id) = 0;
  virtual void RemoveAllDeliveredNotifications() = 0;
  // The map is returned by value, but its entries are shared: adding or removing entries changes
  // only the caller's copy, while writing to a PendingNotification changes it for everyone who
  // holds it.
  virtual OrderedMap<int, std::shared_ptr<PendingNotification>> GetPendingNotifications() = 0;
  virtual int GetClickedNotification() = 0;  // the one that opened the game, or -1
  virtual void Initialize() = 0;
};
struct IGlobalNotificationCoordinator : Interface {
  virtual bool CanScheduleNotification() = 0;
};

struct ILocalNotificationsPermissionsHandler : Interface {
  // Two separate consents. The player's has a setter below; the system's can only be asked for,
  // through AskOSForLocalNotificationsPermissions.
  virtual bool LocalNotificationsAllowed() = 0;  // by the system
  virtual bool LocalNotificationsEnabled() = 0;  // by the player
  virtual void SetLocalNotificationsEnabled(bool enabled) = 0;
  virtual void Initialize() = 0;
  virtual bool CanScheduleNotifications() = 0;
  virtual bool CanScheduleNotificationForChannel(const std::string& channel) = 0;
  virtual LocalNotificationsSoftPromptDisplayStatus CanShowSoftPrompt() = 0;
  virtual void AskOSForLocalNotificationsPermissions(Callback onComplete) = 0;
};
// The platform's side of the permissions.
struct ILocalNotificationsPermissionsPlatformQuerier : Interface {
  virtual void Initialize() = 0;
  // The answer arrives through onAnswer and not as the return value. It is passed by reference, so
  // copy it if it is needed after the callback.
  virtual Routine AskForNotificationsPermissions(
      std::function<void(const LocalNotificationsPermissionsQuery&)> onAnswer) = 0;
  virtual bool AreLocalNotificationsAllowed() = 0;
  virtual bool AreLocalNotificationsAllowedForChannel(const std::string& channel) = 0;
  virtual bool CanShowPermissionsPrompt() = 0;
};
// Asks the player with the game's own prompt before the system does.
struct ILocalNotificationsSoftPromptController : Interface {
  // Only failure has a callback here; its status tells what kept the prompt from showing.
  virtual void TryDisplaySoftPrompt(const std::string& popup, LocalNotificationsRequestPromptSource source,
                                    std::function<void(LocalNotificationsSoftPromptDisplayStatus)> onFailure) = 0;
};
// Adds no methods; it only provides a type under which an implementation can be known.
struct ILocalNotificationsAttributionHandler : Interface {};
struct IReEngagementNotificationsManager : Interface {
  virtual void Initialize() = 0;
};
struct IChestsLocalNotificationSchedulerManager : Interface {
  virtual void Initialize() = 0;
};
struct IChestsLocalNotificationSoftPromptManager : Interface {
  virtual void OnChestUnlockWaitStarted(const Guid& chest) = 0;
  virtual void OnChestUnlockedByCurrency() = 0;
  virtual void OnChestViewPopupAnimationClosed() = 0;
};

// --- social network

struct BaseIdentityEntity {
  // The virtual destructor is all that these three bases have. It lets derived objects be
  // destroyed through a base pointer and makes dynamic_cast to the concrete class possible.
  virtual ~BaseIdentityEntity() = default;
};
struct BaseRequestEntity {
  virtual ~BaseRequestEntity() = default;
};
struct BaseResponseEntity {
  virtual ~BaseResponseEntity() = default;
};
using Identity = std::shared_ptr<BaseIdentityEntity>;

// A class that implements several of the interfaces below overrides IsSyncing once for all of
// them, but contains this base once for each. Converting it directly to ISocialSyncState is
// therefore ambiguous and has to go through one of those interfaces.
struct ISocialSyncState : Interface {
  virtual bool IsSyncing() = 0;
};
struct ISocialIdentity : ISocialSyncState {
  virtual Identity UserIdentity() = 0;
  virtual bool IsInitialized() = 0;
  virtual bool IsLoggedIn() = 0;
  virtual void InitializePlatform(Callback onInitialized) = 0;
  // Both callbacks have the same type, so mind the order: success first, then failure.
  virtual void Login(Callback success, Callback failure, bool forceReLogin) = 0;
  virtual void Logout() = 0;
  virtual void BindSecondaryIdentity(const std::string& userId, const std::string& accessToken, Callback success,
                                     OnFailure failure) = 0;
  virtual void OnGameFocusChanged(bool hasFocus) = 0;
};
struct ISocialFriends : ISocialSyncState {
  // Returns a reference, so a later sync may change what it shows. Copy the map to keep a fixed
  // state.
  virtual const OrderedMap<std::string, Identity>& FriendsList() = 0;  // by user id
  virtual void SyncFriends(Callback success, Callback failure) = 0;
  virtual void SyncFriendsPublicCofferData(Callback success, Callback failure) = 0;
};
// Unused in this game.
struct ISocialMessages : ISocialSyncState {
  using Requests = std::vector<std::shared_ptr<BaseRequestEntity>>;
  // An empty list means that there are no messages, which is different from no list at all.
  virtual void GetMessage(OnSuccess<std::optional<Requests>> onMessages) = 0;  // nothing when they cannot be read
  virtual void SendMessage(const std::vector<std::string>& recipients, const std::string& message,
                           const std::string& title, const std::string& data, const std::vector<std::string>& filters,
                           OnSuccess<std::shared_ptr<BaseResponseEntity>> onAnswer) = 0;
};
// Unused in this game.
struct ISocialProfilePhoto : ISocialSyncState {
  virtual void GetProfilePhoto(const std::string& userId, OnSuccess<std::shared_ptr<Texture>> success,
                               OnFailure failure) = 0;
};
struct ISocialErrorHandling : Interface {
  // Takes a reference, so a response held by a shared pointer has to be tested for null before it
  // is passed on.
  virtual bool IsErrorContainLogoutCode(const BaseResponseEntity& response) = 0;
  virtual void HandleResultError(const BaseResponseEntity& response) = 0;
};

// --- signals

struct LocalNotificationLoginSignal {
  LocalNotificationsLoginType LoginType = LocalNotificationsLoginType::TappedNotification;
  // Value-initialized to 0, which is None in this enum.
  LocalNotificationsLoginPromptSource LoginPromptSource = {};
};
struct LocalNotificationSoftPromptDismissedSignal {
  bool Accepted = false;
  LocalNotificationsRequestPromptSource RequestPromptSource = LocalNotificationsRequestPromptSource::StartTimedUnlock;
};
struct LocalNotificationsEnabledSettingChange {
  bool AreLocalNotificationsAllowed = false;
};
struct LocalNotificationsPermissionsChangedSignal {
  LocalNotificationsPermissionsQuery PermissionsQueryResult;
};
struct LocalNotificationsUpdateTraitsSignal {};
// Carries the popup id and the source, the same two values that TryDisplaySoftPrompt takes first.
struct ShowLocalNotificationSoftPromptSignal {
  std::string PopupId;
  LocalNotificationsRequestPromptSource PromptSource = LocalNotificationsRequestPromptSource::StartTimedUnlock;
};
// The signals from here on have no fields: the type itself is the message, and a listener gets the
// data elsewhere, such as from FriendsList.
struct OnSocialIdentityLoaded {};
struct OnSocialLoginSuccess {};
struct OnSocialLoginFail {};
struct OnSocialLogout {};
struct OnSocialFriendsRetrieved {};
struct OnSocialFriendCoffersRetrieved {};
struct OnSocialMessagesRetrieved {};
struct OnSocialMessagesSent {};
struct OnSocialMessagesRemoved {};
struct OnSocialProfilePhotoLoaded {};

}  // namespace lumora
