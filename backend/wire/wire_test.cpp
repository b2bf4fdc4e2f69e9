#include <gtest/gtest.h>

#include "backend/api/appstatus_server.h"
#include "backend/api/gleaner.h"
#include "backend/api/pelagon_notifications.h"
#include "backend/api/shared.h"
#include "backend/wire/dispatcher.h"
#include "backend/wire/url_escaper.h"

namespace lumora::backend {
namespace {

using namespace pelagon::notifications;

template <class F>
std::string ErrorOf(F&& work) {
  try {
    work();
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}

TEST(Wire, EscapesTextsInsideIds) {
  EXPECT_EQ(UrlEscaper::Escape("a b:c/ż-_.!*()+%"), "a+b%3ac%2f%c5%bc-_.!*()%2b%25");
  const std::pair<const char*, const char*> cases[] = {
      {"a+b%3ac%2F%c5%bc", "a b:c/ż"}, {"100%", "100%"},     {"%3", "%3"},    {"%zz%-1%+1", "%zz%-1% 1"},
      {"%u017C%uD83D%uDC22", "ż🐢"},    {"%uD83D", "\uFFFD"}, {"%u12", "%u12"}};
  for (const auto& [escaped, plain] : cases) EXPECT_EQ(UrlEscaper::UnEscape(escaped), plain) << escaped;
}

TEST(Wire, AnAnswerThatCanFailIsOneOrTheOther) {
  using Answer = Either<shared::CommonFailure, shared::CommonSuccess>;
  const Answer right = shared::CommonSuccess{"done"}, left = shared::CommonFailure{"no", 3};
  EXPECT_EQ(ToJson(right), R"({"Success":{"message":"done"}})");
  EXPECT_EQ(ToJson(left), R"({"Failure":{"message":"no","code":3}})");
  EXPECT_TRUE(FromJson<Answer>(R"({"Failure":{"message":"no","code":3},"Success":{}})").IsLeft());
  EXPECT_EQ(ErrorOf([] { FromJson<Answer>(R"({"Left":{}})"); }), "Unknown either Either<L, R> type: Left");

  EXPECT_EQ(ErrorOf([&] { right.GetLeft(); }), "Either is not in the Left state.");
  EXPECT_EQ(ErrorOf([&] { left.GetRight(); }), "Either is not in the Right state.");
  const auto say = [](const Answer& answer) {
    return answer.Fold([](const auto& success) { return std::string(success.Message); },
                       [](const auto& failure) { return "failed: " + failure.Message; });
  };
  EXPECT_EQ(say(right), "done");
  EXPECT_EQ(say(left), "failed: no");
  EXPECT_EQ(say(right.FilterOrElse([](const auto& success) { return success.Message != "done"; }, {"refused", 0})),
            "failed: refused");
  EXPECT_EQ(right.Map([](const auto& success) { return success.Message.size(); }).GetRight(), 4u);
  EXPECT_TRUE(right.Swap().IsLeft());
  EXPECT_EQ(right.GetOrElse(shared::CommonSuccess{"other"}).Message, "done");
  EXPECT_EQ(left.GetOrElse(shared::CommonSuccess{"other"}).Message, "other");
  const auto counts = [](const Answer& answer) {
    return answer.BiMap([](const auto& success) { return success.Message.size(); },
                        [](const auto& failure) { return failure.Code; });
  };
  EXPECT_EQ(counts(right).GetRight(), 4u);
  EXPECT_EQ(counts(left).GetLeft(), 3);
}

TEST(Wire, AMixinValueIsAnyRecordThatIncludesTheMixin) {
  const std::string name = "net.korvo.pelagon.notifications.FlowPromoted";
  NotificationWithFlow value = NotificationWithFlow::CreateInstance(name);
  value.FlowName() = "welcome";
  ASSERT_TRUE(value.As<FlowPromoted>());
  EXPECT_EQ(value.As<FlowPromoted>()->FlowName, "welcome");
  EXPECT_FALSE(value.As<NotificationWithFlowStruct>());

  NotificationWithFlow copy = value;
  copy.FlowName() = "other";
  EXPECT_EQ(value.FlowName(), "welcome");
  EXPECT_EQ(copy.GetFullClassName(), name);

  NotificationWithFlow::Unregister(name);
  EXPECT_EQ(ErrorOf([&] { NotificationWithFlow::CreateInstance(name); }),
            "Unknown class name: " + name + " for interface NotificationWithFlow.");
  NotificationWithFlow::Register<FlowPromoted>(name);
  EXPECT_TRUE(NotificationWithFlow::CreateInstance(name));
  EXPECT_FALSE(ErrorOf([] { ToJson(NotificationWithFlow()); }).empty());
}

TEST(Wire, TheMembersOfAMixinMoveBetweenRecords) {
  FlowPromoted promoted;
  promoted.FlowName = "welcome";
  promoted.AppName = "old";
  NotificationWithAppStruct app;
  app.AppName = "new";
  app.AppID = 7;
  Load<NotificationWithAppStruct>(promoted, app);
  EXPECT_EQ(promoted.AppName, "new");
  EXPECT_EQ(promoted.FlowName, "welcome");
  EXPECT_EQ(To<NotificationWithAppStruct>(promoted).AppID, 7);

  // Also from a value of which only the mixin is known.
  const NotificationWithApp value = AppCreated{.AppName = "from afar", .UserName = "Ann", .AppID = 8};
  promoted.UserName = "Bob";
  Load<NotificationWithAppStruct>(promoted, value);
  EXPECT_EQ(promoted.AppName, "from afar");
  EXPECT_EQ(promoted.UserName, "Bob");
  EXPECT_FALSE(ErrorOf([&] { Load<NotificationWithAppStruct>(promoted, NotificationWithApp()); }).empty());
  EXPECT_EQ(promoted.AppName, "from afar");

  // A space that must be there and one that may be are not the same member.
  static_assert(wire::IncludesMixinOf<SpaceCreated, NotificationWithSpaceStruct>);
  static_assert(!wire::IncludesMixinOf<FlowPromoted, NotificationWithSpaceStruct>);
}

TEST(Wire, AnUnsetUnionIsNullInsideOthersAndAnErrorByItself) {
  EXPECT_EQ(ToJson(gleaner::KPIResult()), R"({"result":[],"kpi":null,"precision":"Second"})");
  EXPECT_EQ(ToJson(std::vector<gleaner::KPI>(2)), "[null,null]");
  EXPECT_EQ(ErrorOf([] { ToJson(gleaner::KPI()); }), "Unknown KPI type: ");
  EXPECT_FALSE(ErrorOf([] { FromJson<gleaner::KPIResult>(ToJson(gleaner::KPIResult())); }).empty());
}

TEST(Wire, AMemberOfAnEnumerationGoesByItsName) {
  using Helpers = appstatus::HealthStateHelpers;
  EXPECT_EQ(Helpers::From("DEFUNCT"), appstatus::HealthState::DEFUNCT);
  EXPECT_FALSE(ErrorOf([] { Helpers::From("Defunct"); }).empty());
  EXPECT_FALSE(Helpers::IsValid("ok"));
  EXPECT_EQ(Helpers::GetAll().size(), 3u);
  EXPECT_EQ(Helpers::ToString(appstatus::HealthState(7)), "");
  EXPECT_EQ(ToJson(appstatus::HealthState(7)), "\"7\"");
}

TEST(Wire, ADispatcherFindsServicesAndMethods) {
  const auto status = std::make_shared<appstatus::AppStatusServiceServer>();
  Dispatcher dispatcher;
  EXPECT_TRUE(dispatcher.Register(status));
  EXPECT_FALSE(dispatcher.Register(std::make_shared<appstatus::AppStatusServiceServer>()));
  EXPECT_EQ(dispatcher.Dispatch({}, "AppStatusService", "time", ""), "null");
  EXPECT_EQ(ErrorOf([&] { dispatcher.Dispatch({}, "AppStatusService", "x", ""); }),
            "Method x is not supported by AppStatusServiceDispatcher.");
  EXPECT_EQ(ErrorOf([&] { dispatcher.Dispatch({}, "Other", "x", ""); }),
            "Service Other is not registered with the dispatcher.");
  EXPECT_TRUE(dispatcher.Unregister("AppStatusService"));
  EXPECT_FALSE(dispatcher.Unregister("AppStatusService"));
}

TEST(Wire, ATextOfManyBracketsIsAnErrorAndNoCrash) {
  EXPECT_FALSE(
      ErrorOf([] { FromJson<pelagon::common::BaseSuccessStruct>("{\"x\":" + std::string(1'000'000, '[')); }).empty());
  std::string json(100'000, ' ');
  for (size_t i = 0; i < json.size(); i += 5) json.replace(i, 5, "{\"a\":");
  EXPECT_FALSE(ErrorOf([&] { FromJson<pelagon::common::BaseSuccessStruct>(json); }).empty());
}

}  // namespace
}  // namespace lumora::backend
