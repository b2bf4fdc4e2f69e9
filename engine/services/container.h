#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/type_name.h"

// Who provides what. An installer binds contracts to the classes that fulfil them, and a class says what it needs:
//
//   module.Bind<LivesManager>().ToSelf().Single();
//   project.Rebind<ILivesManager>().From<LivesManager>(module).Single();
//   project.Bind<ICommand>().To<LoadLivesConfigCommand>().Into<PreloaderCommandSequence>();
//
//   void LivesManager::Inject(Injector& needs) {
//     needs(timeManager);                       // std::shared_ptr<ITimeManager>
//     needs(project, "ProjectContainer");       // bound under a name
//     needs.Optional(assetBundle, "asset_bundle");
//   }
//
// A container asks its parent for what it does not have. The nearest container with an answer gives it; there a binding
// with a condition that holds goes before one without, and the last one bound wins.
namespace lumora {

class Container;
class Injector;

// Something needed is bound nowhere, or needs itself.
struct ContainerError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Optional base of the classes that conditions of bindings ask about (see Request::AskerIs).
class Injected {
 public:
  virtual ~Injected() = default;
};

// One question to a container: which class is being filled, and on whose behalf that one is made.
struct Request {
  Container& from;  // where the question started
  std::type_index target = typeid(void);
  Injected* object = nullptr;  // what is being filled, when it derives from Injected
  const Request* asker = nullptr;
  const std::string* targetName = nullptr;

  template <class T>
  bool AskerIs() const {
    return asker && dynamic_cast<T*>(asker->object) != nullptr;
  }
  template <class T>
  bool TargetIs() const {
    return dynamic_cast<T*>(object) != nullptr;
  }
};

// A container calls these on whatever is bound to them, once it was started: Initialize in the order of the bindings,
// the others once a frame, Dispose when the container ends.
struct IInitializable {
  virtual ~IInitializable() = default;
  virtual void Initialize() = 0;
};
struct ITickable {
  virtual ~ITickable() = default;
  virtual void Tick() = 0;
};
struct IFixedTickable {
  virtual ~IFixedTickable() = default;
  virtual void FixedTick() = 0;
};
struct ILateTickable {
  virtual ~ILateTickable() = default;
  virtual void LateTick() = 0;
};
struct IDisposable {
  virtual ~IDisposable() = default;
  virtual void Dispose() = 0;
};

// Class of a binding, as ClassesInto answers it.
struct BoundClass {
  std::type_index type;
  const std::string* name;
};

class Container : public std::enable_shared_from_this<Container> {
 public:
  template <class I>
  class Binding;

  static std::shared_ptr<Container> New() { return std::make_shared<Container>(); }
  Container();
  ~Container();  // disposes it
  // A container inside this one, which owns it until the child is disposed.
  std::shared_ptr<Container> Child();
  Container* Parent() const { return parent; }
  // A pointer for services that this container owns: it does not keep the container alive in turn.
  std::shared_ptr<Container> Unowned() { return {std::shared_ptr<void>(), this}; }

  // --- who provides what
  template <class I>
  Binding<I> Bind(std::string_view id = "") {
    return Binding<I>(AddEntry(typeid(I), id));
  }
  template <class I>
  Binding<I> Rebind(std::string_view id = "") {
    Unbind<I>(id);
    return Bind<I>(id);
  }
  template <class I>
  void Unbind(std::string_view id = "") {
    Remove(typeid(I), id, nullptr);
  }
  // Only the bindings of this contract to this class, whatever their id.
  template <class I, class C>
  void UnbindTo() {
    const std::type_index concrete = typeid(C);
    Remove(typeid(I), "", &concrete);
  }

  // --- asking
  template <class I>
  std::shared_ptr<I> Find(std::string_view id = "") {
    return Cast<I>(FindFor({*this}, typeid(I), id));
  }
  template <class I>
  std::shared_ptr<I> Get(std::string_view id = "") {  // throws ContainerError
    return Cast<I>(GetFor({*this}, typeid(I), id, TypeName<I>()));
  }
  template <class I>
  bool Has(std::string_view id = "") const {
    return HasFor(typeid(I), id);
  }
  // All matches of this container in the order of binding, then those of its parents.
  template <class I>
  std::vector<std::shared_ptr<I>> All() {
    return CastAll<I>(AllFor({*this}, typeid(I)));
  }
  // All matches as if for a member of a T, bindings limited to T included.
  template <class I, class T>
  std::vector<std::shared_ptr<I>> AllInto() {
    return CastAll<I>(AllFor({*this, typeid(T)}, typeid(I)));
  }
  // The classes behind these matches, without building anything.
  template <class I, class T>
  std::vector<BoundClass> ClassesInto() {
    return ClassesFor({*this, typeid(T)}, typeid(I));
  }

  // --- building
  // A new object of a class, its needs filled. It need not be bound.
  template <class C>
  std::shared_ptr<C> Make() {
    return MakeFor<C>({*this});
  }
  // Fills the needs of an object that exists already.
  template <class C>
  void Inject(C& object) {
    Fill(object, {*this});
  }

  // --- life
  void Start();       // builds what is bound as Eager and initialises; call it when all bindings stand
  void BuildEager();  // the first half of it, for those who have work in between
  void Tick();
  void FixedTick();
  void LateTick();
  void Dispose();  // ends the container and its children: disposes, then lets go of everything

  // For the templates of this header and of Injector.
  using Any = std::shared_ptr<void>;
  struct Entry {
    std::type_index contract = typeid(void), concrete = typeid(void);
    const std::string* concreteName = nullptr;
    std::string id;
    std::function<Any(Entry&, const Request&)> make;
    std::function<bool(const Request&)> condition;
    bool single = false, inherited = false, eager = false;
    int depth = 0;  // how often it is being made right now
    long order = 0;
    Any kept;
  };
  Any FindFor(const Request& request, std::type_index contract, std::string_view id);
  Any GetFor(const Request& request, std::type_index contract, std::string_view id, const std::string& name);
  // `wanted` chooses by class, before anything is built.
  std::vector<Any> AllFor(const Request& request, std::type_index contract,
                          const std::function<bool(std::type_index)>& wanted = {});
  std::vector<BoundClass> ClassesFor(const Request& request, std::type_index contract);
  template <class C>
  std::shared_ptr<C> MakeFor(const Request& request) {
    auto object = std::make_shared<C>();
    Fill(*object, request);
    return object;
  }
  template <class C>
  static void Fill(C& object, const Request& asker);

 private:
  template <class I>
  static std::shared_ptr<I> Cast(Any any) {
    return std::static_pointer_cast<I>(std::move(any));
  }
  template <class I>
  static std::vector<std::shared_ptr<I>> CastAll(std::vector<Any> all) {
    std::vector<std::shared_ptr<I>> result;
    result.reserve(all.size());
    for (Any& any : all) result.push_back(Cast<I>(std::move(any)));
    return result;
  }
  std::shared_ptr<Entry> AddEntry(std::type_index contract, std::string_view id);
  void Remove(std::type_index contract, std::string_view id, const std::type_index* concrete);
  bool HasFor(std::type_index contract, std::string_view id) const;
  Any Give(const std::shared_ptr<Entry>& entry, const Request& request);
  std::vector<Any> Own(std::type_index contract);

  struct Hooks;
  Container* parent = nullptr;
  std::vector<std::shared_ptr<Container>> children;
  std::unordered_map<std::type_index, std::vector<std::shared_ptr<Entry>>> entries;
  long bound = 0;
  std::unique_ptr<Hooks> hooks;  // since it was started
};

// What follows Bind<I>() in an installer.
template <class I>
class Container::Binding {
 public:
  explicit Binding(std::shared_ptr<Entry> entry) : entry(std::move(entry)) {}

  template <class C>
  Binding& To() {
    Names<C>();
    entry->make = [](Entry& entry, const Request& request) -> Any {
      auto object = std::make_shared<C>();
      const std::shared_ptr<I> contract = object;
      // Kept before its needs are filled, so that two services may need each other.
      if (entry.single) entry.kept = contract;
      Fill(*object, request);
      return contract;
    };
    return *this;
  }
  Binding& ToSelf() { return To<I>(); }
  Binding& Instance(std::shared_ptr<I> object) {
    Names<I>();
    if constexpr (std::is_polymorphic_v<I>) {
      if (object) entry->concrete = typeid(*object);
    }
    entry->make = [object = std::move(object)](Entry&, const Request&) -> Any { return object; };
    return *this;
  }
  Binding& Value(I value) { return Instance(std::make_shared<I>(std::move(value))); }
  // The answer of another container to the question for a C.
  template <class C>
  Binding& From(const std::shared_ptr<Container>& other, std::string_view id = "") {
    Names<C>();
    entry->make = [weak = std::weak_ptr(other), id = std::string(id)](Entry&, const Request&) -> Any {
      const auto container = weak.lock();
      return container ? std::shared_ptr<I>(container->template Get<C>(id)) : nullptr;
    };
    return *this;
  }
  template <class C>
  Binding& From(Container& other, std::string_view id = "") {
    return From<C>(other.shared_from_this(), id);
  }
  // Anything else: request.from is the container to build with.
  Binding& By(std::function<std::shared_ptr<I>(const Request&)> make) {
    Names<I>();
    entry->make = [make = std::move(make)](Entry&, const Request& request) -> Any { return make(request); };
    return *this;
  }

  Binding& Single() { return entry->single = true, *this; }        // one for everybody, made when first asked for
  Binding& Eager() { return entry->eager = true, Single(); }       // the same, made when the container starts
  Binding& Inherited() { return entry->inherited = true, *this; }  // children answer with it as if it were their own
  template <class T>
  Binding& Into() {  // only for members of a T
    return When([](const Request& request) { return request.target == typeid(T); });
  }
  Binding& When(std::function<bool(const Request&)> condition) {
    entry->condition = std::move(condition);
    return *this;
  }

 private:
  template <class C>
  void Names() {
    entry->concrete = typeid(C);
    entry->concreteName = &TypeName<C>();
  }
  std::shared_ptr<Entry> entry;
};

// Handed to a class's Inject(): fills its members one by one.
class Injector {
 public:
  explicit Injector(const Request& request) : request(request) {}

  template <class I>
  void operator()(std::shared_ptr<I>& member, std::string_view id = "") {  // throws ContainerError
    member = std::static_pointer_cast<I>(request.from.GetFor(request, typeid(I), id, TypeName<I>()));
  }
  // For services that need each other: only one of the two may own the other.
  template <class I>
  void operator()(std::weak_ptr<I>& member, std::string_view id = "") {
    member = std::static_pointer_cast<I>(request.from.GetFor(request, typeid(I), id, TypeName<I>()));
  }
  // The container that the object is made by.
  void operator()(std::shared_ptr<Container>& member) { member = request.from.Unowned(); }
  // Keeps the member as it is when nothing is bound.
  template <class I>
  void Optional(std::shared_ptr<I>& member, std::string_view id = "") {
    if (auto found = request.from.FindFor(request, typeid(I), id)) member = std::static_pointer_cast<I>(found);
  }
  void Optional(std::string& member, std::string_view id) {
    if (auto found = request.from.FindFor(request, typeid(std::string), id))
      member = *static_cast<std::string*>(found.get());
  }
  template <class I>
  void All(std::vector<std::shared_ptr<I>>& members) {
    members.clear();
    for (auto& any : request.from.AllFor(request, typeid(I))) members.push_back(std::static_pointer_cast<I>(any));
  }

  const Request& request;
};

template <class C>
void Container::Fill(C& object, const Request& asker) {
  if constexpr (requires(Injector & needs) { object.Inject(needs); }) {
    Injected* known = nullptr;
    if constexpr (std::derived_from<C, Injected>) {
      known = &object;
    } else if constexpr (std::is_polymorphic_v<C>) {
      known = dynamic_cast<Injected*>(&object);
    }
    const std::string* name = &TypeName<C>();
    const Request request{asker.from, typeid(object), known, &asker, name};
    Injector needs(request);
    object.Inject(needs);
  }
}

}  // namespace lumora
