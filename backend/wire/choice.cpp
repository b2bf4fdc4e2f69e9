// The parts of unions and mixin values that need no type at compile time.
#include "backend/wire/generated.h"

namespace lumora::backend::wire {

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
    if (mixin.implementers[i].record == &record) who = &mixin.implementers[i];
  }
}

void Mixin::Create(const MixinType& mixin, std::string_view fullClassName) {
  for (int i = 0; i < mixin.count; ++i) {
    const RecordType& record = *mixin.implementers[i].record;
    if (fullClassName == record.fullName) {
      *this = Mixin(mixin, record, record.life->make());
      return;
    }
  }
  throw WireError("Unknown class name: " + std::string(fullClassName) + " for interface " + std::string(mixin.name) + '.');
}

}  // namespace lumora::backend::wire
