// JSON written out by hand, as the backend's documentation gives it: a client and a server that share a mistake would
// agree with each other, but not with these.
#include <gtest/gtest.h>

#include <memory>

#include "backend/wire/all_types.h"
#include "backend/wire/codec.h"
#include "base/time_zone.h"

namespace lumora::backend::wire {
namespace {

// One row of the table below. Again uses the type and the JSON to produce an outcome, and the test
// compares that with the third member. A row holds only pointers to literals, so it can be a
// constant and needs no code to build it. Rows do not share anything: each gets a value of its
// own, so they may be added, moved or taken out freely.
struct Case {
  // Must be the name in allTypes letter for letter, with its namespaces. These are needed, because
  // short names repeat: pelagon::apps::FlowNode is tried with the key "Start" and
  // pelagon2::liveops::FlowNode with "End". What belongs to a service has the service in its name,
  // as in pelagon::auth::AuthService::InLogin.
  const char* type;
  // When the third member is null, this is also the expected output and is compared letter by
  // letter. It must then be just as the writer puts it: no blanks, members in the order of the
  // table, times with milliseconds and an offset. A row such as {"key": "k", "value": null} can't
  // do without a third member, as it has blanks and a null that is left out.
  const char* json;
  // No JSON begins with an exclamation mark, so an error can't be taken for output. Giving the
  // full error is the stronger test: it also shows which check refused the text, such as the one
  // for a missing member rather than the one for an unknown name.
  const char* again;  // what it is when it was read and is written again; the same when null; "!" and the error
};

// Takes one row through the whole codec and returns the outcome as text: the JSON written again,
// or "!" and the message of the error. It finds the type by name, has an empty value made, reads
// into it and writes it out. As everything goes through tables, no C++ type is named here, and a
// new row needs no new code.
std::string Again(const Case& sample) {
  // The types come in packages, so the search has two levels. It runs anew for each row and stops
  // at the first type with the right name.
  for (const auto& package : allTypes) {
    for (const AnyType& any : package) {
      // The name in the row is a bare pointer. Making one side a string_view compares the letters
      // and not the addresses.
      if (std::string_view(any.name) != sample.type) continue;
      // The type is known only by its table, so the functions that come with it must make and free
      // the value. Read needs the object to exist already. Holding it this way frees it on each
      // way out, also after an error that left it half filled.
      const std::shared_ptr<void> value(any.life->make(), any.life->free);
      // Covers only the reading. An error while writing is never an expected outcome, so it is not
      // turned into a text and fails the test by itself.
      try {
        // The table decides how strict this is. In a NodeVar, "2020-01-31 12:00:00Z" is refused
        // for its blank, because Record reads the fields. In a TraitDatetime.Struct, which is
        // named by its class in a mixin value, Fill reads them and "2024-01-02 03:04" passes.
        // Likewise "TOTAL" counts as "total" in a CouponsTemplateResponse, and what its text
        // leaves out stays as it was made, so the row expects empty lists and zeros.
        Read(sample.json, *any.type, value.get());
      } catch (const WireError& error) {
        // For {"group":1} read as a Node, no branch has that key, so Choice throws "Unknown Node
        // type: group", and the row expects the same words behind the mark. Changing the wording
        // of an error in the codec therefore means changing rows here.
        return std::string("!") + error.what();
      }
      // Starts empty for each row, so that the result holds this one value and nothing else.
      std::string again;
      // Writing from the same table shows what reading kept. The duration " 1:02:03:04.5678 " is
      // trimmed, has three colons and so becomes "1.02:03:04.5678"; it comes out as 26:03:04.567,
      // with the day counted as 24 hours and the rest of the fraction cut. A right bound of 4
      // comes out as 4.0. A null text is written as null where the member is a plain text, but an
      // optional member without a value is left out.
      Write(again, *any.type, value.get());
      return again;
    }
  }
  // Has no "!" in front on purpose of the comparison: a row that accepts any error would otherwise
  // pass with a misspelt type and test nothing.
  return "no such type";
}

// Names stand as the backend spells them, even where they look odd: InQueryConfigs wants
// "filteryBy", so a text with "filterBy" must fail, and "gameEvents" does not count as
// "gameevents". Several rows show what is passed over. In {"NoLearning":5,"AuguryReinforced":{}}
// the first key decides, its type has no fields and takes the 5, and the second key is skipped,
// which leaves {"NoLearning":{}}. In {"b":"1","a":"2","b":"3"} the later b wins but keeps the
// first place.
constexpr Case Cases[] = {
    // Ids: parts in the order of their names, texts escaped.
    {"pelagon::common::FlowID", R"("FlowID#5:7")", nullptr},
    {"pelagon::common::FlowID", R"("FlowID# +5:7 ")", R"("FlowID#5:7")"},
    {"pelagon::common::FlowID", R"("FlowID#5")",
     "!Expected identifier for type FlowID with 2 parts, got 1 in string FlowID#5"},
    {"pelagon::common::FlowID", R"("flowid#5:7")", "!Expected identifier for type FlowID, got flowid#5:7"},
    {"pelagon::common::AppID", R"("AppID#1:2:3")",
     "!Expected identifier for type AppID with 2 parts, got 3 in string AppID#1:2:3"},
    {"pelagon::common::AppID", R"("AppID#1:x")", "!"},
    {"pelagon::common::FlowID", R"("FlowID#-9223372036854775808:007")", R"("FlowID#-9223372036854775808:7")"},
    {"pelagon::common::FlowID", R"("FlowID#5.6:7")", "!an integer expected, found \"5.6\""},
    {"pelagon::common::FlowID", R"("FlowID#5:1e3")", "!"},
    {"pelagon::common::FlowID", R"("FlowID#+-5:7")", "!"},
    {"pelagon::common::FlowID", R"("FlowID#-9223372036854775809:7")", "!"},
    {"shared::ConfigurationId", R"("ConfigurationId#caf%c3:")", R"("ConfigurationId#caf%ef%bf%bd:")"},
    {"shared::AppId", R"("AppId#0F8FAD5B-D9CB-469F-A165-70867728950E")",
     R"("AppId#0f8fad5b-d9cb-469f-a165-70867728950e")"},
    {"shared::ConfigurationId", R"("ConfigurationId#:")", nullptr},
    {"shared::ConfigurationId", R"("ConfigurationId#x1:daily+offers")", nullptr},
    {"signet::AliasFacebook", R"("AliasFacebook#")", nullptr},
    {"signet::AliasDevice", R"("AliasDevice#")",
     "!Expected identifier for type AliasDevice with 2 parts, got 1 in string AliasDevice#"},
    {"signet::AliasDevice", R"("AliasDevice#a%3ab%23:Mac")", nullptr},
    {"signet::AliasDevice", R"("AliasDevice#a:mac")", "!\"mac\" is no member of OS"},
    // Optional members are left out; null is for texts.
    {"pelagon::common::Tag", R"({"key": "k", "value": null})", R"({"key":"k"})"},
    {"pelagon::common::BasicSuccess", "{}", nullptr},
    {"pelagon::common::BasicFailure", R"({"code":3,"message":null})", R"({"message":null,"code":3})"},
    {"shared::GenericFailure", R"({"message":"late","code":"VersionDiverge","diagnostics":null,"reserved":{}})",
     R"({"reserved":{},"code":"VersionDiverge","message":"late"})"},
    {"shared::GenericFailure", R"({"message":"late","code":"versiondiverge","reserved":{}})",
     "!\"versiondiverge\" is no member of GenericFailureCode"},
    {"shared::GenericFailure", R"({"message":"late","code":"VersionDiverge"})",
     "!\"reserved\" of GenericFailure is missing"},
    {"shared::QvDuration", R"({"length":90,"unit":"MINUTES"})", nullptr},
    {"shared::QvFailureStruct", R"({"anything":[1,2]})", "{}"},
    {"shared::QvFailureStruct", R"({"anything":1e999})", "{}"},
    {"shared::QvFailureStruct", R"({"anything":inf})", "!"},
    // The back office's users, files and reviews.
    {"pelagon2::auth::LoginResponse", R"({"MfaRequest":{"sms":{"token":"t"}}})", nullptr},
    {"pelagon2::auth::LoginResponse", R"({"sms":{"token":"t"}})", "!Unknown LoginResponse type: sms"},
    {"pelagon2::auth::MfaRequestToken", R"({"net.korvo.pelagon2.auth.ConfirmSms":{"token":"t"}})",
     R"({"net.korvo.pelagon2.auth.ConfirmSms":{"token":"t","pass":null}})"},
    {"pelagon2::auth::MfaConfirmation", R"({"net.korvo.pelagon2.auth.SmsMfaRequest":{"token":"t"}})",
     "!Unknown class name: net.korvo.pelagon2.auth.SmsMfaRequest for interface MfaConfirmation."},
    {"pelagon2::auth::UserFull",
     R"({"deleted":false,"mfa":{"authenticator":7},"id":"UserID#1:2","role":"Admin","email":"e","name":"n"})",
     R"({"name":"n","email":"e","role":"Admin","id":"UserID#1:2","mfa":{"authenticator":{}},"deleted":false})"},
    {"pelagon2::auth::Perms", R"({"access":{"Logs":"Read","None":"None","Logs":"Write"},"scope":{"company":[1]}})",
     R"({"scope":{"company":{}},"access":{"Logs":"Write","None":"None"}})"},
    {"pelagon2::auth::Perms", R"({"access":{"Logs":"read"},"scope":{"company":{}}})",
     "!\"read\" is no member of AccessLevel"},
    {"pelagon2::auth::CompanyService::InUpdate",
     R"({"companyid":7,"data":{"net.korvo.pelagon2.auth.CompanyData.Struct":{"name":"n",)"
     R"("servicesId":"ServicesCompanyID#0f8fad5b-d9cb-469f-a165-70867728950e","phone":"1"}}})",
     nullptr},
    {"pelagon2::webevents::WebEvent",
     R"({"name":"n","classes":["Auth","WebEvents"],"filters":[],"destination":{"slack":{"endpoint":"e"}}})", nullptr},
    {"pelagon2::files::CheckFileRequest", R"({"id":"FileRevisionID#5:7"})", nullptr},
    {"pelagon2::files::CheckFileRequest", R"({"id":"FileID#5:7"})",
     "!Expected identifier for type FileRevisionID, got FileID#5:7"},
    {"pelagon2::creatives::CopyEntity",
     R"({"name":"n","description":null,"tags":[{"key":"k"}],"id":"CopyEntityID#12:5","content":"c"})", nullptr},
    {"pelagon2::markets::ReviewBrief",
     R"({"net.korvo.pelagon2.markets.Review":{"rating":5,"id":"ReviewID#12:345","at":"2024-03-05T12:00:00Z"}})",
     R"({"net.korvo.pelagon2.markets.Review":{"author":null,"market":"AppleAppStore","sentiment":"VeryPositive",)"
     R"("appVersion":null,"text":null,"marketReviewId":null,"at":"2024-03-05T12:00:00.000Z","id":"ReviewID#12:345",)"
     R"("raw":null,"rating":5}})"},
    {"pelagon2::ml::AuguryProblemService::InUpdate",
     R"({"id":"AuguryProblemID#12:345","data":{"name":"n","tags":[],"exposure":0.5,"content":"c"},"version":0})",
     nullptr},
    // The configuration tree and its formulas.
    {"pelagon::common::Node", R"({"gr":{"children":[],"name":"a","id":"1","hidden":null,"meta":null},"va":{}})",
     R"({"gr":{"children":[],"name":"a","id":"1"}})"},
    {"pelagon::common::Node", "{}", "!"},
    {"pelagon::common::Node", R"({"group":1})", "!Unknown Node type: group"},
    {"pelagon::common::NodeVar", R"({"nin":{"val":7}})", nullptr},
    {"pelagon::common::NodeVar", R"({"ndt":{"val":"2020-01-31T12:00:00Z"}})",
     R"({"ndt":{"val":"2020-01-31T14:00:00.000+02:00"}})"},
    {"pelagon::common::NodeVar", R"({"ndt":{"val":"2020-01-31T12:00:00.123456789+02:00"}})",
     R"({"ndt":{"val":"2020-01-31T12:00:00.123+02:00"}})"},
    {"pelagon::common::NodeVar", R"({"ndt":{"val":"2020-01-31T12:00:00"}})",
     "!a date-time expected, found \"2020-01-31T12:00:00\""},
    {"pelagon::common::NodeVar", R"({"ndt":{"val":"2020-01-31 12:00:00Z"}})",
     "!a date-time expected, found \"2020-01-31 12:00:00Z\""},
    {"pelagon::common::NodeVar", R"({"ndt":{"val":"2020-01-31T12:00:00.1234567890Z"}})", "!"},
    {"pelagon::common::Formula", R"({"raw":"","expression":{"li":{"value":7}}})", nullptr},
    {"pelagon::common::Formula", R"({"raw":"","expression":{"li":{"value":1,"origin":null}}})",
     R"({"raw":"","expression":{"li":{"value":1}}})"},
    {"pelagon::common::Operand", R"({"am":{"name":"n","origin":null}})", nullptr},
    {"pelagon::common::Operand", R"({"am":{"name":"n"}})", "!\"origin\" of OperandAggregateMember is missing"},
    {"pelagon::common::Operand", R"({"tc":{}})", nullptr},
    {"pelagon::common::Operand", R"({"co":{"callee":"Now","args":[]}})", nullptr},
    {"pelagon::common::Operand", R"({"co":{"callee":"now","args":[]}})", "!\"now\" is no member of Callee"},
    {"pelagon::common::Operand", R"({"gr":{}})", "!Unknown Operand type: gr"},
    {"pelagon::common::OperatorBase", R"({"net.korvo.pelagon.common.TernaryCondition":{}})",
     "!Unknown class name: net.korvo.pelagon.common.TernaryCondition for interface OperatorBase."},
    {"pelagon::common::Filter", R"({"Number":{"expression":"InRange","left":1.5,"right":4}})",
     R"({"Number":{"expression":"InRange","left":1.5,"right":4.0}})"},
    {"pelagon::common::TerminateOn", R"({"on":"2024-03-05"})", nullptr},
    {"pelagon::common::TerminateOn", R"({"on":"2024-03-05T23:30:00Z"})", R"({"on":"2024-03-05"})"},
    {"pelagon::common::TerminateOn", R"({"on":"2024-03-05 23:30"})", R"({"on":"2024-03-05"})"},
    {"pelagon::common::TerminateOn", R"({"on":"2024-03-05Tea"})", "!"},
    {"pelagon::common::RepeatEveryDay", R"({"stride":65536})", "!"},
    {"pelagon::common::RepeatEnds", R"({"TerminateNever":{"a":1}})", R"({"TerminateNever":{}})"},
    // Mixin values: the class name decides, then keys count in any case and may be missing.
    {"pelagon::common::BaseFailure", R"({"net.korvo.pelagon.common.NotFoundFailure":{"message":"m","code":4}})",
     nullptr},
    {"common::traits::Trait", R"({"tl":{"net.korvo.services.common.traits.TraitLong.Struct":{"name":"a"}}})",
     R"({"tl":{"net.korvo.services.common.traits.TraitLong.Struct":{"value":0,"name":"a"}}})"},
    {"common::traits::Trait",
     R"({"tl":{"net.korvo.services.common.traits.TraitLong.Struct":{"VALUE":5,"NAME":"a","x":[]}}})",
     R"({"tl":{"net.korvo.services.common.traits.TraitLong.Struct":{"value":5,"name":"a"}}})"},
    {"common::traits::Trait", R"({"ti":{"net.korvo.services.common.traits.TraitLong.Struct":{}}})",
     "!Unknown class name: net.korvo.services.common.traits.TraitLong.Struct for interface TraitInt."},
    {"common::traits::Trait",
     R"({"tt":{"net.korvo.services.common.traits.TraitDatetime.Struct":{"value":"2024-01-02 03:04","name":"a"}}})",
     R"({"tt":{"net.korvo.services.common.traits.TraitDatetime.Struct":{"value":"2024-01-02T03:04:00.000+02:00","name":"a"}}})"},
    {"common::traits::TraitDatetimeStruct", R"({"value":"2024-01-02T03:04:05","name":"a"})",
     "!a date-time expected, found \"2024-01-02T03:04:05\""},
    {"skirmo::MatchComposition",
     R"({"net.korvo.services.skirmo.MatchFreeForAllComposition":{"readyWait":"1.12:00:30","max":4,"min":2}})",
     R"({"net.korvo.services.skirmo.MatchFreeForAllComposition":{"readyWait":"36:00:30.000","max":4,"min":2}})"},
    {"pelagon::apps::SpacesService::InCreate",
     R"({"content":{"net.korvo.pelagon.apps.SpaceContent.Struct":{"description":"d","name":"n"}}})", nullptr},
    // Durations: hours go on past a day, and there are several ways to write days.
    {"skirmo::MatchFreeForAllComposition", R"({"readyWait":"00:01:30.5","max":4,"min":2})",
     R"({"readyWait":"00:01:30.500","max":4,"min":2})"},
    {"skirmo::MatchFreeForAllComposition", R"({"readyWait":" 1:02:03:04.5678 ","max":4,"min":2})",
     R"({"readyWait":"26:03:04.567","max":4,"min":2})"},
    {"skirmo::MatchFreeForAllComposition", R"({"readyWait":"2","max":4,"min":2})",
     R"({"readyWait":"48:00:00.000","max":4,"min":2})"},
    {"skirmo::MatchFreeForAllComposition", R"({"readyWait":"1.5","max":4,"min":2})",
     "!a duration expected, found \"1.5\""},
    {"skirmo::MatchFreeForAllComposition", R"({"readyWait":"00:60:00","max":4,"min":2})", "!"},
    {"skirmo::MatchFreeForAllComposition", R"({"readyWait":"","max":4,"min":2})", "!"},
    // Apps, game events and key figures, which only the back office asks for.
    {"pelagon::apps::AppsInventoryService::OutCreateItem", R"({"ItemID":""})", "!Unknown OutCreateItem type: ItemID"},
    {"pelagon::apps::AppsInventoryService::OutCreateItem",
     R"({"InventoryItemID":"ItemID#0f8fad5b-d9cb-469f-a165-70867728950e:00000000-0000-0000-0000-000000000007"})",
     nullptr},
    {"pelagon::apps::AppEntityPromotions", R"({"environments":{"Live":{"all":[]}}})", nullptr},
    {"pelagon::apps::AppEntityPromotions", R"({"environments":{"live":{"all":[]}}})", "!"},
    {"pelagon::apps::FlowNode", R"({"Start":{"output":2,"id":1}})", nullptr},
    {"pelagon::apps::FlowNode", R"({"FlowStart":{"output":2,"id":1}})", "!Unknown FlowNode type: FlowStart"},
    {"pelagon::apps::FlowNode", R"({"FilterEvent":{"decisions":[],"id":3,"default":4,"events":[]}})", nullptr},
    {"pelagon::apps::FlowFilter", R"({"net.korvo.pelagon.apps.FlowFilter.Struct":7})",
     R"({"net.korvo.pelagon.apps.FlowFilter.Struct":{}})"},
    {"pelagon::apps::FlowData", R"({"net.korvo.pelagon.apps.FlowBrief":{}})",
     "!Unknown class name: net.korvo.pelagon.apps.FlowBrief for interface FlowData."},
    {"pelagon::marketing::GameEventID", R"("GameEventID#12:34")", nullptr},
    {"pelagon::marketing::GameEventsService::InPromote", R"({"toSpace":null,"env":"Live","id":"GameEventID#12:34"})",
     R"({"id":"GameEventID#12:34","env":"Live"})"},
    {"gleaner::KPI", R"({"WhirloKPI":{"DAU":null}})", R"({"WhirloKPI":{"DAU":{}}})"},
    {"gleaner::KPI", R"({"WhirloKPI":{"ConversionRate":{"dayN":"D0"}}})", nullptr},
    {"gleaner::KPI", R"({"WhirloKPI":{"RetentionRate":{"dayN":"D0"}}})", "!"},
    {"gleaner::KPI", R"({"WhirloKPI":{"Purchases":{"dayN":"D1"}}})", "!Unknown WhirloKPI type: Purchases"},
    {"qvmetrics::QvMetricsList", R"({"metrics":[{"gauge":{"role":"r","initial":0.5,"label":"l"}}]})", nullptr},
    {"qvmetrics::QvMetricDef", R"({"Counter":{}})", "!Unknown QvMetricDef type: Counter"},
    // Its users, files and bills, and what supports its players.
    {"pelagon::auth::AuthService::InLogin", R"({"data":{"LoginWithEmail":{"passHash":"h","email":"a@b"}}})", nullptr},
    {"pelagon::auth::AuthService::OutLogin", R"({"BasicFailure":{"message":"no","code":1}})",
     "!Unknown OutLogin type: BasicFailure"},
    {"pelagon::auth::UserShared", R"({"net.korvo.pelagon.auth.UserPrivate.Struct":{"refresh":"r"}})",
     "!Unknown class name: net.korvo.pelagon.auth.UserPrivate.Struct for interface UserShared."},
    {"pelagon::auth::PermsService::InUpdatePerm",
     R"({"target":{"GroupID":"GroupID#7:3"},"appId":"0f8fad5b-d9cb-469f-a165-70867728950e","module":"LiveOpsFlow","access":"WriteLive"})",
     nullptr},
    {"pelagon::files::FileService::InGetFiles", R"({"tags":[],"sortBy":[],"features":[]})", nullptr},
    {"pelagon2::billing::AdminBillingService::InQueryByApp",
     R"({"from":"2021-03-05","till":"2021-03-01","app":"AppID#1:2"})", nullptr},
    {"pelagon2::economy::CouponsResponse", R"({"net.korvo.pelagon2.economy.CouponsTemplateResponse":{"TOTAL":3}})",
     R"({"net.korvo.pelagon2.economy.CouponsTemplateResponse":{"itemDetails":{},"all":[],"total":3,"iterator":{"limit":0,"offset":0},"envs":{"live":[],"sandbox":[]}}})"},
    {"pelagon2::social::MatchmakingService::InQueryConfigs",
     R"({"appID":"AppID#1:2","iterator":{"limit":5,"offset":0},"sortBy":[],"filterBy":{}})",
     "!\"filteryBy\" of InQueryConfigs is missing"},
    {"pelagon2::qvservices::RanksmithLookupService::InQueryLadders",
     R"({"appId":"AppID#1:2","env":"Live","iterator":{"limit":5,"offset":0},"sortBy":[{"ord":"Descending","field":"Mode"}],"filterBy":{"Mode":{"Text":{"text":"t"}}}})",
     nullptr},
    // What happens in the back office.
    {"pelagon::notifications::FlowPromoted",
     R"({"appID":7,"env":"Live","userID":"UserID#1:2","spaceID":null,"flowID":3,"class":"LiveOpsFlow","message":"",
         "at":"2024-03-05T14:07:09Z","version":4,"flowName":"welcome","appName":null,"url":null,"comment":"none"})",
     R"({"url":null,"flowName":"welcome","version":4,"at":"2024-03-05T16:07:09.000+02:00","message":"",)"
     R"("class":"LiveOpsFlow","flowID":3,"userID":"UserID#1:2","env":"Live","appID":7})"},
    {"pelagon::notifications::AdminNotification",
     R"({"GroupMembersUpdated":{"removed":[3,1,3],"groupID":5,"at":"2024-03-05T14:07:09.000+02:00","added":[],)"
     R"("groupName":"crew","class":"Groups","userID":"UserID#1:2"}})",
     nullptr},
    {"pelagon::notifications::AdminNotification", R"({"SpaceCreated":{}})",
     "!Unknown AdminNotification type: SpaceCreated"},
    {"pelagon::notifications::NotificationWithFileTagsStruct", R"({"tags":["b",null,"b"]})", nullptr},
    {"pelagon::notifications::NotificationWithFileTagsStruct", R"({"tags":null})", "!"},
    {"pelagon::notifications::EphemeralUserAt",
     R"({"module":"Files","at":"2024-03-05T14:07:09.000+02:00","away":false})", nullptr},
    {"pelagon::notifications::Notification", R"({"net.korvo.pelagon.notifications.NotificationWithComment.Struct":{}})",
     "!Unknown class name: net.korvo.pelagon.notifications.NotificationWithComment.Struct for interface Notification."},
    // Maps: keys are texts, ids or numbers, in the order of the text.
    {"coffer::CofferVersion", R"({"version":5})", nullptr},
    {"pelagon::common::NodeMeta", R"({"general":{"b":"1","a":"2","b":"3"}})", R"({"general":{"b":"3","a":"2"}})"},
    {"tallyhold::TallyholdOperationFailure", R"({"TradeCommonFailure":{"message":"x","code":1}})",
     R"({"TradeCommonFailure":{}})"},
    {"tallyhold::TallyholdOperationFailure", R"({"CommonFailure":{}})",
     "!Unknown TallyholdOperationFailure type: CommonFailure"},
    // Ladders, and what is pushed to players.
    {"ranksmith::LadderId", R"("LadderId#a:b")",
     "!Expected identifier for type LadderId with 1 parts, got 2 in string LadderId#a:b"},
    {"ranksmith::Rank",
     R"({"rank":1,"score":18446744073709551615,"id":"UserId#0f8fad5b-d9cb-469f-a165-70867728950e","meta":{},"createdAt":"2024-03-05T14:07:09.000+02:00","maybeBucketId":0})",
     nullptr},
    {"ranksmith::Duration", R"({"EventDrivenDuration":null})", R"({"EventDrivenDuration":{}})"},
    {"ranksmith::MetaUpdate", R"({"ladderMeta":{"net.korvo.services.ranksmith.ClientData.Struct":{"Meta":{"a":"b"}}}})",
     R"({"ladderMeta":{"net.korvo.services.ranksmith.ClientData.Struct":{"data":{},"meta":{"a":"b"}}}})"},
    {"chimer::Notification",
     R"({"contents":{},"headings":{},"recipients":{},"sendAfter":null,"canceled":false,"url":null})",
     R"({"headings":{},"sendAfter":null,"recipients":{},"contents":{},"canceled":false})"},
    // Flows, game events and experiments, as the game fetches them.
    {"pelagon2::liveops::FlowNode", R"({"End":{"id":65535},"Start":{}})", R"({"End":{"id":65535}})"},
    {"pelagon2::liveops::EventFilter", R"({"filter":1,"transformations":[{"formula":1,"variable":null}],"eventID":-5})",
     nullptr},
    {"pelagon2::liveops::GameEventsRemote", R"({"gameEvents":[]})", "!\"gameevents\" of GameEventsRemote is missing"},
    {"pelagon2::analytics::ExperimentVariant",
     R"({"name":"n","targetIndex":0,"distribution":0.5,"id":65535,"treatments":[],"active":true})", nullptr},
    {"pelagon2::analytics::ExperimentTarget",
     R"({"multi":{"targets":[{"config":{"version":1}},{"gameevent":{"version":1,"id":2}}]}})", nullptr},
    // Predictions.
    {"augury::AuguryLearn", R"({"NoLearning":5,"AuguryReinforced":{}})", R"({"NoLearning":{}})"},
    {"augury::InputOptions", R"({"ioi":{"default":1,"options":[]}})", nullptr},
    {"augury::TraitOutputOptions", R"({"cooit":{"options":[]}})", "!Unknown TraitOutputOptions type: cooit"},
    {"augury::PredictEventValue", R"({"EventValueInt":{"field":"f","event":4294967295,"value":-1}})", nullptr},
    // Services that the game never calls.
    {"tallyhold::PrivateInventoryService::OutRegisterItem",
     R"({"ItemID":"ItemID#0f8fad5b-d9cb-469f-a165-70867728950e:00000000-0000-0000-0000-000000000007"})", nullptr},
    {"tallyhold::PrivateInventoryService::OutDrop", R"({"UnknownBucketFailure":[1]})",
     R"({"UnknownBucketFailure":{}})"},
    {"tallyhold::TallyholdConfig",
     R"({"ignorePaymentFailures":false,"ignorePaymentValidation":true,"allowPaymentsMigration":false,"anchorCurrency":"USD","verificationConfigs":{"AppStore":{"net.korvo.services.tallyhold.ApplePaymentServiceConfig":{"verificationUri":"u"}},"GooglePlay":{"net.korvo.services.tallyhold.VerificationConfig.Struct":{"verificationUri":"v"}}}})",
     nullptr},
    {"tallyhold::THPaymentSort", R"({"ord":"None","field":"Date"})", "!\"None\" is no member of THPaymentOrdering"},
    {"teams::TeamId", R"("TeamId#")", "!an integer expected, found \"\""},
    {"teams::Limits", R"({"maxTeamSize":5000000000,"maxTeamDescription":32767,"maxTeamName":128})", "!"},
    {"teams::GetJoinRequestsError", R"({"NotATeamMemberError":null,"GenericFailure":1})",
     R"({"NotATeamMemberError":{}})"},
    {"teams::ServerMessage", R"({"net.korvo.services.teams.SendMessage":{}})",
     "!Unknown class name: net.korvo.services.teams.SendMessage for interface ServerMessage."},
    {"taskomat::scheduler::TaskId", R"("TaskId#a:SchedulingId#b:c")",
     "!Expected identifier for type TaskId with 2 parts, got 3 in string TaskId#a:SchedulingId#b:c"},
    {"taskomat::scheduler::TaskId", R"("TaskId#00000000-0000-0000-0000-000000000007:x%3ay")",
     "!Expected identifier for type SchedulingId, got x:y"},
    {"kitecast::facebook::BidType", R"("NULL")", nullptr},
    {"kitecast::facebook::BidType", "null", "!"},
    {"common::delver::ProcessS3Files", R"({"net.korvo.services.common.delver.ProcessKitecastJob":{"Files":["f"]}})",
     R"({"net.korvo.services.common.delver.ProcessKitecastJob":{"adProvider":"FACEBOOK","files":["f"]}})"},
};

// Goes through the rows in one test. A mismatch is recorded without ending the loop, so one run
// shows every row that differs, each with its type and its JSON to find it by.
TEST(Texts, ReadAsDocumented) {
  // In this notation the sign is turned round: -2 means two hours ahead of UTC, and there is no
  // summer time, so results do not depend on the machine or the season. It must live as long as
  // the loop. A NodeVar with 12:00:00Z is read into local time and comes out as
  // 14:00:00.000+02:00. The same hour in a ReviewBrief, a mixin value, keeps its Z.
  // "2024-03-05T23:30:00Z" as a date stays the 5th, though it is the 6th on this clock.
  const TimeZone east("<+02>-2");
  for (const Case& sample : Cases) {
    // A null third member stands for an unchanged text. Copied into a string, so that the
    // comparisons below, also the one with "!", go by letters and not by pointers.
    const std::string expected = sample.again ? sample.again : sample.json;
    // Worked out once, before the kind of expectation is known, so both branches judge the same
    // outcome. Where any error will do, as for a Node of "{}", only the mark in front is tested,
    // and an output in JSON or an unknown type fails. Otherwise the whole text must agree, errors
    // included.
    const std::string again = Again(sample);
    // A lone "!" stands for any error: these have no fixed text.
    if (expected == "!")
      EXPECT_TRUE(again.starts_with("!")) << sample.type << ' ' << sample.json << ' ' << again;
    else
      EXPECT_EQ(again, expected) << sample.type << ' ' << sample.json;
  }
}

}  // namespace
}  // namespace lumora::backend::wire
