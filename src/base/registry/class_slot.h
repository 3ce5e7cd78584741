#pragma once

#include <typeinfo>

namespace rail {

class Class;
class Enumeration;

// Where the description of a C++ type is found once a room has registered it. Members may name
// types that are described later or by another room.
struct ClassSlot {
    const char* cppName;
    const Class* described = nullptr;
    const Enumeration* enumeration = nullptr;
};

template <class T>
inline ClassSlot slotOf{.cppName = typeid(T).name()};

}  // namespace rail
