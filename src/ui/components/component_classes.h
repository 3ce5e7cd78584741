#pragma once

#include "base/registry/class_builder.h"

namespace rail::ui {

void DescribeComponents(ClassRegistry& classes);

// The parts of the above.
void DescribeControlComponents(ClassRegistry& classes);
void DescribeTextComponents(ClassRegistry& classes);
void DescribeFigureComponents(ClassRegistry& classes);

// Makes a property of a getter that isn't const because it initializes its component on first use.
template <auto getter>
struct LazyGetter;

template <class C, class R, R (C::*getter)()>
struct LazyGetter<getter> {
    static R Get(const C& component) { return (const_cast<C&>(component).*getter)(); }
};

template <auto getter>
inline constexpr auto GetLazily = &LazyGetter<getter>::Get;

// Picks one overload of a method.
template <class... A, class C, class R>
constexpr auto Taking(R (C::*method)(A...)) {
    return method;
}

}  // namespace rail::ui
