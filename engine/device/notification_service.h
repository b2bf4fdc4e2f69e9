#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "engine/objects/describe.h"

// The reminders that the system shows for the game, also while the game is closed.
namespace lumora {

struct SystemNotification {
  std::string title, text;
  DateTime fireTime;  // shown from then on
  std::string smallIcon, largeIcon;
  int number = -1;          // on the game's icon; -1 for none
  bool autoCancel = false;  // a tap takes it away
  std::string intentData;   // for the game that a tap opens
  void Describe(Fields& fields);
};
struct PostedNotification {
  int id = -1;
  std::string channel;
  SystemNotification notification;
  void Describe(Fields& fields);
};
// A kind of notifications, which the player can silence by itself.
struct NotificationChannel {
  std::string id, name, description;
  int importance = 0;  // 0: the player has silenced it
  bool canShowBadge = false;
  void Describe(Fields& fields);
};

// By itself, the service of a machine that shows nothing: it knows no channel.
class NotificationService {
 public:
  virtual ~NotificationService() = default;

  virtual bool AreEnabled() { return true; }  // the player may have silenced the whole game
  virtual std::optional<NotificationChannel> FindChannel(const std::string& /*id*/) { return std::nullopt; }
  virtual void AddChannel(const NotificationChannel&) {}

  // Answers its number, or -1 when it will never be shown.
  virtual int Post(const SystemNotification&, const std::string& /*channel*/) { return -1; }
  virtual void Cancel(int /*id*/) {}  // whether it is shown or waits
  virtual void CancelWaiting() {}
  virtual void ClearShown(int /*id*/) {}
  virtual void ClearShown() {}
  // The one whose tap brought the player in, until it is cleared.
  virtual std::optional<int> OpenedBy() { return std::nullopt; }

  // --- for testers, who have no phone to look at
  virtual std::vector<PostedNotification> Shown() { return {}; }  // the oldest first
  // The game that starts or comes back next was opened by it. False when it is not shown.
  virtual bool Tap(int /*id*/) { return false; }

  virtual void Save() {}  // the program calls it once a frame
};

// Keeps them on this machine, in memory or in a file that outlives the program. Nobody draws them.
class KeptNotifications : public NotificationService {
 public:
  KeptNotifications() = default;
  explicit KeptNotifications(std::filesystem::path file);  // one that cannot be read is kept aside
  ~KeptNotifications() override;

  std::optional<NotificationChannel> FindChannel(const std::string& id) override;
  void AddChannel(const NotificationChannel& channel) override;
  int Post(const SystemNotification& notification, const std::string& channel) override;
  void Cancel(int id) override;
  void CancelWaiting() override;
  void ClearShown(int id) override;
  void ClearShown() override;
  std::optional<int> OpenedBy() override { return openedBy; }
  std::vector<PostedNotification> Shown() override;
  bool Tap(int id) override;
  void Save() override;

 private:
  struct Saved {
    std::vector<NotificationChannel> channels;
    std::vector<PostedNotification> notifications;
    void Describe(Fields& fields);
  };
  template <class Fits>
  void Remove(Fits fits);

  std::filesystem::path file;
  Saved kept;
  std::optional<int> openedBy;
  bool changed = false, wasRefused = false;  // by the disk
};

}  // namespace lumora
