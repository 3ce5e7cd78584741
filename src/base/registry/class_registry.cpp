/*
 * Stores the reflected classes and enums and finds them by full name, short name or C++ type. A
 * builder adds an empty class here and then appends fields, methods and constructors to it. The
 * indexes point into deques, whose elements keep their addresses as more are added. Adding a class
 * or enum takes the lock exclusively, and the lookups by name and type share it. Lookups by type
 * first try a per-thread cache, which a generation counter makes stale when a class is added.
 */
#include "base/registry/class_registry.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <deque>
#include <mutex>
#include <shared_mutex>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "base/registry/type_name.h"
#include "base/registry/value_class.h"
#include "base/text/format.h"
#include "base/text/similar_name.h"

namespace rail {

struct ClassRegistry::Contents {
    mutable std::shared_mutex lock;  // worker threads look classes up too
    std::vector<RoomFunction> rooms;
    // Has to keep addresses on growth: builders, slots, the maps below and derived classes hold
    // pointers or references to the elements. A vector would leave them dangling.
    std::deque<Class> classes;
    std::vector<const Class*> order;
    std::deque<Enumeration> enumerations;
    // The keys are taken from the class entries, not from the names that callers pass in.
    std::unordered_map<std::string_view, const Class*> byName;
    std::unordered_map<std::string_view, const Class*> byShortName;  // the first class with each name
    std::unordered_map<std::string_view, const Enumeration*> enumerationsByName;
    std::unordered_map<std::type_index, const Class*> byType;
    // Starts at 1, while an unused cache entry has generation 0 and so can't match.
    std::atomic<std::uint32_t> generation{1};  // of `byType`; a change invalidates per-thread caches
};

namespace {

// Gives the part after the last dot: in "Engine.Transform" the dot is at 6, so the result starts
// at 7 and is "Transform". Without a dot, `rfind` returns `npos`, adding 1 wraps to 0, and the
// whole name is the result.
std::string_view ShortNameOf(std::string_view fullName) { return fullName.substr(fullName.rfind('.') + 1); }

// Usable only if both `type` and `generation` match the request. The defaults describe an unused
// entry.
struct CachedLookup {
    const std::type_info* type = nullptr;
    const Class* described = nullptr;
    std::uint32_t generation = 0;
};

}  // namespace

ClassRegistry::ClassRegistry() : _contents(std::make_unique<Contents>()) {}
ClassRegistry::~ClassRegistry() = default;

// The registry is built first and the roots are added afterwards, by the initializer of a second
// static. Code that runs inside that initializer has to use the reference it is given, since
// calling `Get` from there would re-enter the unfinished initialization.
ClassRegistry& ClassRegistry::Get() {
    static ClassRegistry registry;
    static const bool hasRoots = [] {
        // Comes first, because classes added later without a base take their default from the slot
        // that this fills.
        registry.Add<Object>("System.Object");
        DescribeValueClasses(registry);
        return true;
    }();
    static_cast<void>(hasRoots);
    return registry;
}

void ClassRegistry::Include(RoomFunction describeRoom) {
    if (std::ranges::find(_contents->rooms, describeRoom) != _contents->rooms.end()) return;
    // Noted before the call, so a room that includes itself again, directly or through another
    // room, returns early instead of registering its classes twice. The lock must not be held
    // across the call, because `AddClass` takes it.
    _contents->rooms.push_back(describeRoom);
    describeRoom(*this);
}

// Checks the name before it changes anything, so a duplicate leaves the registry as it was. Short
// names may repeat.
Class& ClassRegistry::AddClass(std::string_view fullName, const std::type_info& type) {
    const std::unique_lock guard(_contents->lock);
    if (_contents->byName.contains(fullName)) {
        throw DuplicateKeyException("the class " + std::string(fullName) + " is registered twice");
    }
    Class& added = _contents->classes.emplace_back();
    added._name = fullName;
    added._shortName = ShortNameOf(added._name);
    _contents->order.push_back(&added);
    _contents->byName.emplace(added._name, &added);
    _contents->byShortName.try_emplace(added._shortName, &added);
    // Assigns rather than inserts: if one C++ type is registered under two names, lookups by type
    // find the later class.
    _contents->byType[type] = &added;
    // Drops cached results that may now be too general. If an unregistered class was cached with
    // its base and is then registered itself, the old answer would otherwise persist.
    ++_contents->generation;
    return added;
}

// The description moves into the deque before the maps are filled, since their keys are views of
// the stored name. If a full name is already taken, the map keeps its earlier entry, while the
// slot points to the new description.
void ClassRegistry::AddEnumeration(ClassSlot& slot, Enumeration enumeration) {
    const std::unique_lock guard(_contents->lock);
    const Enumeration& added = _contents->enumerations.emplace_back(std::move(enumeration));
    _contents->enumerationsByName.emplace(added.name, &added);
    // Short and full names share one map, and a short name never replaces an entry that is already
    // there.
    _contents->enumerationsByName.try_emplace(ShortNameOf(added.name), &added);
    slot.enumeration = &added;
}

const Class* ClassRegistry::Find(std::string_view fullOrShortName) const {
    const std::shared_lock guard(_contents->lock);
    // Full names are tried first, so a class whose full name matches wins over one that merely has
    // that short name.
    for (const auto* names : {&_contents->byName, &_contents->byShortName}) {
        if (const auto found = names->find(fullOrShortName); found != names->end()) return found->second;
    }
    return nullptr;
}

const Class& ClassRegistry::Get(std::string_view fullOrShortName) const {
    const Class* found = Find(fullOrShortName);
    if (found != nullptr) return *found;
    std::vector<std::string_view> names;
    // Offers both forms of each name as suggestions, since the lookup accepts both.
    for (const Class* known : Classes()) names.insert(names.end(), {known->Name(), known->ShortName()});
    throw MissingKeyException(Format("there is no class {0}{1}", fullOrShortName, DidYouMean(fullOrShortName, names)));
}

const Enumeration* ClassRegistry::FindEnumeration(std::string_view fullOrShortName) const {
    const std::shared_lock guard(_contents->lock);
    const auto found = _contents->enumerationsByName.find(fullOrShortName);
    return found == _contents->enumerationsByName.end() ? nullptr : found->second;
}

bool ClassRegistry::HasNamespace(std::string_view name) const {
    const std::shared_lock guard(_contents->lock);
    // Requires a dot right after the name. "Engine" contains "Engine.Transform", where character 6
    // is a dot, but "Eng" does not, as character 3 is "i". The size test comes first to keep the
    // index in range.
    const auto liesInIt = [name](const auto& described) {
        const std::string_view fullName = described.first;
        return fullName.size() > name.size() && fullName[name.size()] == '.' && fullName.starts_with(name);
    };
    return std::ranges::any_of(_contents->byName, liesInIt) ||
           std::ranges::any_of(_contents->enumerationsByName, liesInIt);
}

// Views the live list, so the span must not be kept while further classes are registered.
std::span<const Class* const> ClassRegistry::Classes() const { return _contents->order; }

const Class& ClassRegistry::ClassOf(const std::type_info& type) {
    thread_local std::array<CachedLookup, 256> shortCuts;
    // Picks one of 256 entries by the address of the type info: 0x1230 / 16 is 291, and 291 % 256
    // is 35. Types that share an entry simply overwrite each other.
    CachedLookup& shortCut = shortCuts[reinterpret_cast<std::uintptr_t>(&type) / 16 % shortCuts.size()];
    // Read before the search. If a class is added in between, the result is stored under the old
    // generation and is not reused.
    const std::uint32_t generation = _contents->generation.load(std::memory_order_acquire);
    if (shortCut.type == &type && shortCut.generation == generation) return *shortCut.described;

    const std::shared_lock guard(_contents->lock);
    // Walks from the type through its first bases up to one that is registered. The result is
    // cached under the type asked for, so the walk isn't repeated for it until a class is added.
    for (const std::type_info* nearest = &type; nearest != nullptr; nearest = FirstBaseOf(*nearest)) {
        const auto found = _contents->byType.find(*nearest);
        if (found == _contents->byType.end()) continue;
        shortCut = {.type = &type, .described = found->second, .generation = generation};
        return *found->second;
    }
    throw MissingKeyException(ReadableTypeName(type.name()) + " has no registered base class");
}

Class& ClassBuilderBase::AddClass(ClassRegistry& classes, std::string_view fullName, const std::type_info& type,
                                  ClassSlot& slot, const ClassSlot* base, Kind kind) {
    // Still null while `Object` itself is being registered, which leaves the root without a base.
    const Class* root = slotOf<Object>.described;
    Class& added = classes.AddClass(fullName, type);
    added._isStruct = kind == Kind::Struct;
    // A given base has to be registered already, as `ClassIn` throws for an empty slot.
    added._base = base != nullptr ? &ClassIn(*base) : added._isStruct ? nullptr : root;
    slot.described = &added;
    return added;
}

void ClassBuilderBase::AddField(std::string_view name, const Type& type, std::ptrdiff_t offset, bool isReadOnly,
                                Scope scope) {
    Field& field = _class._ownedFields.emplace_back();
    field.name = name;
    field.owner = &_class;
    field.type = &type;
    field.offset = offset;
    field.isReadOnly = isReadOnly;
    field.isStatic = scope == Scope::Static;
    // Writable instance fields are stored by default. `AddProperty` undoes this for properties.
    field.isStored = !isReadOnly && !field.isStatic;
    // Both lists point into `_ownedFields`, so that container has to keep its elements in place as
    // it grows.
    _class._fields.push_back(&field);
    // A second field of the same name takes over the name entry, while `_fields` lists both.
    _class._byName[field.name].field = &field;
}

// Adds a field with a dummy offset of 0 and then fills in the accessors. `back()` is that field,
// since nothing is added in between.
void ClassBuilderBase::AddProperty(std::string_view name, const Type& type, const Signature* getter,
                                   const MethodBody& get, const Signature* setter, const MethodBody& set, Scope scope) {
    AddField(name, type, 0, setter == nullptr, scope);
    Field& field = _class._ownedFields.back();
    // `AddField` has marked a writable instance property as stored. It counts as stored only if
    // `StoreLast` says so afterwards.
    field.isStored = false;
    field.getter = getter;
    field.getterBody = get;
    field.setter = setter;
    field.setterBody = set;
}

void ClassBuilderBase::AddMethod(std::string_view name, const Signature& signature, const MethodBody& body,
                                 std::initializer_list<Value> defaults, Scope scope) {
    Method& method = _class._ownedMethods.emplace_back(Method{.name = std::string(name),
                                                              .owner = &_class,
                                                              .signature = &signature,
                                                              .body = body,
                                                              .defaults = defaults,
                                                              .isStatic = scope == Scope::Static});
    _class._methods.push_back(&method);
    // Overloads gather under one name in registration order.
    _class._byName[method.name].methods.push_back(&method);
}

// Named after the class and marked static, because there is no object to call it on yet. It enters
// `_constructors` alone, so the class's list of methods and its index by name don't show it.
void ClassBuilderBase::AddConstructor(const Signature& signature, const MethodBody& body,
                                      std::initializer_list<Value> defaults) {
    const Method& constructor = _class._ownedMethods.emplace_back(Method{.name = std::string(_class.ShortName()),
                                                                         .owner = &_class,
                                                                         .signature = &signature,
                                                                         .body = body,
                                                                         .defaults = defaults,
                                                                         .isStatic = true});
    _class._constructors.push_back(&constructor);
}

}  // namespace rail
