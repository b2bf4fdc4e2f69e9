#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeindex>
#include <typeinfo>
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
  const std::type_info* filling = nullptr;  // the target, when there really is one: for the texts of errors

  template <class T>
  bool AskerIs() const {
    return asker && dynamic_cast<T*>(asker->object) != nullptr;
  }
};

// Hooks. A started container calls them on whatever is bound to these contracts, in itself or in any Child() below it:
//
// - Start() builds what is Eager, then what is bound to a hook, then calls Initialize. The ticks come with every frame.
// - Each goes in the order in which the bindings were made, whichever container they stand in. Dispose goes backwards,
//   when the binding's container ends: after the scopes below it have ended, and while all services still stand.
// - An object that is bound to one hook several times is called once, at the first of its places.
// - What is bound after the start is built and initialised before the next round of ticks. What is unbound hears
//   nothing from that moment on, not even Dispose.
// - A hook that throws is logged. So is an object that cannot be built, once, and the others go on without it.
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
  std::string name;
};

// Every installer and every Inject() compiles what follows. So a class costs a few plain functions and a table of them,
// and all the rest happens in container.cpp, which knows no types.
namespace erased {

using Any = std::shared_ptr<void>;
struct Entry;
using Upcast = void* (*)(void*);

template <class From, class To>
void* CastUp(void* object) {
  To* const contract = static_cast<From*>(object);
  return contract;
}
template <class T>
std::shared_ptr<T> Cast(Any&& any) {
  T* const object = static_cast<T*>(any.get());
  return {std::move(any), object};
}

struct Type {
  const std::type_info* info = &typeid(void);
  std::string_view fullName;  // empty unless the class names itself
};
template <class T>
constexpr Type TypeOf() {
  if constexpr (detail::Named<T>) {
    return {&typeid(T), T::FullName.text};
  } else {
    return {&typeid(T), {}};
  }
}
template <class T>
inline constexpr Type typeOf = TypeOf<T>();

// Takes over an object that was made with new.
Any Own(void* object, void (*destroy)(void*));
template <class T>
void Delete(void* object) {
  std::default_delete<T>()(static_cast<T*>(object));
}
template <class T>
Any Own(T* object) {
  if constexpr (requires { object->weak_from_this(); }) {
    return std::shared_ptr<T>(object);
  } else {
    return Own(object, Delete<T>);
  }
}

template <class C>
Any New() {
  return Own(new C());
}
template <class C>
void Fill(C& object, const Request& asker);
template <class C>
void FillAny(void* object, const Request& asker) {
  Fill(*static_cast<C*>(object), asker);
}

// How to build a class.
struct Recipe {
  Type type;
  Any (*make)();
  void (*fill)(void* object, const Request& asker);
};
template <class C>
inline constexpr Recipe recipeOf{TypeOf<C>(), New<C>, FillAny<C>};

// The words of Container::Binding.
class Binding {
 protected:
  explicit Binding(Entry& entry) : entry(&entry) {}
  void To(const Recipe& recipe, Upcast upcast);
  void Instance(const Type& type, const std::type_info& concrete, Any&& object);
  void From(const Type& type, Upcast upcast, Container& other, std::string_view id);
  void By(const Type& type, Any&& maker, Any (*call)(void* maker, const Request&));
  void Single();
  void Eager();
  void Inherited();
  void Into(const std::type_info& target);
  void When(std::function<bool(const Request&)>&& condition);

 private:
  Entry* entry;
};

}  // namespace erased

class Container : public std::enable_shared_from_this<Container> {
 public:
  template <class I>
  class Binding;

  static std::shared_ptr<Container> New();
  Container();
  ~Container();  // disposes it
  // A container inside this one, which owns it until the child is disposed. It starts and ticks with this one.
  std::shared_ptr<Container> Child();
  // The same with a life of its own, as a scene has: whoever asks for it starts it and lets it tick.
  std::shared_ptr<Container> Scope();
  Container* Parent() const { return parent; }
  // A pointer for services that this container owns: it does not keep the container alive in turn.
  std::shared_ptr<Container> Unowned();

  // --- who provides what
  template <class I>
  Binding<I> Bind(std::string_view id = "") {
    return Binding<I>(Add(typeid(I), id));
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
    Remove(typeid(I), "", &typeid(C));
  }

  // --- asking. When building fails, the container keeps neither the half-built object nor any that was given it.
  template <class I>
  std::shared_ptr<I> Find(std::string_view id = "") {
    return erased::Cast<I>(FindFor({*this}, typeid(I), id));
  }
  template <class I>
  std::shared_ptr<I> Get(std::string_view id = "") {  // throws ContainerError
    return erased::Cast<I>(GetFor({*this}, erased::typeOf<I>, id));
  }
  template <class I>
  bool Has(std::string_view id = "") const {
    return HasFor(typeid(I), id);
  }
  // All matches of this container in the order of binding, then those of its parents.
  template <class I>
  std::vector<std::shared_ptr<I>> All() {
    return AllAs<I>({*this});
  }
  // All matches as if for a member of a T, bindings limited to T included.
  template <class I, class T>
  std::vector<std::shared_ptr<I>> AllInto() {
    return AllAs<I>({*this, typeid(T)});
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
    erased::Fill(object, {*this});
  }

  // --- life, of a container from New() or Scope() together with its children; see the hooks above
  void Start();       // call it when all bindings stand
  void BuildEager();  // the first step of it, for those who have work in between
  void Tick();
  void FixedTick();
  void LateTick();
  void Dispose();  // ends any container and all below it: disposes, then lets go of everything

  // --- the same questions on somebody's behalf
  using Any = erased::Any;
  Any FindFor(const Request& request, std::type_index contract, std::string_view id);
  Any GetFor(const Request& request, const erased::Type& contract, std::string_view id);
  // `wanted` chooses by class, before anything is built.
  std::vector<Any> AllFor(const Request& request, std::type_index contract,
                          const std::function<bool(std::type_index)>& wanted);
  std::vector<Any> AllFor(const Request& request, std::type_index contract);
  std::vector<BoundClass> ClassesFor(const Request& request, std::type_index contract);
  template <class C>
  std::shared_ptr<C> MakeFor(const Request& request) {
    return erased::Cast<C>(Build(erased::recipeOf<C>, request));
  }

 private:
  friend class Injector;
  struct State;
  using Entries = std::vector<std::shared_ptr<erased::Entry>>;

  template <class I>
  std::vector<std::shared_ptr<I>> AllAs(const Request& request) {
    std::vector<Any> all = AllFor(request, typeid(I));
    std::vector<std::shared_ptr<I>> result(all.size());
    for (size_t i = 0; i < all.size(); ++i) result[i] = erased::Cast<I>(std::move(all[i]));
    return result;
  }
  static Any Build(const erased::Recipe& recipe, const Request& request);
  erased::Entry& Add(const std::type_info& contract, std::string_view id);
  void Remove(const std::type_info& contract, std::string_view id, const std::type_info* concrete);
  bool HasFor(const std::type_info& contract, std::string_view id) const;
  const Entries& Bound(std::type_index contract) const;
  static Any Give(const std::shared_ptr<erased::Entry>& entry, const Request& request);
  std::shared_ptr<erased::Entry> OwnCopy(const std::shared_ptr<erased::Entry>& inherited);

  Container& Leader();  // which starts and ticks this one
  void Gather(Entries& found, const std::function<bool(const erased::Entry&)>& wanted) const;
  Entries Hooked(const std::type_info& hook);
  std::shared_ptr<Container> CatchUp();
  void EndScopes();
  void LetGo();

  Container* parent = nullptr;
  const std::unique_ptr<State> state;
};

// What follows Bind<I>() in an installer. It is not for keeping.
template <class I>
class Container::Binding : erased::Binding {
  using Base = erased::Binding;

 public:
  explicit Binding(erased::Entry& entry) : Base(entry) {}

  template <class C>
  Binding& To() {
    return Base::To(erased::recipeOf<C>, erased::CastUp<C, I>), *this;
  }
  Binding& ToSelf() { return To<I>(); }
  Binding& Instance(std::shared_ptr<I> object) {
    I* const given = object.get();
    return Base::Instance(erased::typeOf<I>, given ? typeid(*given) : typeid(I), std::move(object)), *this;
  }
  Binding& Value(I value) {
    return Base::Instance(erased::typeOf<I>, typeid(I), erased::Own(new I(std::move(value)))), *this;
  }
  // The answer of another container to the question for a C.
  template <class C>
  Binding& From(Container& other, std::string_view id = "") {
    return Base::From(erased::typeOf<C>, erased::CastUp<C, I>, other, id), *this;
  }
  template <class C>
  Binding& From(const std::shared_ptr<Container>& other, std::string_view id = "") {
    return From<C>(*other, id);
  }
  // Anything else: `make` takes the Request and answers a std::shared_ptr<I>. request.from is the container to build
  // with.
  template <class Maker>
  Binding& By(Maker make) {
    return Base::By(erased::typeOf<I>, erased::Own(new Maker(std::move(make))), Call<Maker>), *this;
  }

  Binding& Single() { return Base::Single(), *this; }  // one for everybody, made when first asked for
  Binding& Eager() { return Base::Eager(), *this; }    // the same, made when the container starts
  // Children answer with it as if it were their own: they build it with their bindings, and each has its own Single.
  Binding& Inherited() { return Base::Inherited(), *this; }
  template <class T>
  Binding& Into() {  // only for members of a T
    return Base::Into(typeid(T)), *this;
  }
  Binding& When(std::function<bool(const Request&)> condition) { return Base::When(std::move(condition)), *this; }

 private:
  template <class Maker>
  static Any Call(void* make, const Request& request) {
    std::shared_ptr<I> made = (*static_cast<Maker*>(make))(request);
    return made;
  }
};

// Handed to a class's Inject(): fills its members one by one.
class Injector {
 public:
  explicit Injector(const Request& request) : request(request) {}

  template <class I>
  void operator()(std::shared_ptr<I>& member, std::string_view id = "") {  // throws ContainerError
    member = erased::Cast<I>(request.from.GetFor(request, erased::typeOf<I>, id));
  }
  // For services that need each other: only one of the two may own the other.
  template <class I>
  void operator()(std::weak_ptr<I>& member, std::string_view id = "") {
    member = erased::Cast<I>(request.from.GetFor(request, erased::typeOf<I>, id));
  }
  // The container that the object is made by.
  void operator()(std::shared_ptr<Container>& member);
  // Keeps the member as it is when nothing is bound.
  template <class I>
  void Optional(std::shared_ptr<I>& member, std::string_view id = "") {
    if (auto found = request.from.FindFor(request, typeid(I), id)) member = erased::Cast<I>(std::move(found));
  }
  template <class I>
  void Optional(std::weak_ptr<I>& member) {
    if (auto found = request.from.FindFor(request, typeid(I), "")) member = erased::Cast<I>(std::move(found));
  }
  void Optional(std::string& member, std::string_view id);
  template <class I>
  void All(std::vector<std::shared_ptr<I>>& members) {
    members = request.from.AllAs<I>(request);
  }

  const Request& request;
};

template <class C>
void erased::Fill(C& object, const Request& asker) {
  if constexpr (requires(Injector & needs) { object.Inject(needs); }) {
    Injected* known = nullptr;
    if constexpr (std::derived_from<C, Injected>) {
      known = &object;
    } else if constexpr (std::is_polymorphic_v<C>) {
      known = dynamic_cast<Injected*>(&object);
    }
    const Request request{asker.from, typeid(object), known, &asker, &typeid(object)};
    Injector needs(request);
    object.Inject(needs);
  }
}

}  // namespace lumora
