#include "engine/services/container.h"

#include <algorithm>
#include <atomic>
#include <unordered_map>
#include <utility>

#include "base/log.h"

namespace lumora {

// One binding.
struct erased::Entry {
  // What an installer said.
  struct Terms {
    const std::type_info* contract = nullptr;
    std::string id;
    Type concrete;
    const Recipe* recipe = nullptr;  // either this and the upcast,
    Upcast upcast = nullptr;
    std::function<Any(const Request&)> make;  // or this
    const std::type_info* into = nullptr;
    std::function<bool(const Request&)> condition;
    bool single = false, inherited = false, eager = false;
  } terms;

  Container* home = nullptr;  // null once it is unbound
  long order = 0;
  int making = 0;  // how often it is being made right now
  Any kept;
  int restsOn = 0;  // see Attempt

  bool triedEager = false, triedHook = false;
  bool called = false;  // of the hooks that come once
  Any hooked;           // on which its hook is called

  bool IsConditional() const { return terms.into || terms.condition; }
  bool Answers(const Request& request, std::string_view id) const {
    return terms.id == id && (!terms.into || request.target == *terms.into) &&
           (!terms.condition || terms.condition(request));
  }
};

struct Container::State {
  std::unordered_map<std::type_index, Entries> entries;
  std::vector<std::shared_ptr<Container>> children;
  // Its own copies of the Singles that it inherits, each behind the binding that it comes from.
  std::vector<std::pair<std::weak_ptr<erased::Entry>, std::shared_ptr<erased::Entry>>> copies;
  bool follows = false;  // it is a Child()

  // Of a leader. A round of ticks holds on to its list, since a tick may change the bindings.
  bool started = false, changed = false;
  std::shared_ptr<const Entries> ticking, fixedTicking, lateTicking;
};

namespace {

using erased::Any;
using erased::Entry;

// The making of one binding's object. A Single is handed out before its needs are filled, so that two services may need
// each other. Whatever gets it then rests on that attempt, and is forgotten with it if it fails. The other Singles made
// on the way are sound, and stay: they may have subscribed or put objects into the scene.
class Attempt {
 public:
  explicit Attempt(std::shared_ptr<Entry> made)
      : entry(std::move(made)), outer(std::exchange(current, this)), level(outer ? outer->level + 1 : 1) {
    ++entry->making;
  }
  Attempt(const Attempt&) = delete;
  ~Attempt() {
    --entry->making;
    current = outer;
    if (unfinished) Forget(*entry);
    for (const auto& made : unsure) Forget(*made);
  }

  // Whoever is being made gets this binding's kept object.
  static void Uses(const Entry& entry) {
    if (entry.restsOn && current) current->RestOn(entry.restsOn);
  }
  void KeepUnfinished(const Any& object) {
    entry->kept = object;
    entry->restsOn = level;
    unfinished = true;
  }
  void Succeed(const Any& object) {
    if (entry->terms.single) entry->kept = object;
    unfinished = false;
    const int open = restsOn < level ? restsOn : 0;
    if (open && entry->terms.single) unsure.push_back(entry);
    entry->restsOn = 0;
    for (auto& made : unsure) {
      made->restsOn = open;
      if (open) outer->unsure.push_back(std::move(made));
    }
    unsure.clear();
    if (open) outer->RestOn(open);
  }

 private:
  static void Forget(Entry& entry) {
    entry.restsOn = 0;
    entry.kept = nullptr;
  }
  void RestOn(int other) { restsOn = restsOn ? std::min(restsOn, other) : other; }

  static inline thread_local Attempt* current = nullptr;
  const std::shared_ptr<Entry> entry;  // it may be unbound meanwhile
  Attempt* const outer;
  const int level;
  int restsOn = 0;  // level of the outermost attempt whose unfinished object this one has got, or 0
  bool unfinished = false;
  std::vector<std::shared_ptr<Entry>> unsure;  // Singles made on the way that rest on an open attempt
};

std::string NameOfType(const erased::Type& type) {
  return type.fullName.empty() ? TypeName(*type.info) : std::string(type.fullName);
}

std::string AskedBy(const Request& request) {
  std::string text;
  for (const Request* asker = &request; asker; asker = asker->asker)
    if (asker->filling) text += (text.empty() ? ", needed by " : " for ") + TypeName(*asker->filling);
  return text;
}

long NextBindingOrder() {
  static std::atomic<long> bound = 0;
  return bound.fetch_add(1, std::memory_order_relaxed);
}

void SortByBinding(std::vector<std::shared_ptr<Entry>>& entries) {
  std::ranges::sort(entries, {}, [](const auto& entry) { return entry->order; });
}

template <class Hook>
void CallHook(const Entry& entry, void (Hook::*hook)()) {
  if (const Any object = entry.hooked) log::Guarded([&] { (static_cast<Hook*>(object.get())->*hook)(); });
}

// `all` are the bindings of that hook, some of which may give the same object.
template <class Hook>
void CallHookOnce(Entry& entry, const std::vector<std::shared_ptr<Entry>>& all, void (Hook::*hook)()) {
  bool due = true;
  for (const auto& other : all)
    if (other->hooked == entry.hooked && std::exchange(other->called, true)) due = false;
  if (due) CallHook(entry, hook);
}

std::shared_ptr<const std::vector<std::shared_ptr<Entry>>> EachObjectOnce(std::vector<std::shared_ptr<Entry>> all) {
  std::vector<std::shared_ptr<Entry>> first;
  for (auto& entry : all)
    if (std::ranges::none_of(first, [&](const auto& other) { return other->hooked == entry->hooked; }))
      first.push_back(std::move(entry));
  return std::make_shared<const std::vector<std::shared_ptr<Entry>>>(std::move(first));
}

template <class Hook>
void TickRound(const std::shared_ptr<const std::vector<std::shared_ptr<Entry>>> list, void (Hook::*hook)()) {
  if (!list) return;
  for (const auto& entry : *list) CallHook(*entry, hook);
}

}  // namespace

// --- the words of a binding

Any erased::Own(void* object, void (*destroy)(void*)) { return {object, destroy}; }

void erased::Binding::To(const Recipe& recipe, Upcast upcast) {
  entry->terms.concrete = recipe.type;
  entry->terms.recipe = &recipe;
  entry->terms.upcast = upcast;
}

void erased::Binding::Instance(const Type& type, const std::type_info& concrete, Any&& object) {
  entry->terms.concrete = concrete == *type.info ? type : Type{&concrete, {}};
  entry->terms.make = [object = std::move(object)](const Request&) { return object; };
}

void erased::Binding::From(const Type& type, Upcast upcast, Container& other, std::string_view id) {
  entry->terms.concrete = type;
  entry->terms.make = [type, upcast, weak = other.weak_from_this(), id = std::string(id)](const Request&) -> Any {
    const auto container = weak.lock();
    if (!container) return nullptr;
    const Any object = container->GetFor({*container}, type, id);
    return {object, upcast(object.get())};
  };
}

void erased::Binding::By(const Type& type, Any&& maker, Any (*call)(void*, const Request&)) {
  entry->terms.concrete = type;
  entry->terms.make = [maker = std::move(maker), call](const Request& request) { return call(maker.get(), request); };
}

void erased::Binding::Single() { entry->terms.single = true; }
void erased::Binding::Eager() { entry->terms.eager = entry->terms.single = true; }
void erased::Binding::Inherited() { entry->terms.inherited = true; }
void erased::Binding::Into(const std::type_info& target) { entry->terms.into = &target; }
void erased::Binding::When(std::function<bool(const Request&)>&& condition) {
  entry->terms.condition = std::move(condition);
}

void Injector::operator()(std::shared_ptr<Container>& member) { member = request.from.Unowned(); }

void Injector::Optional(std::string& member, std::string_view id) {
  if (const Any found = request.from.FindFor(request, typeid(std::string), id))
    member = *static_cast<std::string*>(found.get());
}

// --- containers and their bindings

std::shared_ptr<Container> Container::New() { return std::make_shared<Container>(); }
Container::Container() : state(std::make_unique<State>()) {}
Container::~Container() { Dispose(); }

std::shared_ptr<Container> Container::Unowned() { return {std::shared_ptr<void>(), this}; }

std::shared_ptr<Container> Container::Scope() {
  auto scope = New();
  scope->parent = this;
  state->children.push_back(scope);
  return scope;
}

std::shared_ptr<Container> Container::Child() {
  auto child = Scope();
  child->state->follows = true;
  return child;
}

Entry& Container::Add(const std::type_info& contract, std::string_view id) {
  Entry& entry = *state->entries[contract].emplace_back(std::make_shared<Entry>());
  entry.terms.contract = &contract;
  entry.terms.id = id;
  entry.home = this;
  entry.order = NextBindingOrder();
  Leader().state->changed = true;
  return entry;
}

void Container::Remove(const std::type_info& contract, std::string_view id, const std::type_info* concrete) {
  const auto found = state->entries.find(contract);
  if (found == state->entries.end()) return;
  Entries gone;  // their objects end when the list is in order again
  std::erase_if(found->second, [&](const auto& entry) {
    const bool goes = concrete ? *entry->terms.concrete.info == *concrete : entry->terms.id == id;
    if (goes) gone.push_back(entry);
    return goes;
  });
  Leader().state->changed = true;
  for (const auto& entry : gone) {
    entry->home = nullptr;
    entry->hooked = nullptr;
  }
}

const Container::Entries& Container::Bound(std::type_index contract) const {
  static const Entries none;
  const auto found = state->entries.find(contract);
  return found == state->entries.end() ? none : found->second;
}

// --- asking

bool Container::HasFor(const std::type_info& contract, std::string_view id) const {
  for (const Container* container = this; container; container = container->parent)
    for (const auto& entry : container->Bound(contract))
      if (entry->terms.id == id && !entry->IsConditional()) return true;
  return false;
}

Any Container::Build(const erased::Recipe& recipe, const Request& request) {
  Any object = recipe.make();
  recipe.fill(object.get(), request);
  return object;
}

std::shared_ptr<Entry> Container::OwnCopy(const std::shared_ptr<Entry>& inherited) {
  for (const auto& [origin, copy] : state->copies)
    if (origin.lock() == inherited) return copy;
  auto copy = std::make_shared<Entry>();
  copy->terms = inherited->terms;
  copy->home = this;
  copy->order = NextBindingOrder();
  state->copies.emplace_back(inherited, copy);
  return copy;
}

Any Container::Give(const std::shared_ptr<Entry>& bound, const Request& request) {
  Entry& entry = *bound;
  const Entry::Terms& terms = entry.terms;
  if (terms.inherited && terms.single && entry.home != &request.from) return Give(request.from.OwnCopy(bound), request);
  if (entry.kept) {
    Attempt::Uses(entry);
    return entry.kept;
  }
  if (!terms.recipe && !terms.make)
    throw ContainerError("a binding says what it is for, but not what it gives" + AskedBy(request));
  if (entry.making > 50) throw ContainerError(NameOfType(terms.concrete) + " needs itself" + AskedBy(request));

  // A binding answers from the container it stands in, an inherited one from where the question came.
  const Request here{terms.inherited ? request.from : *entry.home, request.target, request.object, request.asker,
                     request.filling};
  Attempt attempt(bound);
  Any made;
  if (terms.recipe) {
    Any object = terms.recipe->make();
    void* const whole = object.get();
    made = Any(std::move(object), terms.upcast(whole));
    if (terms.single) attempt.KeepUnfinished(made);
    terms.recipe->fill(whole, here);
  } else {
    made = terms.make(here);
  }
  attempt.Succeed(made);
  return made;
}

Any Container::FindFor(const Request& request, std::type_index contract, std::string_view id) {
  for (Container* container = this; container; container = container->parent) {
    const std::shared_ptr<Entry>* match = nullptr;
    for (const auto& entry : container->Bound(contract))
      if (entry->Answers(request, id) && (!match || entry->IsConditional() || !(*match)->IsConditional()))
        match = &entry;
    if (match) return Give(*match, request);
  }
  return nullptr;
}

Any Container::GetFor(const Request& request, const erased::Type& contract, std::string_view id) {
  if (Any found = FindFor(request, *contract.info, id)) return found;
  throw ContainerError("nothing is bound to " + NameOfType(contract) +
                       (id.empty() ? "" : " \"" + std::string(id) + '"') + AskedBy(request));
}

std::vector<Any> Container::AllFor(const Request& request, std::type_index contract) {
  return AllFor(request, contract, {});
}

std::vector<Any> Container::AllFor(const Request& request, std::type_index contract,
                                   const std::function<bool(std::type_index)>& wanted) {
  std::vector<Any> all;
  for (Container* container = this; container; container = container->parent)
    for (const auto& entry : Entries(container->Bound(contract)))  // what is made may bind and unbind
      if (entry->home && entry->Answers(request, "") && (!wanted || wanted(*entry->terms.concrete.info)))
        all.push_back(Give(entry, request));
  return all;
}

std::vector<BoundClass> Container::ClassesFor(const Request& request, std::type_index contract) {
  std::vector<BoundClass> classes;
  for (Container* container = this; container; container = container->parent)
    for (const auto& entry : container->Bound(contract))
      if (entry->Answers(request, ""))
        classes.push_back({*entry->terms.concrete.info, NameOfType(entry->terms.concrete)});
  return classes;
}

// --- life

Container& Container::Leader() { return state->follows && parent ? parent->Leader() : *this; }

// Of this container and the children that follow it, in no order.
void Container::Gather(Entries& found, const std::function<bool(const Entry&)>& wanted) const {
  for (const auto& [contract, list] : state->entries)
    for (const auto& entry : list)
      if (wanted(*entry)) found.push_back(entry);
  for (const auto& child : state->children)
    if (child->state->follows) child->Gather(found, wanted);
}

// The bindings of a hook in their order, whatever their id, each with its object built.
Container::Entries Container::Hooked(const std::type_info& hook) {
  Entries found;
  Gather(found, [&](const Entry& entry) { return *entry.terms.contract == hook; });
  SortByBinding(found);
  for (const auto& entry : found) {
    if (!entry->home || std::exchange(entry->triedHook, true)) continue;
    log::Guarded([&] {
      Any object = Give(entry, {*entry->home});
      if (entry->home) entry->hooked = std::move(object);
    });
  }
  std::erase_if(found, [](const auto& entry) { return !entry->hooked; });
  return found;
}

void Container::BuildEager() {
  Entries eager;
  Gather(eager, [](const Entry& entry) { return entry.terms.eager; });
  SortByBinding(eager);
  for (const auto& entry : eager)
    if (entry->home && !std::exchange(entry->triedEager, true)) log::Guarded([&] { Give(entry, {*entry->home}); });
}

// Brings the hooks in line with the bindings, which they may change in turn. They may also drop the container, so the
// caller holds on to the answer.
std::shared_ptr<Container> Container::CatchUp() {
  std::shared_ptr<Container> self = weak_from_this().lock();
  while (state->started && std::exchange(state->changed, false)) {
    BuildEager();
    const Entries initializing = Hooked(typeid(IInitializable));
    state->ticking = EachObjectOnce(Hooked(typeid(ITickable)));
    state->fixedTicking = EachObjectOnce(Hooked(typeid(IFixedTickable)));
    state->lateTicking = EachObjectOnce(Hooked(typeid(ILateTickable)));
    Hooked(typeid(IDisposable));
    for (const auto& entry : initializing) CallHookOnce(*entry, initializing, &IInitializable::Initialize);
  }
  return self;
}

void Container::Start() {
  if (state->follows) throw ContainerError("a child starts with its parent; only a scope has a life of its own");
  state->started = state->changed = true;
  CatchUp();
}

void Container::Tick() {
  const auto self = CatchUp();
  TickRound(state->ticking, &ITickable::Tick);
}
void Container::FixedTick() {
  const auto self = CatchUp();
  TickRound(state->fixedTicking, &IFixedTickable::FixedTick);
}
void Container::LateTick() {
  const auto self = CatchUp();
  TickRound(state->lateTicking, &ILateTickable::LateTick);
}

void Container::Dispose() {
  const std::shared_ptr<Container> self = weak_from_this().lock();  // the parent may hold the last pointer
  EndScopes();
  if (Leader().state->started) {
    const Entries own = Hooked(typeid(IDisposable));
    Entries all;  // a parent may have bound the same object
    Leader().Gather(all, [](const Entry& entry) { return *entry.terms.contract == typeid(IDisposable); });
    for (auto entry = own.rbegin(); entry != own.rend(); ++entry) CallHookOnce(**entry, all, &IDisposable::Dispose);
  }
  LetGo();
}

void Container::EndScopes() {
  const auto children = state->children;
  for (auto child = children.rbegin(); child != children.rend(); ++child)
    (*child)->state->follows ? (*child)->EndScopes() : (*child)->Dispose();
}

void Container::LetGo() {
  state->started = false;
  state->ticking = state->fixedTicking = state->lateTicking = nullptr;

  // Services look things up while they end, so they go one by one, the last bound first, and the bindings after them.
  // Those of the children are among them, since a binding here may be the last to hold one.
  Entries all;
  Gather(all, [](const Entry&) { return true; });
  for (const auto& [origin, copy] : state->copies) all.push_back(copy);
  SortByBinding(all);
  for (auto entry = all.rbegin(); entry != all.rend(); ++entry) {
    (*entry)->hooked = nullptr;
    (*entry)->kept = nullptr;
  }
  std::erase_if(all, [this](const auto& entry) { return entry->home != this; });
  while (!state->children.empty()) std::shared_ptr(state->children.back())->LetGo();

  for (const auto& entry : all) entry->home = nullptr;
  state->entries.clear();
  state->copies.clear();
  while (!all.empty()) all.pop_back();

  Leader().state->changed = true;
  if (Container* above = std::exchange(parent, nullptr))
    std::erase_if(above->state->children, [this](const auto& child) { return child.get() == this; });
}

}  // namespace lumora
