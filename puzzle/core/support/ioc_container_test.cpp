#include "puzzle/core/support/ioc_container.h"

#include <gmock/gmock.h>

namespace lumora::puzzle {
namespace {

struct IDie {
  virtual ~IDie() = default;
  virtual int Sides() const = 0;
};
struct Cube : IDie {
  int Sides() const override { return 6; }
};
struct Pyramid : IDie {
  int Sides() const override { return 4; }
};
struct Cup {
  Cup(IDie& first, IDie& second) : first(first), second(second) {}
  IDie &first, &second;
};

void BindDice(IOCContainer& services) {
  services.Add<IDie>().To<Cube>().SetBindingId("six");
  services.Add<IDie>().SetBindingId("four").To<Pyramid>();
}

TEST(CoreServices, IdsChooseAmongTheAnswersForAType) {
  IOCContainer services;
  BindDice(services);
  services.Add<Cup>().SetConstructorBindingId(1, "six").SetConstructorBindingId(0, "four");
  services.Init();
  const Cup& cup = services.Resolve<Cup>();
  EXPECT_EQ(cup.first.Sides(), 4);
  EXPECT_EQ(&cup.second, &services.Resolve<IDie>("six"));
  EXPECT_EQ(&cup.second, &services.Resolve<Cube>());
}

TEST(CoreServices, ABindingWithoutAnIdAnswersEverybody) {
  IOCContainer services;
  services.Add<IDie>().To<Pyramid>();
  services.Add<Pyramid>();
  services.Add<Cup>().SetConstructorBindingId(0, "six");
  services.Init();
  EXPECT_EQ(services.Resolve<Cup>().first.Sides(), 4);
}

TEST(CoreServices, TellWhatIsWrongWithABinding) {
  const std::pair<void (*)(IOCContainer&), const char*> cases[] = {
      {[](IOCContainer& in) { in.Add<IDie>().To<Pyramid>().SetBindingId("six"); },
       "with binding id six this id is already used"},
      {[](IOCContainer& in) { in.Add<Cup>(), in.Add<Cup>(); },
       "Cup to NULL but didn't set unique binding id for each of them"},
      {[](IOCContainer& in) { in.Add<IDie>().To<Cube>(), in.Add<IDie>().To<Pyramid>(); }, "Pyramid  and "},
      {[](IOCContainer& in) { in.Add<IDie>(); }, "IDie is abstract of interface"},
      {[](IOCContainer& in) { in.Add<Cube>().SetBindingId("ten"); }, "but didn't provide resolution Type"},
      {[](IOCContainer& in) { in.Add<Cup>().SetConstructorBindingId(0, "six"); }, "Cup and argument name '1' of Type"},
      {[](IOCContainer& in) { in.Add<Cup>().SetConstructorBindingId(0, "six").SetConstructorBindingId(1, "ten"); },
       "constructor binding id ten can't be found"},
      {[](IOCContainer& in) { in.Add<Cup>().SetConstructorBindingId(0, "six").SetConstructorBindingId(0, "four"); },
       "has the binding id six already"},
  };
  for (const auto& [mistake, message] : cases) {
    IOCContainer services;
    BindDice(services);
    try {
      mistake(services);
      services.Init();
      services.Resolve<Cup>();
      ADD_FAILURE() << "no error: " << message;
    } catch (const std::logic_error& error) {
      EXPECT_THAT(error.what(), testing::HasSubstr(message));
    }
  }
}

}  // namespace
}  // namespace lumora::puzzle
