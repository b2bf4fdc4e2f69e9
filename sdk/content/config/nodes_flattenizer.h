#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "sdk/content/config/runtime_config_node.h"

namespace lumora::backend::augury {
class PredictOutput;
}
namespace lumora::backend::pelagon2::analytics {
struct Experiment;
}
namespace lumora::backend::pelagon::common {
struct BinaryInfo;
}

namespace lumora {

// Makes layers of a configuration tree from the backend's records. A path that is there twice, or a treatment with too
// few values, throws.
struct NodesFlattenizer {
  // Empty for a variant or a segment that the experiment lacks. Without a segment, the first value of each treatment.
  static NodeMap FlatExperiment(const backend::pelagon2::analytics::Experiment& experiment, uint16_t variantId,
                                std::string_view segmentId);
  // Of the outputs that belong to the configuration.
  static NodeMap FlatAuguryProblem(const std::vector<backend::augury::PredictOutput>& outputs, Guid problemId);
};

RuntimeConfigBinaryInfo ToRuntimeBinary(const backend::pelagon::common::BinaryInfo& info);

}  // namespace lumora
