/*
 * Checks how one experiment is decided for one player: first the draw by itself, then the rules
 * around it. The draw tests call DrawForExperiment and VariantOfDraw directly. The rule tests go
 * through Outcome, which lets a test change one experiment, puts it beside two decided ones, runs
 * the evaluator and turns the resulting record into a short text. The fixture itself plays the
 * game events, and its check goes to each evaluator, so a test must set it before asking for an
 * outcome.
 */
#include <gmock/gmock.h>

#include <set>

#include "base/log_recorder.h"
#include "sdk/content/experiments/experiment_participation_evaluator.h"
#include "sdk/content/experiments/testing.h"
#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

const Guid SomePlayer = *Guid::Parse("0f8fad5b-d9cb-469f-a165-70867728950e");

// The exact bits matter, because the variant follows from this number: another formula would give
// the same player another variant.
TEST(ExperimentDraw, OfAKnownPlayerNeverChanges) {
  const auto draw = [](int64_t id, const Guid& player, bool isDeterministic = true) {
    TestExperiment experiment(id);
    experiment.General.Deterministic = isDeterministic;
    return DrawForExperiment(experiment, player);
  };
  EXPECT_EQ(draw(1, SomePlayer), 0x1.aeb7bap-1f);
  EXPECT_EQ(draw(12, SomePlayer), 0x1.ca2b52p-1f);
  // The id is 2^53 + 1, which a double would round to 9007199254740992, so it must not pass
  // through one on its way into the draw.
  EXPECT_EQ(draw(9007199254740993, *Guid::Parse("7C9E6679-7425-40DE-944B-E07FC1F90AE7")), 0x1.8c935ap-1f);

  std::set<float> ofNobody, byChance;
  for (int i = 0; i < 5; ++i) {
    // Without a player id, or with Deterministic off, the draw varies, so five draws must give at
    // least two values.
    ofNobody.insert(draw(1, Guid()));
    byChance.insert(draw(1, SomePlayer, false));
  }
  EXPECT_GT(ofNobody.size(), 1u);
  EXPECT_GT(byChance.size(), 1u);
}

TEST(ExperimentDraw, ChoosesAmongTheActiveVariantsOfThoseExposed) {
  log::Recorder quiet;
  log::Errors errors;
  TestExperiment experiment(4, "a", {1, 2, 3});
  for (auto& variant : experiment.Variants) variant.Distribution = 0.5f;
  experiment.Variants[0].Active = false;
  const struct {
    float exposure, draw;
    int variant;
  } cases[] = {{1, 0, 2},        {1, 0.5f, 2},    {1, 0.50001f, 3}, {1, 0.99f, 3}, {0.5f, 0.25f, 2},
               {0.5f, 0.49f, 3}, {0.5f, 0.5f, 0}, {0, 0, 0},        {-1, 0, 0}};
  // The shares of the active variants 2 and 3 are spread over the exposed part only. At an
  // exposure of 0.5, a draw of 0.25 lies exactly at the half, which still belongs to 2, and 0.49
  // falls to 3. A draw of 0.5 gets nothing, since it must be below the exposure.
  for (const auto& [exposure, draw, variant] : cases) {
    experiment.General.Exposure = exposure;
    EXPECT_EQ(VariantOfDraw(experiment, draw).value_or(0), variant) << draw << " of " << exposure;
  }
  EXPECT_TRUE(errors.empty());

  experiment.General.Exposure = 1;
  // The active shares now add up to 0.8, so a draw of 0.9 finds no variant. Unlike a player who is
  // not exposed, this is logged.
  experiment.Variants[2].Distribution = 0.3f;
  EXPECT_FALSE(VariantOfDraw(experiment, 0.9f));
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("Can't set variant for experiment")));
}

// Experiment 1 is to be decided, beside 2, which the player is in, and 3, which he is not.
struct ExperimentRules : testing::Test, IGameEventsProvider {
  using enum ParticipationEnum;

  ExperimentRules() { phone.Start(); }
  // The id of an event doubles as its participation, so a test picks the state through the id, and
  // 99 is an event that does not exist.
  std::optional<SharedGameEventData> TryGetEventById(int64_t id) const override {
    return EventExist(id) ? std::optional(SharedGameEventData{.Participation = ParticipationEnum(id)}) : std::nullopt;
  }
  bool EventExist(int64_t id) const override { return id <= 3; }

  // "out", "later", or the variant with its segment.
  std::string Outcome(const std::function<void(TestExperiment&)>& change) {
    TestExperiment experiment(1);
    TestExperiment entered(2), missed(3);
    change(experiment);
    // These lists name ids that a test can give to its own experiment, to meet an exclusion
    // declared by the other side.
    entered.General.Exclusion = {20};
    missed.General.Exclusion = {30};
    LoadedExperiments loaded;
    for (const auto& [one, participation] :
         {std::pair(experiment, NotDefined), {entered, Participate}, {missed, NotParticipate}}) {
      loaded[one.Id] = std::make_shared<RuntimeExperimentInstance>(one, std::make_shared<SerializedExperimentData>());
      loaded[one.Id]->SerializedData->Participation = participation;
    }
    const ExperimentParticipationEvaluator evaluator{
        phone.Use().clock, {1, 2, 0}, phone.Use().Get<FormulaCalculator>(), check};
    const bool isDecided = evaluator.CalculateParticipation(loaded[experiment.Id], loaded, this, SomePlayer);
    const SerializedExperimentData& record = *loaded[experiment.Id]->SerializedData;
    EXPECT_EQ(isDecided, record.Participation != NotAvailable);
    // An undecided experiment is recorded as NotAvailable and stays open, hence "later", while
    // "out" is a decision.
    if (!record.TakesPart()) return isDecided ? "out" : "later";
    EXPECT_EQ(record.ParticipationStartTime, phone.Use().clock.ReliableLocalTime());
    return std::to_string(record.VariantId) + record.SegmentId.value_or("");
  }
  static void AddSegment(TestExperiment& experiment, const char* id, bool holds) {
    experiment.General.Segments.push_back({id, TestExperiment::Condition(formula_json::Literal(holds)), id});
  }

  // Both are declared before the phone, so they are in place when it is built and outlive it.
  log::Recorder quiet;
  log::Errors errors;
  TestDevice phone;
  QVExperiments::AvailabilityCheck check;
};

// The change may be several statements, but a comma outside parentheses would split the macro's
// argument.
#define WITH(change) Outcome([&](TestExperiment& it) { change; })

TEST_F(ExperimentRules, DatesAndVersionsIncludeTheirBounds) {
  const DateTime now = phone.Use().clock.ReliableUtcTime();
  EXPECT_EQ(WITH(it.General.StartsAt = it.General.EndsAt = now.ToLocal()), "1");
  EXPECT_EQ(WITH(it.General.StartsAt = now + TimeSpan(1)), "later");
  EXPECT_EQ(WITH(it.General.EndsAt = now - TimeSpan(1)), "later");
  for (const char* least : {"1.2", "1.2.0", "0.99.99.99"}) EXPECT_EQ(WITH(it.General.MinVersion = least), "1") << least;
  for (const char* least : {"1.2.0.0", "1.10", "1", "", "new"})
    EXPECT_EQ(WITH(it.General.MinVersion = least), "later") << least;
}

TEST_F(ExperimentRules, ExclusionsWorkBothWays) {
  EXPECT_EQ(WITH(it.General.Exclusion = {3}), "1");
  EXPECT_EQ(WITH(it.General.Exclusion = {2}), "later");
  // An excluded experiment that is not loaded blocks as well, whereas 3, which is loaded and not
  // entered, does not.
  EXPECT_EQ(WITH(it.General.Exclusion = {99}), "later");
  EXPECT_EQ(WITH(it.Id = 20), "later");
  EXPECT_EQ(WITH(it.Id = 30), "1");
}

TEST_F(ExperimentRules, OnlyAGameEventThatIsStillOpenGetsOne) {
  EXPECT_EQ(WITH(it.OnGameEvent(int(NotDefined))), "1");
  EXPECT_EQ(WITH(it.OnGameEvent(int(NotAvailable))), "1");
  // Once the event itself is decided, either way, the experiment is closed for good. An unknown
  // event only leaves it waiting.
  EXPECT_EQ(WITH(it.OnGameEvent(int(Participate))), "out");
  EXPECT_EQ(WITH(it.OnGameEvent(int(NotParticipate))), "out");
  EXPECT_EQ(WITH(it.OnGameEvent(99)), "later");
}

TEST_F(ExperimentRules, TheFirstSegmentThatHoldsIsThePlayers) {
  EXPECT_EQ(WITH(AddSegment(it, "a", false); AddSegment(it, "b", true); AddSegment(it, "c", true)), "1b");
  EXPECT_EQ(WITH(AddSegment(it, "a", false)), "later");
  EXPECT_EQ(WITH(it.General.TargetSegment = it.Condition(formula_json::Literal(false))), "later");
  // A condition that does not hold leaves the experiment open, but an unlucky draw settles it.
  EXPECT_EQ(WITH(it.General.Exposure = 0), "out");
  EXPECT_TRUE(errors.empty());

  EXPECT_EQ(WITH(it.General.TargetSegment = it.Condition(formula_json::Literal(1))), "later");
  // A condition that gives a number instead of a truth value is logged and counts as not met, so
  // the search goes on to "b".
  EXPECT_EQ(WITH(AddSegment(it, "a", true); AddSegment(it, "b", true);
                 it.General.Segments[0].Segment = it.Condition(formula_json::Literal(1))),
            "1b");
  EXPECT_EQ(errors.size(), 2u);
}

TEST_F(ExperimentRules, AWhitelistPassesAllButDatesVersionAndExclusions) {
  check = [](const QVExperiment&) { return false; };
  const auto list = [](TestExperiment& it) {
    it = TestExperiment(1, "a", {1, 2});
    it.General.Exposure = 0;
    it.Variants[1].Active = false;
    AddSegment(it, "vip", false);
    // The first entry is for somebody else, the second names a variant that does not exist and the
    // third a segment that does not exist. All are passed over, and the last one wins although its
    // variant is inactive, its segment does not hold, the exposure is 0 and the game's check
    // refuses.
    it.Whitelists = {{{Guid::New()}, 1}, {{SomePlayer}, 9}, {{SomePlayer}, 1, "none"}, {{SomePlayer}, 2, "vip"}};
  };
  EXPECT_EQ(WITH(list(it)), "2vip");
  EXPECT_EQ(WITH(list(it); it.Whitelists.back().Segment = ""), "2");
  EXPECT_EQ(WITH(list(it); it.Whitelists.pop_back()), "later");
  EXPECT_EQ(WITH(list(it); it.General.MinVersion = "2.0"), "later");
  EXPECT_EQ(WITH(list(it); it.General.Exclusion = {2}), "later");
}

TEST_F(ExperimentRules, TheGameHasTheLastWord) {
  check = [](const QVExperiment& one) {
    // An exception from the game's check is logged and counts as a refusal for now, not as a
    // decision.
    return *one.MetaData().Find("for") == "all" ? true : throw std::runtime_error("No");
  };
  EXPECT_EQ(WITH(it.General.Meta["for"] = "all"), "1");
  EXPECT_EQ(WITH(it.General.Meta["for"] = "some"), "later");
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("ExperimentsAvailabilityCustomChecking")));
}

#undef WITH

}  // namespace
}  // namespace lumora
