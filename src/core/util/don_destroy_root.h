#pragma once

#include <string_view>

namespace rail {

namespace engine {
class GameObject;
}

// A common parent for objects that survive scene changes.
class DonDestroyRoot {
public:
    static void AddChild(engine::GameObject& go);
    static void Add(std::string_view path, engine::GameObject& go);  // `path` names the group
};

}  // namespace rail
