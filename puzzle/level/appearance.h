#pragma once

#include <memory>

#include "puzzle/level/generation.h"

namespace lumora::puzzle {

// The step that gives plain pieces of the seven colours, each as likely as the others. Pieces that a goal collects come
// with what collecting needs.
std::shared_ptr<ProbabilityStep> DefaultChipGenerationStep();

}  // namespace lumora::puzzle
