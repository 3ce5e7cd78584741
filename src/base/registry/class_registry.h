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

// All reflected classes and enums, in registration order. Each room registers its own in one function, which `Include`
// runs at most once.
class ClassRegistry {
public:
    static ClassRegistry& Get();

    using RoomFunction = void (*)(ClassRegistry& classes);
    void Include(RoomFunction describeRoom);

    // `Add<Transform, Component>("Engine.Transform")` returns a builder; see class_builder.h.
    template <class T, class Base = void>
    ClassBuilder<T> Add(std::string_view fullName);
    template <class E>
    void AddEnumeration(std::string_view fullName, std::initializer_list<std::pair<std::string_view, E>> members);
    void AddEnumeration(ClassSlot& slot, Enumeration enumeration);

    const Class* Find(std::string_view fullOrShortName) const;  // an ambiguous short name finds the first class
    const Class& Get(std::string_view fullOrShortName) const;   // throws MissingKeyException
    const Enumeration* FindEnumeration(std::string_view fullOrShortName) const;
    std::span<const Class* const> Classes() const;
    bool HasNamespace(std::string_view name) const;  // true if it contains a class or enum

    // Looks up by dynamic type. An unregistered class yields its nearest registered base.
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
