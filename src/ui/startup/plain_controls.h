#pragma once

#include <functional>
#include <string_view>

#include "base/text/string.h"

namespace rail::engine {
class Transform;
}

// The start-up screens run before Lua, so they work on the engine's own buttons and texts.
namespace rail::ui {

// These throw, naming the path, if the template lacks the object or its component.
engine::Transform& RequirePart(const engine::Transform& parent, std::string_view path);
void SetPartText(const engine::Transform& parent, std::string_view path, const String& text);
void SetPartClick(const engine::Transform& parent, std::string_view path, std::function<void()> onClick);  // replaces

}  // namespace rail::ui
