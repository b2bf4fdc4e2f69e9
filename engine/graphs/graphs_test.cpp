/*
 * Tests graphs from the document to what their nodes do in a running world. Open() packs a main
 * graph and a macro into an archive; Start() loads the main one, gives it to an owner and steps
 * the world once so that it runs. SayNodes write into the world's Diary. A test sets them off with
 * From() or lets frames pass with After(), and both empty the diary as they return its text.
 */
#include <gmock/gmock.h>

#include <map>

#include "base/log_recorder.h"
#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/graphs/flow_nodes.h"
#include "engine/graphs/graph_asset.h"
#include "engine/graphs/graph_owner.h"
#include "engine/graphs/macro.h"
#include "engine/objects/world.h"

namespace lumora {
enum class Tide { Low, High };
template <>
inline constexpr std::string_view EnumNames<Tide>[] = {"Low", "High"};

namespace {

using ::testing::HasSubstr;

// What the nodes of a test have done, and what they do when told to.
struct Diary {
  explicit Diary(World&) {}
  std::string text;
  std::map<std::string, std::function<void()>> on;
};

// Writes its "text" into the diary when the flow passes, or a frame later, or from a routine.
struct SayNode : GraphNode {
  void RegisterPorts(Ports& ports) override {
    ports.In("In", [this] { Say(); });
    ports.In("NextFrame", [this] { isDue = true; });
    ports.In("Soon", [this] { Run([this] { return SaySoon(); }); });
    ports.In("text", text);
    ports.Out("Out", out);
    ports.Out("text", [this] { return text(); });
  }
  void Update() override {
    // Cleared before speaking, so that a flow which comes round to NextFrame meanwhile is kept for
    // the next update.
    if (std::exchange(isDue, false)) Say();
  }
  Routine SaySoon() {
    co_await Seconds(0.25f);
    Say();
  }
  void Say() {
    Diary& diary = GetWorld().Use<Diary>();
    // Read once and kept: a connected CountNode counts on with each read, and the function called
    // below may destroy this node's owner.
    const std::string said = text();
    diary.text += said;
    // After the text is written and before the flow goes on, so a test can add connections or end
    // the run in between.
    if (diary.on.contains(said)) diary.on[said]();
    out.Call();
  }
  ValueInput<std::string> text{"?"};
  FlowOutput out;
  bool isDue = false;
};

struct CountNode : GraphNode {
  void RegisterPorts(Ports& ports) override {
    ports.Out("next", [this] { return std::to_string(++count); });
    // True until next has been read three times.
    ports.Out("isFew", [this] { return count < 3; });
    // An input without a stored value: the content check refuses "values" for it and asks for a
    // connection.
    ports.LinkedIn("unwritten", unwritten);
  }
  int count = 0;
  ValueInput<Diary*> unwritten;
};

struct FanNode : GraphNode {
  void Describe(Fields& fields) override { fields("ways", ways); }
  void RegisterPorts(Ports& ports) override {
    // Sized before the ports take the addresses of its elements, which must not move afterwards.
    outs.resize(ways.size());
    for (size_t i = 0; i < ways.size(); ++i) ports.Out(ways[i], outs[i]);
  }
  using GraphNode::GatherPorts;
  std::vector<std::string> ways;
  std::vector<FlowOutput> outs;
};

class SwitchTideNode final : public SwitchNode<Tide> {};

struct Graphs : ::testing::Test {
  Graphs() {
    AddGraphContent(assets);
    assets.classes.Add<SayNode>();
    assets.classes.Add<CountNode>();
    assets.classes.Add<FanNode>();
    assets.classes.Add<SwitchTideNode>();
    // Known as a class but not as a node, for the case in the content check that names it as one.
    assets.classes.Add<GraphOwner>();
  }
  // Each graph has the nodes "a", "b" and "c" in its first line, which say their names; `nodes` stand in the second,
  // and `connections` in the third.
  static std::string Document(const std::string& nodes, const std::string& connections) {
    std::string text = R"({"class": "Graph", "nodes": [)";
    for (const std::string id : {"a", "b", "c"})
      text +=
          R"({"class": "SayNode", "id": ")" + id + R"(", "values": {"text": ")" + id + (id == "c" ? "\"}}" : "\"}},");
    return text + (nodes.empty() ? "\n" : ",\n") + nodes + "],\n\"connections\": [" + connections + "]}";
  }
  void Open(const std::string& nodes, const std::string& connections) {
    assets.OpenResourceBytes(WriteZip({{"main.json", Document(nodes, connections)}, {"macro.json", macro}}));
  }
  void Start(const std::string& nodes, const std::string& connections) {
    Open(nodes, connections);
    const auto asset = assets.Load<GraphAsset>("main");
    if (!asset) throw std::runtime_error(log.Text());
    owner = world.Create("owner").Add<GraphOwner>();
    owner->SetGraph(*asset);
    world.Step(0.1);
  }
  template <class T = SayNode>
  T& Node(const std::string& id) {
    return dynamic_cast<T&>(*owner->GetGraph().Find(id));
  }
  std::string Said() { return std::exchange(diary.text, ""); }
  std::string From(const std::string& id) { return Node(id).Say(), Said(); }
  std::string After(int frames) {
    while (frames--) world.Step(0.1);
    return Said();
  }

  log::Recorder log;
  World world;
  Assets& assets = world.Use<Assets>();
  Diary& diary = world.Use<Diary>();
  Ref<GraphOwner> owner;
  // Says "who", and a frame later how often it was used.
  std::string macro = Document(R"({"id": "in", "class": "MacroInputNode", "valuePorts": ["who"]},
    {"id": "out", "class": "MacroOutputNode", "flowPorts": ["Never", "Out"], "valuePorts": ["echo"]},
    {"id": "n", "class": "CountNode"})",
                               R"(["in.In", "b.In"], ["in.who", "b.text"], ["b.Out", "a.NextFrame"],
    ["n.next", "a.text"], ["a.Out", "out.Out"], ["b.text", "out.echo"])");
};

TEST_F(Graphs, AFlowRunsAtOnceAndForksInTheOrderWritten) {
  // Depth first: a calls c, then b, and b calls c again before a's flow is done, hence acbc.
  Start("", R"(["a.Out", "c.In"], ["a.Out", "b.In"], ["b.Out", "c.In"])");
  EXPECT_EQ(From("a"), "acbc");
  EXPECT_TRUE(Node("a").out.IsConnected());
  EXPECT_FALSE(Node("c").out.IsConnected());
}

TEST_F(Graphs, AValueIsPulledAtEveryReadOrElseIsTheStoredOne) {
  Start(R"({"id": "n", "class": "CountNode"}, {"id": "plain", "class": "SayNode"})", R"(["n.next", "a.text"])");
  EXPECT_EQ(From("a"), "1");
  EXPECT_EQ(From("a"), "2");
  EXPECT_EQ(From("plain"), "?");
  Node("b").text.stored = "new";
  EXPECT_EQ(From("b"), "new");

  // The change to b above was made in the first owner's copy; a second copy from the same asset
  // still has the text of the document.
  GraphOwner& second = world.Create("second").Add<GraphOwner>();
  second.SetGraph(*assets.Load<GraphAsset>("main"));
  EXPECT_EQ(dynamic_cast<SayNode&>(*second.GetGraph().Find("b")).text(), "b");
}

TEST_F(Graphs, BranchesAndSwitchesChooseAndALoopMayEndByItself) {
  Start(R"({"id": "n", "class": "CountNode"}, {"id": "if", "class": "BranchNode"},
           {"id": "tide", "class": "SwitchTideNode", "values": {"Value": "High"}})",
        R"(["n.next", "a.text"], ["a.Out", "if.In"], ["n.isFew", "if.Condition"], ["if.True", "a.In"],
           ["if.False", "tide.In"], ["tide.Low", "b.In"], ["tide.High", "c.In"])");
  // a says 1 and 2 while count < 3 sends it back to itself; at 3 the condition is false, and the
  // switch, whose Value is High, calls c.
  EXPECT_EQ(From("a"), "123c");
}

TEST_F(Graphs, AWaitTakesItsSeconds) {
  Start(R"({"id": "wait", "class": "WaitNode", "values": {"Seconds": 0.5}})",
        R"(["a.Out", "wait.In"], ["wait.Out", "b.In"])");
  EXPECT_EQ(From("a"), "a");
  // Four steps make 0.4 s and six 0.6 s, which leaves open on which side of 0.5 s the fifth falls.
  for (int i = 0; i < 4; ++i) world.Step(0.1);
  EXPECT_EQ(Said(), "");
  for (int i = 0; i < 2; ++i) world.Step(0.1);
  EXPECT_EQ(Said(), "b");
}

TEST_F(Graphs, SettingsDecideThePortsAndConnectionsOutliveAChange) {
  Start(R"({"id": "fan", "class": "FanNode", "ways": ["x", "y.z"]})", R"(["fan.x", "a.In"], ["fan.y.z", "b.In"])");
  FanNode& fan = Node<FanNode>("fan");
  fan.ways = {"y.z", "w"};
  fan.GatherPorts();
  // y.z has moved from place 0 + 1 to place 0 and still leads to b; w is new and leads nowhere,
  // and the link from x is gone.
  for (const FlowOutput& out : fan.outs) out.Call();
  EXPECT_EQ(Said(), "b");
  EXPECT_TRUE(Node("a").Incoming().empty());
}

TEST_F(Graphs, EachUseOfAMacroHasItsOwnCopyAndPassesValuesBothWays) {
  Start(R"({"id": "one", "class": "MacroNode", "macro": "macro", "values": {"who": "Ada"}},
           {"id": "two", "class": "MacroNode", "macro": "macro"})",
        R"(["a.Out", "one.In"], ["one.Never", "c.In"], ["one.Out", "b.In"], ["one.echo", "b.text"],
           ["c.Out", "two.In"], ["a.text", "two.who"])");
  // The flow enters one, whose inner b says the stored who, Ada; its inner a is then due a frame
  // later.
  EXPECT_EQ(From("a"), "aAda");
  // The inner a says the count 1 and leaves by Out, not Never; then the outer b reads one.echo,
  // which leads back through the inner b to Ada.
  EXPECT_EQ(After(1), "1Ada");
  // For two, who comes from the outer a.text. Its count starts at 1 again, as its CountNode is a
  // copy of its own.
  EXPECT_EQ(From("c"), "ca");
  EXPECT_EQ(After(1), "1");
  EXPECT_EQ(Node<MacroNode>("two").Nested()->Parent(), &owner->GetGraph());
}

TEST_F(Graphs, AMacroCanBeAddedInTheMiddleOfAnUpdate) {
  Start("", "");
  Graph& graph = owner->GetGraph();
  int added = 0;
  const Subscription listening =
      graph.nodeAdded.On([&](GraphNode& node) { added += dynamic_cast<MacroNode&>(node).Nested()->Nodes().size(); });
  diary.on["a"] = [&] {
    for (int i = 0; i < 3; ++i) {
      MacroNode& node = graph.Add<MacroNode>([&](MacroNode& made) { made.macro = assets.Load<GraphAsset>("macro"); });
      graph.Connect(Node("a"), "Out", node, "In");
    }
  };
  Node("a").isDue = true;
  // The function runs before a's flow goes on, so the three new connections are followed in the
  // same call. Each macro then counts 1 for itself.
  EXPECT_EQ(After(2), "a111");
  EXPECT_EQ(added, 3 * 6);
}

TEST_F(Graphs, NothingFlowsBeforeTheOwnerHasStarted) {
  Open("", R"(["a.Out", "b.In"])");
  owner = world.Create("owner").Add<GraphOwner>();
  owner->SetGraph(*assets.Load<GraphAsset>("main"));
  owner->WhenStarted([&] { Node("a").Say(); });
  // The node itself speaks, but its flow to b is dropped, as the graph is not running yet.
  EXPECT_EQ(From("a"), "a");
  EXPECT_EQ(After(2), "ab");
  owner->WhenStarted([&] { Node("c").Say(); });
  EXPECT_EQ(Said(), "c");
}

TEST_F(Graphs, FinishingDropsTheRestOfTheRunEvenWhenTheNextBeginsAtOnce) {
  Start(R"({"id": "end", "class": "FinishNode", "values": {"Success": false}})",
        R"(["a.Out", "c.Soon"], ["a.Out", "end.In"], ["a.Out", "b.In"], ["b.Out", "c.Soon"], ["c.Out", "end.In"])");
  bool startsAgain = true;
  const Subscription listening = owner->finished.On([&](bool success) {
    diary.text += success ? "+" : "-";
    if (startsAgain) owner->StartGraph();
  });
  // The flow starts c's routine, then finishes the run. The restart does not revive it: b is not
  // called and c stays silent.
  EXPECT_EQ(From("a"), "a-");
  EXPECT_EQ(After(5), "");

  startsAgain = false;
  EXPECT_EQ(From("b"), "b");
  // b starts the routine; c speaks after 0.25 s and finishes the graph. With no restart, b is not
  // updated afterwards though it is due.
  EXPECT_EQ(After(5), "c-");
  Node("b").isDue = true;
  EXPECT_EQ(After(5), "");
}

TEST_F(Graphs, ANodeMayDestroyItsOwnerInTheMiddleOfACall) {
  Start("", R"(["a.Out", "b.In"], ["a.Out", "c.In"], ["b.Out", "c.In"])");
  const Ref<SayNode> last = Node("c");
  diary.on["b"] = [&] {
    world.DestroyNow(owner->Owner());
    EXPECT_FALSE(last);
  };
  // c has three ways to speak after b: from b, from a and by its own update. The destruction drops
  // them all.
  Node("a").isDue = last->isDue = true;
  EXPECT_EQ(After(2), "ab");
  EXPECT_EQ(log.Text(), "");
}

TEST_F(Graphs, EndlessLoopsAreCutOffWithOneLineAndTheGraphLivesOn) {
  Start(R"({"id": "x", "class": "SayNode"}, {"id": "y", "class": "SayNode"})",
        R"(["a.Out", "a.In"], ["a.Out", "b.In"], ["b.Out", "a.In"], ["x.text", "x.text"], ["c.Out", "y.In"])");
  const log::Errors errors;
  // From a the flow goes both to a and to b, which leads back to a, so the calls could multiply;
  // the bound on the text shows that the whole flow is cut off, not just one branch.
  EXPECT_LT(From("a").size(), 2000u);
  // x reads its text from itself and falls back on the stored value. This gives the second error;
  // the flow loop gave the first.
  EXPECT_EQ(From("x"), "?");
  EXPECT_EQ(From("c"), "c?");
  ASSERT_EQ(errors.size(), 2u);
  EXPECT_EQ(errors[0], "The graph main goes round without an end at the node \"a\"");
}

TEST_F(Graphs, AnUpdateThatThrowsCostsOneLine) {
  Start("", R"(["a.Out", "b.In"])");
  diary.on["b"] = [] { throw std::runtime_error("slip"); };
  Node("a").isDue = Node("c").isDue = true;
  // b has written its text before it throws. The error ends a's update only, and c is still
  // updated in the same frame.
  EXPECT_EQ(After(1), "abc");
  EXPECT_THAT(log.Text(), HasSubstr("slip"));
}

TEST_F(Graphs, TheContentCheckNamesFileLineAndReason) {
  const std::string count = R"({"id": "n", "class": "CountNode"})";
  const struct {
    std::string nodes, connections, expected;
  } cases[] = {
      {R"({"id": "x", "class": "SingNode"})", "", "2: there is no class of nodes \"SingNode\""},
      {R"({"id": "x", "class": "GraphOwner"})", "", "2: there is no class of nodes"},
      {R"({"id": "b", "class": "SayNode"})", "", "2: the id \"b\" is used in line 1 already"},
      {R"({"id": "x.y", "class": "SayNode"})", "", "2: expected an id without a dot"},
      {R"({"id": "x", "class": "FanNode", "way": []})", "", "2: \"way\" is not known here"},
      {R"({"id": "x", "class": "FanNode", "ways": ["p", "p"]})", "", "2: the port \"p\" is there twice"},
      {R"({"id": "x", "class": "SayNode", "values": {"txt": ""}})", "", "2: SayNode has no input \"txt\"; expected"},
      {R"({"id": "x", "class": "SayNode", "values": {"text": 1}})", "", "2: expected"},
      {R"({"id": "x", "class": "SayNode", "values": {"In": 1}})", "", "2: \"In\" takes a connection"},
      {R"({"id": "x", "class": "CountNode", "values": {"unwritten": 1}})", "", "2: \"unwritten\" takes a connection"},
      {R"({"id": "x", "class": "MacroNode"})", "", "2: a MacroNode needs a \"macro\""},
      {R"({"id": "x", "class": "MacroNode", "macro": "lost"})", "", "2: there is no asset \"lost\""},
      {R"({"id": "x", "class": "MacroNode", "macro": "main"})", "", "2: in \"main\": assets need each other"},
      {R"({"id": "x", "class": "MacroInputNode", "valuePorts": ["v"]})", "", "2: the value \"v\" is not connected"},
      {R"({"id": "x", "class": "MacroOutputNode"}, {"id": "y", "class": "MacroOutputNode"})", "",
       "2: a graph has only"},
      {"", R"(["a.Out"])", "3: expected [\"node.output\""},
      {"", R"(["a", "b.In"])", "3: expected \"node.port\""},
      {"", R"(["a.Out", "z.In"])", "3: there is no node \"z\""},
      {"", R"(["a.In", "b.In"])", "3: SayNode has no output \"In\"; expected one of: Out, text"},
      {"", R"(["a.Out", "b.text"])", "3: \"Out\" gives a flow, but \"text\" takes a value"},
      {count, R"(["n.isFew", "b.text"])", "3: \"isFew\" gives a value of the type bool, but"},
      {count + R"(, {"id": "m", "class": "MacroNode", "macro": "macro"})", R"(["n.isFew", "m.who"])", "3: \"isFew\""},
      {"", R"(["a.text", "c.text"], ["b.text", "c.text"])", "3: \"text\" is connected to \"text\" already"},
      {"", R"(["a.Out", "c.In"], ["a.Out", "c.In"])", "3: \"In\" is connected to \"Out\" already"},
  };
  for (const auto& [nodes, connections, expected] : cases) {
    Open(nodes, connections);
    std::string found;
    // The findings are joined into one text and its start is compared, so the first one counts, as
    // in "main.json:2: expected an id without a dot".
    for (const auto& mistake : assets.Resources().Check())
      found += mistake.file + ':' + std::to_string(mistake.line) + ": " + mistake.reason;
    EXPECT_THAT(found, ::testing::StartsWith("main.json:" + expected));
  }
}

}  // namespace
}  // namespace lumora
