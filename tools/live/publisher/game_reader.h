#pragma once
#include "tools/live/trial.h"

namespace lumora::live {

// The game's own modules read the documents, on the content that Device::Current() ships.
std::unique_ptr<DocumentReader> ReadWithGame(const std::string& profile,
                                             const std::map<std::string, std::string>& files);

}  // namespace lumora::live
