#include "puzzle/view/effects/path_movement.h"

#include <gtest/gtest.h>

#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"

namespace lumora {
namespace {

using Axis = PathMovementView::Axis;

struct Flight : ::testing::Test {
  Flight() {
    flight.MoveObject = note;
    note.SetLocalScale({2, 2, 2});
  }
  void Fly(Vec3 to, Axis kept = Axis::z) {
    flight.Move({0, 0, 0}, to, kept, {}, [this] { ++arrivals; });
  }
  void Wait(double seconds) {
    for (double time = 0; time < seconds; time += 0.01) world.Step(0.01);
  }

  World world;
  Object& note = world.Create("Note");
  PathMovementView& flight = world.Create("Radio").Add<PathMovementView>();
  int arrivals = 0;
};

TEST_F(Flight, ArrivesAtItsSpeedInThePlaneOfTheBoard) {
  Fly({100, 0, 5});
  Wait(0.9);
  EXPECT_EQ(arrivals, 0);
  EXPECT_LT(note.Position().y, 0) << "the way sags";
  Wait(0.3);
  EXPECT_EQ(arrivals, 1);
  EXPECT_EQ(note.Position(), Vec3(100, 0, 0));
  EXPECT_EQ(note.LocalScale(), Vec3(2, 2, 2));
}

TEST_F(Flight, GoesBetweenTheObjectsThatItsTemplateNames) {
  Assets& assets = world.Use<Assets>();
  AddEngineContent(assets);
  assets.classes.Add<PathMovementView>();
  const Json radio = Json::Parse(R"({"components": [{"class": "PathMovementView", "moveObject": "Note",
      "startPositionObj": "Here", "targetPositionObj": "There", "scaleCurve": [[0, 0.5], [1, 1]]}],
      "children": [{"name": "Note"},
      {"name": "Here", "position": [5, 5, 0]}, {"name": "There", "position": [50, 7, 0]}]})");
  const auto container = Container::New();
  Object& made = Instantiate(*container, *ReadTemplate(world, radio, assets.Sources()));
  made.Get<PathMovementView>()->Move();
  EXPECT_EQ(made.FindChild("Note")->Position(), Vec3(5, 5, 0));
  EXPECT_EQ(made.FindChild("Note")->LocalScale(), Vec3(0.5f, 0.5f, 0.5f));
  Wait(0.6);
  EXPECT_EQ(made.FindChild("Note")->Position(), Vec3(50, 7, 0));
}

TEST_F(Flight, FinishesAtOnce) {
  flight.StartDelay = 0.05f;
  Fly({100, 0});
  flight.Finish();  // it has not begun
  Wait(0.1);
  EXPECT_EQ(arrivals, 0);
  flight.Finish();
  flight.Finish();
  EXPECT_EQ(arrivals, 1);
  EXPECT_EQ(note.Position(), Vec3(100, 0, 0));
}

TEST_F(Flight, ArrivesAlsoWithoutAWay) {
  Fly({0, 0});
  Wait(0.1);
  EXPECT_EQ(arrivals, 1);
}

}  // namespace
}  // namespace lumora
