#pragma once

#include <initializer_list>
#include <memory>
#include <span>
#include <string_view>
#include <typeinfo>
#include <utility>

#include "base/registry/class.h"

namespace rail {

template <class T>
class ClassBuilder;

// All described classes and enumerations, in the order of their description. Each room lists its
// own in one function; `Include` runs such a function once, however often it is asked.
class ClassRegistry {
public:
    static ClassRegistry& Get();

    using RoomFunction = void (*)(ClassRegistry& classes);
    void Include(RoomFunction describeRoom);

    // `Add<Transform, Component>("Engine.Transform")` answers a builder; see class_builder.h.
    template <class T, class Base = void>
    ClassBuilder<T> Add(std::string_view fullName);
    template <class E>
    void AddEnumeration(std::string_view fullName, std::initializer_list<std::pair<std::string_view, E>> members);
    void AddEnumeration(ClassSlot& slot, Enumeration enumeration);

    const Class* Find(std::string_view fullOrShortName) const;  // a short name finds the first class that has it
    const Class& Get(std::string_view fullOrShortName) const;   // throws MissingKey
    const Enumeration* FindEnumeration(std::string_view fullOrShortName) const;
    std::span<const Class* const> Classes() const;
    bool HasNamespace(std::string_view name) const;  // whether a class or enumeration lies in it

    // By run-time type; a class without a description gives that of its nearest described base.
    const Class& ClassOf(const std::type_info& type);

private:
    friend class ClassBuilderBase;

    ClassRegistry();
    ~ClassRegistry();
    Class& AddClass(std::string_view fullName, const std::type_info& type);

    struct Contents;
    std::unique_ptr<Contents> _contents;
};

}  // namespace rail
