/*
 * Tries both checks of the story, each with content that passes and with content that lacks one
 * thing.
 */
#include "game/checks/story_check.h"

#include <gmock/gmock.h>

namespace lumora {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

TEST(StoryContent, NeedsItsPlacesInOtherLists) {
  CheckMapScene(Json::Parse(R"({"scene": "Region02Scene"})"));
  EXPECT_THAT([] { CheckMapScene(Json::Parse(R"({"scene": "Region04Scene"})")); },
              ThrowsMessage<JsonError>(HasSubstr("the HUD does not show in \"Region04Scene\"")));

  const Json list = Json::Parse(R"([{"Behavior": "idle/Wren"}, {"Behavior": "idle/Pip"}])");
  // The order of the people does not matter, only that each has an entry; below, Pip is found and
  // Odile alone is named.
  CheckListOfPeople(list, "Behavior", "idle/", {"Pip", "Wren"});
  EXPECT_THAT(
      [&] {
        CheckListOfPeople(list, "Behavior", "idle/", {"Pip", "Odile"});
      },
      ThrowsMessage<JsonError>(HasSubstr("\"idle/Odile\" is missing")));
}

}  // namespace
}  // namespace lumora
