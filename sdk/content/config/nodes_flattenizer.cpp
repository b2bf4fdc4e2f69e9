/*
 * Turns typed values from the backend into the nodes of a layer, keyed by full path. Experiments
 * first choose a variant and the position of a segment, then take one value per treatment;
 * predictions keep just the outputs of the config kind. Both ways end in AddWireValue, where a
 * visitor converts the value, and all nodes of one result share a single record of their source.
 */
#include "sdk/content/config/nodes_flattenizer.h"

#include <algorithm>
#include <stdexcept>

#include "backend/api/augury.h"
#include "backend/api/pelagon2_analytics.h"

namespace lumora {

namespace {

namespace wired = backend::pelagon::common;

// Visits the typed values of experiments and predictions.
struct NodeVarVisitor {
  // Takes whichever branch the union holds and lets the type of its Value pick the overload of Of.
  // A new kind on the wire needs an overload here, or the visit won't compile.
  template <class Branch>
  RuntimeConfigValue operator()(const Branch& branch) const {
    return Of(branch.Value);
  }

  static RuntimeConfigInt Of(const wired::NodeVarInt& value) { return value.Val; }
  static RuntimeConfigLong Of(const wired::NodeVarLong& value) { return value.Val; }
  static RuntimeConfigDouble Of(const wired::NodeVarDouble& value) { return value.Val; }
  static RuntimeConfigBool Of(const wired::NodeVarBool& value) { return value.Val; }
  static RuntimeConfigString Of(const wired::NodeVarString& value) { return value.Val; }
  static RuntimeConfigDateTime Of(const wired::NodeVarDateTime& value) { return value.Val; }
  static RuntimeConfigBinaryInfo Of(const wired::NodeVarBinary& value) { return ToRuntimeBinary(value.Val); }
  static RuntimeConfigFlowId Of(const wired::NodeVarFlow& value) { return {value.Val.Id}; }
  static RuntimeConfigPackageId Of(const wired::NodeVarPackage& value) { return {value.Val.Id}; }
  static RuntimeConfigItemId Of(const wired::NodeVarItem& value) { return {value.Val.Id}; }
  // Here Val is the id itself, whereas flows, packages and items carry it one level deeper, in
  // Val.Id.
  static RuntimeConfigLadderId Of(const wired::NodeVarLeaderboard& value) { return {value.Val}; }
  static RuntimeConfigFormula Of(const wired::NodeVarFormula& value) { return std::make_shared<Formula>(value.Val); }
  static RuntimeConfigFormulaSegmentation Of(const wired::NodeVarFormulaSegmentation& value) {
    return std::make_shared<FormulaSegmentation>(value.Val);
  }
  static RuntimeConfigEmptyNode Of(const backend::augury::NodeEmpty&) { return {}; }
};

// Serves the unions of both backends, which is why the type of the value is a template parameter.
template <class Union>
void AddWireValue(NodeMap& nodes, const std::string& path, const Union& value,
                  std::shared_ptr<const NodeSource> source) {
  nodes.Add(path, {std::string(PathToName(path)), std::move(source), value.Visit(NodeVarVisitor())});
}

}  // namespace

NodeMap NodesFlattenizer::FlatExperiment(const backend::pelagon2::analytics::Experiment& experiment, uint16_t variantId,
                                         std::string_view segmentId) {
  const auto variant = std::ranges::find_if(experiment.Variants, [&](const auto& one) { return one.Id == variantId; });
  if (variant == experiment.Variants.end()) return {};
  // A segment matters only by its position, since the values of each treatment are lined up with
  // the experiment's segments. With segments A and B, asking for B gives index 1 and so Values[1]
  // everywhere; an empty id stays at 0.
  size_t index = 0;
  if (!segmentId.empty()) {
    const auto& segments = experiment.General.Segments;
    while (index < segments.size() && std::string_view(segments[index].Id) != segmentId) ++index;
    // An unknown segment gives an empty layer rather than falling back to the first values.
    if (index == segments.size()) return {};
  }

  const auto source = std::make_shared<NodeSource>(ExperimentSource{experiment.Id, variantId, std::string(segmentId)});
  NodeMap nodes;
  for (const auto& treatment : variant->Treatments) {
    // Checked before indexing: index 1 with a single value throws. The nodes gathered so far are
    // dropped with it, so a caller never gets half a layer.
    if (index >= treatment.Values.size())
      throw std::out_of_range("The treatment of \"" + treatment.Path + "\" has too few values.");
    AddWireValue(nodes, treatment.Path, treatment.Values[index], source);
  }
  return nodes;
}

// Gives an empty map when no output is of the config kind.
NodeMap NodesFlattenizer::FlatAuguryProblem(const std::vector<backend::augury::PredictOutput>& outputs,
                                            Guid problemId) {
  const auto source = std::make_shared<NodeSource>(AugurySource{problemId});
  NodeMap nodes;
  for (const auto& output : outputs)
    if (const auto* config = output.As<backend::augury::PredictOutput::config>())
      AddWireValue(nodes, config->Value.Path, config->Value.Value, source);
  return nodes;
}

// An absent DelayedDownload counts as false. The fields are filled by position, so this list has
// to follow the order in which QVBinaryInfo declares them.
RuntimeConfigBinaryInfo ToRuntimeBinary(const wired::BinaryInfo& info) {
  return std::make_shared<QVBinaryInfo>(
      QVBinaryInfo{info.Id, info.Name, info.DelayedDownload.value_or(false), info.Ver, info.Loc, info.Sha256});
}

}  // namespace lumora
