#pragma once

#include <memory>
#include <unordered_map>

#include "base/value/value.h"

namespace rail {
struct Type;
}

namespace rail::engine {

class GameObject;

// Copies an object with all below it: flags, and the stored members of all components. Links
// between the copied ones lead to the copies afterwards, all others to where they led.
class TreeCopy {
public:
    std::unique_ptr<GameObject> Copy(const GameObject& original);  // sleeps until someone gives it a place

private:
    std::unique_ptr<GameObject> CopyObjects(const GameObject& original);
    void CopyFields(const GameObject& original);
    void CopyFields(const Object& original, Object& copy, const Class& type);
    Value Relink(Value value, const Type& type) const;

    std::unordered_map<const Object*, Object*> _copies;
};

}  // namespace rail::engine
