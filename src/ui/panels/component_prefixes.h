#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace rail::engine {
class GameObject;
}

namespace rail::ui {

class UIBase;

// The passes over a panel that find components by their objects' names.
enum PrefixPass : std::uint8_t {
    DefaultResPass = 1,  // at every opening
    // These run only with the older binding, or when a hot patch asks for them.
    BindPass = 2,
    ReleasePass = 4,
    ClearPass = 8,
};

// An object named "Img_Icon" is expected to carry the component of the prefix "Img".
struct ComponentPrefix {
    std::string_view prefix;
    std::string_view className;  // as registered, since some live on higher floors
    std::uint8_t passes;
};

std::span<const ComponentPrefix> ComponentPrefixes();

// Returns null if the object has no known prefix, its prefix takes no part in the pass, or the component is missing.
UIBase* FindByPrefix(const engine::GameObject& object, PrefixPass pass);

// For the older binding: the component that calls Lua, going by the start of the object's name.
struct ScriptCaller {
    UIBase* component = nullptr;
    bool isGuided = false;
};
ScriptCaller FindScriptCaller(const engine::GameObject& object);

}  // namespace rail::ui
