// The host "chimer" keeps notifications, but has no provider to hand them to: one counts as sent when its time has
// come. Its author and its recipients may read and cancel it.
#include <algorithm>

#include "backend/api/chimer_server.h"
#include "backend/local/hosts/host.h"
#include "base/text.h"

namespace lumora::backend::chimer {
namespace {

std::string NotificationKey(const Guid& id) { return "notification/" + id.Text(); }
// The list of those who may read and cancel the notification: its recipients, then its author.
std::string PeopleKey(const Guid& id) { return NotificationKey(id) + "/people"; }
// Drops the fraction, so times are compared by whole seconds.
int64_t WholeSeconds(DateTime time) { return static_cast<int64_t>(time.UnixSeconds()); }

struct Notifications : Hosted<NotificationServiceServer> {
  using Hosted::Hosted;

  std::optional<Either<RegisterFailure, ConfirmedNotification>> Register(const ICallContext& call,
                                                                         NotificationProvider provider,
                                                                         Notification notification) override {
    // The time comes like "2030-01-02T03:04:05.0Z[UTC]"; the name of the zone is cut off before
    // parsing.
    const auto time = DateTime::ParseWire(Replace(notification.SendAfter, "[UTC]", ""));
    if (!time) return RegisterFailure(RegisterFailure::GenericFailure{Refusal(Code::CodecFailed, "That is no time.")});
    std::vector<Guid> people, unknown;
    for (const wire::Text& text : notification.Recipients["signet_ids"]) {
      // An id that cannot be read becomes an empty Guid and goes through the same check as the
      // others.
      const Guid recipient = Guid::Parse(text).value_or(Guid());
      (state.Exists(recipient) ? people : unknown).push_back(recipient);
    }
    // One known recipient is enough; unknown ones beside him are dropped without a word. This
    // check stands before the withdrawal, so that a refusal here leaves the older notification as
    // it was.
    if (people.empty()) return RegisterFailure(RegisterFailure::UsersAreNotSubscribed{{unknown}});
    if (notification.CollapseId) {
      const auto failure = Withdraw(call, *notification.CollapseId);
      // A replaced notification that was cancelled before is no obstacle; one that is not found or
      // was sent already is.
      if (failure && !failure->As<CancelFailure::NotificationIsAlreadyCanceled>()) {
        return RegisterFailure(RegisterFailure::CancelDuringUpdate{{"It is unknown, or was sent already."}});
      }
    }
    // Counted before the author joins the list below, so the number covers recipients only.
    const ConfirmedNotification confirmed{static_cast<int32_t>(people.size()), {Who(call).app, provider, Guid::New()}};
    notification.Id = confirmed.Id;
    // Withdraw reads this flag without asking whether it is set.
    notification.Canceled = false;
    // Withdraw turns this text back into a number, so it must be stored as plain digits.
    notification.SendAfter = std::to_string(WholeSeconds(*time));  // as it is told from now on
    people.push_back(Who(call).player);
    journal.Put(NotificationKey(confirmed.Id.Id), notification);
    journal.Put(PeopleKey(confirmed.Id.Id), people);
    return confirmed;
  }

  std::optional<Either<RetrieveFailure, Notification>> FetchByID(const ICallContext& call, NotificationID id) override {
    // A stranger gets the same answer as for an id that does not exist.
    if (const auto notification = Find(call, id.Id)) return *notification;
    return RetrieveFailure(RetrieveFailure::NotificationNotFound());
  }

  std::optional<Either<CancelFailure, CanceledNotification>> Cancel(const ICallContext& call,
                                                                    NotificationID id) override {
    if (const auto failure = Withdraw(call, id.Id)) return *failure;
    return CanceledNotification{true};
  }

 private:
  std::optional<Notification> Find(const ICallContext& call, const Guid& id) {
    // The kept ids go through state.Current first, so the caller is compared with what each one
    // stands for now.
    const auto isCaller = [&](const Guid& person) { return state.Current(person) == Who(call).player; };
    if (std::ranges::none_of(journal.Get<std::vector<Guid>>(PeopleKey(id)), isCaller)) return std::nullopt;
    return journal.Find<Notification>(NotificationKey(id));
  }

  // An empty result means success. The cancelled state is checked before the time, so a cancelled
  // notification does not count as sent when its time comes.
  std::optional<CancelFailure> Withdraw(const ICallContext& call, const Guid& id) {
    std::optional<Notification> notification = Find(call, id);
    if (!notification) return CancelFailure::NotificationNotFound();
    if (*notification->Canceled) return CancelFailure::NotificationIsAlreadyCanceled();
    // The second in which it is due counts as sent already: with 100 stored, it can be withdrawn
    // at 99.9 but not at 100.
    if (std::stoll(notification->SendAfter) <= WholeSeconds(state.Now())) {
      return CancelFailure::NotificationIsAlreadySent();
    }
    notification->Canceled = true;
    journal.Put(NotificationKey(id), *notification);
    return std::nullopt;
  }
};

}  // namespace

void AddNotifications(Dispatcher& host, HostState& state) { AddServices<Notifications>(host, state); }

}  // namespace lumora::backend::chimer
