#pragma once
#include <string>
#include <vector>

#include "backend/local/content_store.h"
#include "tools/live/ledger.h"
#include "tools/live/live.h"
#include "tools/live/sources/sources.h"

// What shipping and publishing share.
namespace lumora::live {

// A shipped file's version is made of its bytes, and so the same in every build. Published ones count from above that.
inline constexpr uint32_t HighestShippedFileVersion = 1'000'000;

// The shipped sources, read; more may be added.
struct Manuscript {
  Manuscript(const Places& places, DateTime now, const Ledger* published = nullptr);

  const Vocabulary vocabulary;
  ValueReader values;
  Sources sources{values};
  Ledger shipped;

  std::vector<ContentStore::File> FilesOf(const Document& document) const;
};

Json WithVersion(Json content, const Ledger::Entry& entry);

}  // namespace lumora::live
