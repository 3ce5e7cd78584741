#pragma once

#include <typeinfo>

namespace rail {

class Class;
class Enumeration;

// Points to a C++ type's reflection data once it is registered. The indirection lets members refer to types that are
// registered later.
struct ClassSlot {
    const char* cppName;
    const Class* described = nullptr;
    const Enumeration* enumeration = nullptr;
};

template <class T>
inline ClassSlot slotOf{.cppName = typeid(T).name()};

}  // namespace rail
