/*
 * Checks that merging two stories keeps the order of first appearance: "a" is already listed, "b"
 * and "c" come twice, yet each ends up once.
 */
#include <gmock/gmock.h>

#include "story/map/storage/story_records.h"
#include "story/ui/journal/tasks_manager.h"

namespace lumora {
namespace {

TEST(TasksProgress, StoriesAreMergedWithoutDuplicates) {
  std::vector<std::string> completed{"a"}, available;
  TasksManager::ExtractTasksProgress(
      completed, available, {{"one", {"a", "b"}, {{"", "", "c"}}}, {"two", {"b"}, {{"", "", "c"}, {"", "", "d"}}}});
  EXPECT_THAT(completed, ::testing::ElementsAre("a", "b"));
  EXPECT_THAT(available, ::testing::ElementsAre("c", "d"));
}

}  // namespace
}  // namespace lumora
