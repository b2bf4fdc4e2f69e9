/*
 * Turns the JSON of a configuration into a SpeedConfig. Read walks the parsed document with one
 * reader: first the groups, recursively, into a flat map from full path to node, then the
 * mutations, then version and date. The reader writes nodes straight into the config it refers to
 * and keeps one total of path bytes for nodes and mutations together. Errors leave as exceptions,
 * so a caller gets a complete config or none. GetDefaultConfig prefers the config of the setup and
 * otherwise parses a text asset, which it loads through the dispatcher.
 */
#include "sdk/content/config/speed_config.h"

#include "backend/api/pelagon_common.h"
#include "backend/wire/codec.h"
#include "base/json_text.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "sdk/content/config/nodes_flattenizer.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/content_settings.h"

namespace lumora {
namespace {

// Every path repeats the names above it, so a small document could ask for any amount of memory.
constexpr size_t MostBytesOfPaths = 64 << 20;

// Keys after the first are ignored. The result refers into the object, which must outlive it.
const Json::Member& FirstMemberOf(const Json& object) {
  if (object.Members().empty()) object.Fail("expected an object with one key");
  return object.Members().front();
}

// Starts from the number's text, not from a double, so 9007199254740993 keeps its last digit.
// Halves go to the even neighbour: 2.5 gives 2, 3.5 gives 4. The range is that of Integer:
// 3000000000 fails as int32_t but passes as uint32_t.
template <class Integer>
Integer ReadRounded(const Json& json) {
  const auto number = NearestInteger(json.Number()).As<Integer>();
  if (!number) json.Fail("the number " + json.Number() + " is out of range");
  return *number;
}

DateTime ReadTimestamp(const Json& json) {
  const auto time = DateTime::ParseWire(json.Text(), DateTime::Kind::Local);
  if (!time) json.Fail("\"" + json.Text() + "\" is no timestamp with a zone");
  return *time;
}

Guid ReadLadderId(const Json& json) {
  const auto id = Guid::Parse(json.Text());
  if (!id) json.Fail("\"" + json.Text() + "\" is no GUID");
  return *id;
}

// The codec reads text, so the parsed subtree is written out and parsed again as a Record.
template <class Record>
Record ReadWireRecord(const Json& json) {
  return backend::FromJson<Record>(json.Write());
}

// A missing key, which Find answers with null, and a JSON null both become the empty string.
std::string ReadTextOrNull(const Json* json) { return json && !json->IsNull() ? json->Text() : std::string(); }

// The type returned decides the kind of the stored value: nin and nlo differ only in int32_t and
// int64_t.
RuntimeConfigValue ReadTypedValue(const Json& typed) {
  namespace common = backend::pelagon::common;
  const auto& [key, holder] = FirstMemberOf(typed);
  const std::string_view code = key;
  // Looked up only after a code has matched, so an unknown code is reported as such even if "val"
  // is missing.
  const auto value = [&]() -> const Json& { return holder.At("val"); };
  if (code == "nin") return ReadRounded<int32_t>(value());
  if (code == "nst") return ReadTextOrNull(&value());
  if (code == "nbo") return value().Bool();
  if (code == "nlo") return ReadRounded<int64_t>(value());
  if (code == "ndb") return value().Double();
  if (code == "ndt") return ReadTimestamp(value());
  if (code == "nbi") return ToRuntimeBinary(ReadWireRecord<common::BinaryInfo>(value()));
  if (code == "nfl") return RuntimeConfigFlowId{ReadWireRecord<common::FlowID>(value()).Id};
  if (code == "npk") return RuntimeConfigPackageId{ReadWireRecord<backend::tallyhold::PackageID>(value()).Id};
  if (code == "nit") return RuntimeConfigItemId{ReadWireRecord<backend::tallyhold::ItemID>(value()).Id};
  if (code == "nle") return RuntimeConfigLadderId{ReadLadderId(value())};
  if (code == "nfo") return std::make_shared<const Formula>(ReadWireRecord<Formula>(value()));
  if (code == "nfs") return std::make_shared<const FormulaSegmentation>(ReadWireRecord<FormulaSegmentation>(value()));
  throw std::runtime_error("Unknown NodeVar type: " + key);
}

// The JSON parser bounds the depth of its recursion.
class ConfigDocumentReader {
 public:
  explicit ConfigDocumentReader(SpeedConfig& config) : config(config) {}

  // Goes depth first: for {"a": {"z": 1, "b": {"c": 2}}} the map receives a.z, a.b.c, a.b and a,
  // in this order. The caller stores the returned group, which is why the root never enters the
  // map.
  RuntimeConfigGroup ParseGroup(const std::string& path, const Json& children) {
    const auto group = std::make_shared<GroupPaths>(GroupPaths{path, {}});
    group->FlattenedChilds.reserve(children.Items().size());
    for (const Json& child : children.Items()) {
      const auto& [kind, node] = FirstMemberOf(child);
      const std::string& name = node.At("name").Text();
      // The reference holds for this turn of the loop: the recursion fills another group's vector,
      // and this one grows only on the next turn.
      const std::string& own = group->FlattenedChilds.emplace_back(Counted(GetConfigFullPath(path, name)));
      // Only "gr" makes a group; a node under another key is read as a value.
      RuntimeConfigValue value = kind == "gr" ? ParseGroup(own, node.At("children")) : ReadTypedValue(node.At("value"));
      // Add throws when a path is there already. The nodes share the root's source object.
      config.ConfigNodes.Add(own, {name, config.Root.Source, std::move(value)});
    }
    return group;
  }

  RuntimeMutation ParseMutation(const Json& json) {
    RuntimeMutation mutation{ReadTextOrNull(json.Find("name")), ReadTextOrNull(json.Find("id")),
                             json.At("path").Text()};
    for (const Json& segment : json.At("segments").Items())
      mutation.Segments.push_back(ParseMutationSegment(segment, mutation));
    return mutation;
  }

 private:
  RuntimeMutationSegment ParseMutationSegment(const Json& json, const RuntimeMutation& mutation) {
    RuntimeMutationSegment segment{.Name = ReadTextOrNull(json.Find("name")),
                                   .Segment = std::make_shared<Formula>(ReadWireRecord<Formula>(json.At("segment"))),
                                   .Id = ReadTextOrNull(json.Find("id"))};
    // One source serves all values of the segment. The mutation's id is copied for each segment,
    // so it counts towards the limit, too.
    const auto source = std::make_shared<NodeSource>(MutationSource{Counted(mutation.Id), segment.Id});
    for (const Json& value : json.At("values").Items()) {
      const std::string& below = value.At("path").Text();
      // With the mutation at a.b, the value path "" means a.b itself and "c.d" means a.b.c.d.
      const std::string path = Counted(below.empty() ? mutation.Path : mutation.Path + '.' + below);
      segment.Values.Add(path, {std::string(PathToName(path)), source, ReadTypedValue(value.At("var"))});
    }
    return segment;
  }

  // Checks after a path is built, so at most one path goes beyond the limit before the throw.
  std::string Counted(std::string path) {
    bytesOfPaths += path.size();
    if (bytesOfPaths > MostBytesOfPaths) throw std::runtime_error("The paths of the configuration are too long.");
    return path;
  }

  SpeedConfig& config;
  size_t bytesOfPaths = 0;
};

}  // namespace

// Even an empty configuration has a group as its root, and ParseGroup needs the source made here.
SpeedConfig::SpeedConfig() : Root{"", std::make_shared<NodeSource>(), std::make_shared<const GroupPaths>()} {}

SpeedConfig SpeedConfig::Parse(std::string_view text) { return Read(Json::Parse(text)); }

SpeedConfig SpeedConfig::Read(const Json& document) {
  SpeedConfig config;
  ConfigDocumentReader reader(config);
  config.Root.Value = reader.ParseGroup("", document.At("nodes"));
  for (const Json& mutation : document.At("mutations").Items())
    config.Mutations.push_back(reader.ParseMutation(mutation));
  config.Version = ReadRounded<uint32_t>(document.At("version"));
  config.UpdatedAt = ReadTimestamp(document.At("updatedAt"));
  return config;
}

// Keeps no result: without a config in the setup, each call loads and parses again.
std::shared_ptr<const SpeedConfig> DefaultConfigUtility::GetDefaultConfig(SdkRuntime& sdk) {
  if (sdk.setup.config) return sdk.setup.config;
  // Copies the text out inside the task, so the asset itself is not touched by the calling thread
  // afterwards.
  const auto load = [&sdk]() -> std::string {
    const auto asset = sdk.world.Use<Assets>().Load<TextScriptableObject>("Config/DefaultConfig");
    return asset ? asset->Text : "";
  };
  std::string text;
  {
    const Measured timer("ResourceLoad()");
    text = sdk.dispatcher.GetFromMainThread(load);
  }
  const Measured timer("Deserialize()");
  return std::make_shared<SpeedConfig>(text.empty() ? SpeedConfig() : SpeedConfig::Parse(text));
}

}  // namespace lumora
