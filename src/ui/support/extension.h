#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/util/class_extend.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/ui/rect_transform.h"
#include "ui/support/string_utility.h"

namespace rail::ui {

// Calls `visit` for `top` and all its descendants, including inactive ones, parents first. The visitor must not destroy
// objects.
template <class Visit>
void ForEachInSubtree(engine::Transform& top, const Visit& visit) {
    visit(top);
    for (int i = 0; i < top.ChildCount(); ++i) ForEachInSubtree(top.GetChild(i), visit);
}

// The same order for all components of a class. This visitor may destroy objects; it doesn't see those it adds.
template <class T, class Visit>
void ForEachComponent(const engine::GameObject& top, const Visit& visit) {
    const std::vector<T*> found = top.GetComponentsInChildren<T>(engine::Inactive::Include);
    for (const Ref<T>& component : std::vector<Ref<T>>(found.begin(), found.end())) {
        if (component) visit(*component);
    }
}

// The rectangle of a component's object. Throws if the object has a plain transform.
engine::RectTransform& RectOf(const engine::Component& component);

// Helpers for names and scene objects.
class Extension {
public:
    // As in `StringUtility`, except that an empty string starts nothing.
    static bool CustomStartsWith(std::string_view a, std::string_view b) {
        return !a.empty() && !b.empty() && StringUtility::CustomStartsWith(a, b);
    }
    static bool CustomEndsWith(std::string_view a, std::string_view b) { return StringUtility::CustomEndsWith(a, b); }

    static void FindChild(engine::Transform& child, std::vector<engine::Transform*>& allTransforms) {
        ForEachInSubtree(child, [&](engine::Transform& each) { allTransforms.push_back(&each); });
    }
    static bool IsNull(const Object* o) { return o == nullptr || o->HasEnded(); }

    // `owner` is a game object or any of its components.
    template <class T, class Owner>
    static T& GetOrAddComponent(Owner& owner) {
        return ClassExtend::AddComponentIfNoExist<T>(owner);
    }
};

class FileUtility {
public:
    static bool CheckDirectory(const std::string& url);  // creates it if needed; false on failure
    // Reads UTF-8, or the encoding that a byte order mark names. Throws if the file can't be read.
    static std::string ReadAllText(const std::string& path);
};

}  // namespace rail::ui
