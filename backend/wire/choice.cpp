// The parts of unions and mixin values that need no type at compile time.
#include "backend/wire/generated.h"

namespace lumora::backend::wire {

void* Union::Reset(const Branch& to) {
  *this = Union(to, to.life->make());
  return value;
}

void Union::FailUnset(const UnionType& type) { throw WireError(std::string("Unknown ") + type.name + " type: "); }

Mixin::Mixin(const MixinType& mixin, const RecordType& record, void* value) : value(value) {
  for (int i = 0; i < mixin.count; ++i) {
    if (mixin.implementers[i].record == &record) who = &mixin.implementers[i];
  }
}

void Mixin::Create(const MixinType& mixin, std::string_view fullClassName) {
  for (int i = 0; i < mixin.count; ++i) {
    const RecordType& record = *mixin.implementers[i].record;
    if (fullClassName == record.FullName()) {
      *this = Mixin(mixin, record, record.life->make());
      return;
    }
  }
  throw WireError("Unknown class name: " + std::string(fullClassName) + " for interface " + mixin.name + '.');
}

}  // namespace lumora::backend::wire
