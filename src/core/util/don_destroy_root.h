#pragma once

#include <string_view>

namespace rail {

namespace engine {
class GameObject;
}

// Gathers what must survive scene changes under one object.
class DonDestroyRoot {
public:
    static void AddChild(engine::GameObject& go);
    static void Add(std::string_view path, engine::GameObject& go);  // in a group of that name
};

}  // namespace rail
