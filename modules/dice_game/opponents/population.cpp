/*
 * Searches for a plan of a whole game, a value and a place in the order for each pattern, whose
 * total comes near a target. Each generation is scored by Evaluate and sorted by Fitness, where
 * less is better; then Breed overwrites all but the first few with mixed and mutated children. As
 * those few stay untouched, the best Fitness never gets worse from one generation to the next.
 */
#include "modules/dice_game/opponents/population.h"

#include <algorithm>
#include <cstdlib>

#include "modules/dice_game/rules/player.h"

namespace lumora::yatzy {
namespace {

constexpr int PopulationCount = 50, PersonsToBreed = 25, PersonsToStayUntouched = 3;
constexpr int Generations = 199, PenaltyForMissed = 25;
constexpr double MutationRate = 0.1;

// The least and the greatest value, then the points for each unit: four sixes are 4 * 6 = 24, and
// a full house is 1 * 25.
constexpr Genome Genomes[Pattern::Count] = {
    {2, 4, 1},  {2, 4, 2},  {2, 4, 3},  {2, 4, 4},  {2, 4, 5}, {2, 4, 6},  // two to four dice of the face
    {7, 30, 1}, {6, 30, 1},                                                // three and four of a kind
    {0, 1, 25}, {0, 1, 30}, {0, 1, 40}, {0, 1, 50},                        // full house, straights, five of a kind
    {5, 30, 1},                                                            // chance
};

}  // namespace

int Genome::Mutated(int value, PlanRandom& random) const {
  // A pattern that is either made or missed flips between 0 and 1. The others move by one, and at
  // a limit a step outwards changes nothing.
  if (max == 1) return 1 - value;
  return std::clamp(random.Coin() ? value + 1 : value - 1, min, max);
}

int Person::ScoreOf(int patternId) const {
  const auto id = static_cast<size_t>(patternId);
  return records[id].value * Genomes[id].multiplier;
}

Population::Population(int targetScore, int maxError, PlanRandom& random)
    : targetScore(targetScore), maxError(maxError), random(random), persons(PopulationCount) {
  for (Person& person : persons) {
    for (int id = 0; id < Pattern::Count; ++id)
      person.records[static_cast<size_t>(id)] = {Genomes[id].FirstValue(random),
                                                 static_cast<float>(random.NextDouble() * 100)};
    // Points into persons, which must therefore not be resized. Sorting moves these pointers and
    // leaves the persons in place.
    ranked.push_back(&person);
  }
}

const Person& Population::FindBest() {
  for (int generation = 1;; ++generation) {
    for (Person& person : persons) Evaluate(person);
    std::ranges::sort(ranked, {}, &Person::Fitness);
    const Person& best = *ranked.front();
    // The last generation returns its best even if that is not near enough. The reference is valid
    // as long as the population.
    if (std::abs(best.Score - targetScore) <= maxError || generation == Generations) return best;
    Breed();
  }
}

void Population::Evaluate(Person& person) const {
  int sum = 0, upper = 0, missed = 0;
  for (int id = 0; id < Pattern::Count; ++id) {
    const int score = person.ScoreOf(id);
    sum += score;
    if (id < Pattern::FaceCount) upper += score;
    if (score == 0) ++missed;
  }
  person.Score = sum + (upper >= UpperSectionBonus::ScoresRequired ? UpperSectionBonus::BonusScore : 0);
  // With a target of 230, a total of 228 with one missed pattern gets 2 + 25 = 27, and so ranks
  // behind 210 with none missed, which gets 20.
  person.Fitness = std::abs(person.Score - targetScore) + PenaltyForMissed * missed;
}

// The best stay as they are and have no children. The others give way to theirs one after the other, so some children
// are parents before the pass ends.
void Population::Breed() {
  const auto parent = [&] { return random.NextInt(PersonsToStayUntouched, PersonsToBreed); };
  for (size_t i = PersonsToStayUntouched; i < ranked.size(); ++i) {
    // Two different parents, as one taken twice would only give a copy of itself.
    int first = parent(), second = parent();
    while (first == second) first = parent(), second = parent();
    Cross(*ranked[static_cast<size_t>(first)], *ranked[static_cast<size_t>(second)], *ranked[i]);
    Mutate(*ranked[i]);
  }
}

void Population::Cross(const Person& first, const Person& second, Person& child) {
  // The child may be one of the parents. This still works, because each record is read before the
  // same one is overwritten.
  for (size_t id = 0; id < child.records.size(); ++id) child.records[id] = (random.Coin() ? first : second).records[id];
}

void Population::Mutate(Person& person) {
  for (size_t id = 0; id < person.records.size(); ++id) {
    Person::Record& record = person.records[id];
    if (random.NextDouble() < MutationRate) record.value = Genomes[id].Mutated(record.value, random);
    // Squaring makes small steps the usual ones: 0.5 moves the order by 2.5, and 0.9 by 8.1. The
    // order needs no limits, since it only serves for comparison.
    const double step = random.NextDouble();
    record.order += static_cast<float>(step * step * (random.Coin() ? -10 : 10));
  }
}

}  // namespace lumora::yatzy
