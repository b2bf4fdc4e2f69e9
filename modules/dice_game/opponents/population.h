#pragma once
#include <array>
#include <vector>

#include "modules/dice_game/rules/patterns.h"
#include "modules/dice_game/rules/random.h"

namespace lumora::yatzy {

// What a plan may want of one pattern: `multiplier` times a value within its range, which changes by single steps. One
// that is only got or missed has the values 0 and 1.
struct Genome {
  int min, max, multiplier;

  int FirstValue(PlanRandom& random) const { return random.NextInt(min, max + 1); }
  int Mutated(int value, PlanRandom& random) const;
};

// The plan of a whole game.
struct Person {
  struct Record {
    int value = 0;    // of the pattern's genome
    float order = 0;  // patterns with a smaller one are played earlier
  };
  std::array<Record, Pattern::Count> records;
  int Score = 0;    // the total, with the bonus
  int Fitness = 0;  // the smaller the better: the distance from the target, and more for each missed pattern

  int ScoreOf(int patternId) const;
};

// Breeds plans until the best one comes near enough to the target.
class Population {
 public:
  Population(int targetScore, int maxError, PlanRandom& random);
  const Person& FindBest();

 private:
  void Evaluate(Person& person) const;
  void Breed();
  void Cross(const Person& first, const Person& second, Person& child);
  void Mutate(Person& person);

  const int targetScore, maxError;
  PlanRandom& random;
  std::vector<Person> persons;
  std::vector<Person*> ranked;  // the best first
};

}  // namespace lumora::yatzy
