/*
 * Joins the word lists of all subjects, in a fixed order, into one vector that is built on the
 * first call and then shared.
 */
#include "tests/words/words.h"

namespace lumora {

const std::vector<Word>& AllWords() {
  static const std::vector<Word> All = [] {
    std::vector<Word> all;
    for (const auto& words : {LevelWords(), FingerWords(), StoryWords(), MapWords(), ShopWords(), LiveWords(),
                              ConsoleWords(), TesterWords(), ProgramWords()})
      all.insert(all.end(), words.begin(), words.end());
    return all;
  }();
  return All;
}

}  // namespace lumora
