// The parts of unions and mixin values that need no type at compile time.
#include <map>

#include "backend/wire/generated.h"

namespace lumora::backend::wire {
namespace {

// Filled before use, if ever.
std::map<std::pair<const MixinType*, std::string>, const RecordType*>& Registered() {
  // Local to the function, so it exists as soon as a static initializer elsewhere registers a
  // name.
  static std::map<std::pair<const MixinType*, std::string>, const RecordType*> names;
  return names;
}

const RecordType* FindRecord(const MixinType& mixin, std::string_view fullClassName) {
  // Registered names come first and can replace the record of a listed class for this one mixin.
  // While there are none, the lookup builds no string.
  if (!Registered().empty()) {
    const auto own = Registered().find({&mixin, std::string(fullClassName)});
    if (own != Registered().end()) return own->second;
  }
  for (int i = 0; i < mixin.count; ++i) {
    if (fullClassName == mixin.implementers[i].record->fullName) return mixin.implementers[i].record;
  }
  return nullptr;
}

}  // namespace

void Register(const MixinType& mixin, std::string_view fullClassName, const RecordType* record) {
  Registered()[{&mixin, std::string(fullClassName)}] = record;
}

// Keeps the address of the branch, which has to live as long as the union's value.
void* Union::Reset(const Branch& to) {
  if (branch) branch->life->free(value);
  branch = nullptr;  // for the case that there is no memory
  value = to.life->make();
  branch = &to;
  return value;
}

void Union::FailUnset(const UnionType& type) { throw WireError("Unknown " + std::string(type.name) + " type: "); }

Mixin::Mixin(const MixinType& mixin, const RecordType& record, void* value) : value(value) {
  for (int i = 0; i < mixin.count; ++i) {
    // Found by address, so a registered record has to be one of the mixin's implementers too, or
    // none matches.
    if (mixin.implementers[i].record == &record) who = &mixin.implementers[i];
  }
}

void Mixin::Create(const MixinType& mixin, std::string_view fullClassName) {
  // An unknown name throws before anything is assigned, so the former value stays.
  if (const RecordType* record = FindRecord(mixin, fullClassName)) {
    *this = Mixin(mixin, *record, record->life->make());
    return;
  }
  throw WireError("Unknown class name: " + std::string(fullClassName) + " for interface " + std::string(mixin.name) +
                  '.');
}

}  // namespace lumora::backend::wire
