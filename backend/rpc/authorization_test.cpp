/*
 * Checks that header values are recognized, read and written back, and that the console logger
 * leaves out lines below its level.
 */
#include "backend/rpc/authorization.h"

#include <gtest/gtest.h>

#include "backend/rpc/transport_logger.h"

namespace lumora::backend {
namespace {

TEST(Authorization, IsReadAsTheKindThatItsValueShows) {
  const struct {
    std::string value;
    const std::type_info& kind;
    std::string writtenAgain;
  } cases[] = {{"Bearer a b", typeid(AuthToken), "Bearer a b"},
               {"Basic ann:se:cret", typeid(AuthBasic), "Basic ann:se:cret"},
               {"apikey AB", typeid(AuthApiKey), "Api-Key ab"},
               {"Whatever else", typeid(AuthCustom), "Whatever else"}};
  for (const auto& [value, kind, writtenAgain] : cases) {
    const auto method = AuthMethod::ForValue(value);
    // With a reference to a polymorphic object, typeid gives the kind that was really made, not
    // AuthMethod.
    const AuthMethod& made = *method;
    EXPECT_TRUE(typeid(made) == kind && method->FromValue(value)) << value;
    EXPECT_EQ(method->ToValue(), writtenAgain);
  }
  AuthBasic ann("ann", "secret");
  // Fails if either value is accepted: the first has no colon, the second no prefix. The next line
  // checks that the refusals left the object as it was.
  EXPECT_FALSE(ann.FromValue("Basic ann") || ann.FromValue("ann:secret"));
  EXPECT_EQ(ann.User, "ann");
}

TEST(ConsoleLogger, WritesLinesFromItsLevelOn) {
  ConsoleLogger console(LogLevel::Warning);
  testing::internal::CaptureStdout();
  console.Logf(LogLevel::Info, "quiet", {});
  const std::string who[] = {"ann"};
  console.Logf(LogLevel::Warning, "{0} waits", who);
  const std::string text = testing::internal::GetCapturedStdout();
  // The start is checked too, so an Info line that slipped through before the warning would be
  // noticed.
  EXPECT_TRUE(text.starts_with("[ Warning, ") && text.ends_with(" ]: ann waits\n")) << text;
}

}  // namespace
}  // namespace lumora::backend
