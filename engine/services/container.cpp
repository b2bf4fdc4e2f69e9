#include "engine/services/container.h"

#include <algorithm>

#include "base/log.h"

namespace lumora {

struct Container::Hooks {
  std::vector<std::shared_ptr<ITickable>> ticking;
  std::vector<std::shared_ptr<IFixedTickable>> fixedTicking;
  std::vector<std::shared_ptr<ILateTickable>> lateTicking;
};

namespace {

template <class T>
void CallAll(const std::vector<std::shared_ptr<T>>& objects, void (T::*hook)()) {
  for (const auto& object : objects) log::Guarded([&] { ((*object).*hook)(); });
}

std::string AskedBy(const Request& request) {
  std::string text;
  for (const Request* asker = &request; asker; asker = asker->asker)
    if (asker->targetName) text += (text.empty() ? ", needed by " : " for ") + *asker->targetName;
  return text;
}

}  // namespace

Container::Container() = default;
Container::~Container() { Dispose(); }

std::shared_ptr<Container> Container::Child() {
  auto child = New();
  child->parent = this;
  children.push_back(child);
  return child;
}

std::shared_ptr<Container::Entry> Container::AddEntry(std::type_index contract, std::string_view id) {
  auto entry = std::make_shared<Entry>();
  entry->contract = contract;
  entry->id = id;
  entry->order = ++bound;
  entries[contract].push_back(entry);
  return entry;
}

void Container::Remove(std::type_index contract, std::string_view id, const std::type_index* concrete) {
  const auto found = entries.find(contract);
  if (found == entries.end()) return;
  std::erase_if(found->second,
                [&](const auto& entry) { return concrete ? entry->concrete == *concrete : entry->id == id; });
}

bool Container::HasFor(std::type_index contract, std::string_view id) const {
  for (const Container* container = this; container; container = container->parent) {
    const auto found = container->entries.find(contract);
    if (found == container->entries.end()) continue;
    if (std::ranges::any_of(found->second, [&](const auto& entry) { return entry->id == id && !entry->condition; }))
      return true;
  }
  return false;
}

Container::Any Container::Give(const std::shared_ptr<Entry>& entry, const Request& request) {
  if (entry->kept) return entry->kept;
  if (!entry->make) throw ContainerError("a binding says what it is for, but not what it gives" + AskedBy(request));
  if (entry->depth > 50)
    throw ContainerError((entry->concreteName ? *entry->concreteName : entry->id) + " needs itself" + AskedBy(request));
  struct Depth {
    explicit Depth(int& depth) : depth(++depth) {}
    ~Depth() { --depth; }
    int& depth;
  } depth(entry->depth);
  // A binding answers from the container it stands in, an inherited one from where the question came.
  Request here{entry->inherited ? request.from : *this, request.target, request.object, request.asker,
               request.targetName};
  Any made = entry->make(*entry, here);
  if (entry->single) entry->kept = made;
  return made;
}

Container::Any Container::FindFor(const Request& request, std::type_index contract, std::string_view id) {
  for (Container* container = this; container; container = container->parent) {
    const auto found = container->entries.find(contract);
    if (found == container->entries.end()) continue;
    std::shared_ptr<Entry> match;
    for (const auto& entry : found->second) {
      if (entry->id != id || (entry->condition && !entry->condition(request))) continue;
      if (!match || entry->condition || !match->condition) match = entry;
    }
    if (match) return container->Give(match, request);
  }
  return nullptr;
}

Container::Any Container::GetFor(const Request& request, std::type_index contract, std::string_view id,
                                 const std::string& name) {
  if (Any found = FindFor(request, contract, id)) return found;
  throw ContainerError("nothing is bound to " + name + (id.empty() ? "" : " \"" + std::string(id) + '"') +
                       AskedBy(request));
}

std::vector<Container::Any> Container::AllFor(const Request& request, std::type_index contract,
                                              const std::function<bool(std::type_index)>& wanted) {
  std::vector<Any> all;
  for (Container* container = this; container; container = container->parent) {
    const auto found = container->entries.find(contract);
    if (found == container->entries.end()) continue;
    const auto list = found->second;  // what is made may bind more
    for (const auto& entry : list)
      if (entry->id.empty() && (!entry->condition || entry->condition(request)) && (!wanted || wanted(entry->concrete)))
        all.push_back(container->Give(entry, request));
  }
  return all;
}

std::vector<BoundClass> Container::ClassesFor(const Request& request, std::type_index contract) {
  std::vector<BoundClass> classes;
  for (Container* container = this; container; container = container->parent) {
    const auto found = container->entries.find(contract);
    if (found == container->entries.end()) continue;
    for (const auto& entry : found->second)
      if (entry->id.empty() && (!entry->condition || entry->condition(request)))
        classes.push_back({entry->concrete, entry->concreteName});
  }
  return classes;
}

// What is bound in this very container, whatever its id.
std::vector<Container::Any> Container::Own(std::type_index contract) {
  const auto found = entries.find(contract);
  if (found == entries.end()) return {};
  std::vector<Any> own;
  const auto list = found->second;
  for (const auto& entry : list) own.push_back(Give(entry, {*this}));
  return own;
}

void Container::BuildEager() {
  std::vector<std::shared_ptr<Entry>> eager;
  for (const auto& [contract, list] : entries)
    for (const auto& entry : list)
      if (entry->eager) eager.push_back(entry);
  std::ranges::sort(eager, {}, [](const auto& entry) { return entry->order; });
  for (const auto& entry : eager) Give(entry, {*this});
}

void Container::Start() {
  BuildEager();
  hooks = std::make_unique<Hooks>();
  hooks->ticking = CastAll<ITickable>(Own(typeid(ITickable)));
  hooks->fixedTicking = CastAll<IFixedTickable>(Own(typeid(IFixedTickable)));
  hooks->lateTicking = CastAll<ILateTickable>(Own(typeid(ILateTickable)));
  CallAll(CastAll<IInitializable>(Own(typeid(IInitializable))), &IInitializable::Initialize);
}

void Container::Tick() {
  if (hooks) CallAll(hooks->ticking, &ITickable::Tick);
}
void Container::FixedTick() {
  if (hooks) CallAll(hooks->fixedTicking, &IFixedTickable::FixedTick);
}
void Container::LateTick() {
  if (hooks) CallAll(hooks->lateTicking, &ILateTickable::LateTick);
}

void Container::Dispose() {
  const std::shared_ptr<Container> self = weak_from_this().lock();  // the parent may hold the last pointer
  while (!children.empty()) children.back()->Dispose();
  if (std::exchange(hooks, nullptr)) CallAll(CastAll<IDisposable>(Own(typeid(IDisposable))), &IDisposable::Dispose);
  // Services look things up while they end, so their bindings go one by one, the last bound first.
  std::vector<std::shared_ptr<Entry>> all;
  for (const auto& [contract, list] : entries) all.insert(all.end(), list.begin(), list.end());
  std::ranges::sort(all, std::greater(), [](const auto& entry) { return entry->order; });
  for (const auto& entry : all) entry->kept.reset();
  all.clear();
  entries.clear();
  if (Container* above = std::exchange(parent, nullptr))
    std::erase_if(above->children, [this](const auto& child) { return child.get() == this; });
}

}  // namespace lumora
