#pragma once

#include <memory>
#include <unordered_map>

#include "base/value/value.h"

namespace rail {
struct Type;
}

namespace rail::engine {

class GameObject;

// Deep-copies an object hierarchy: flags and the stored members of all components. References within the hierarchy are
// redirected to the copies; others are unchanged.
class TreeCopy {
public:
    std::unique_ptr<GameObject> Copy(const GameObject& original);  // inactive until added to a parent or scene

private:
    std::unique_ptr<GameObject> CopyObjects(const GameObject& original);
    void CopyFields(const GameObject& original);
    void CopyFields(const Object& original, Object& copy, const Class& type);
    Value Relink(Value value, const Type& type) const;

    std::unordered_map<const Object*, Object*> _copies;
};

}  // namespace rail::engine
