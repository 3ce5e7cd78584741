#pragma once

#include <string>
#include <string_view>

namespace rail::engine {
class Transform;
}

namespace rail::ui {

class StringUtility {
public:
    // The name of the Lua handler for an event of the object `curr`: the names on its path below the canvas, then the
    // event word, as in "Shop_Group_Top_Btn_Close_Click". All cells of a list share their handlers' names.
    static std::string GetCurrTransformCallBackName(const engine::Transform* curr, std::string_view type);

    static std::string Replace(std::string_view origin, std::string_view originTxt, std::string_view replaceTxt);
    // Symmetric: true if either string starts or ends with the other, so an empty string always matches.
    static bool CustomStartsWith(std::string_view a, std::string_view b) {
        return a.starts_with(b) || b.starts_with(a);
    }
    static bool CustomEndsWith(std::string_view a, std::string_view b) { return a.ends_with(b) || b.ends_with(a); }
};

}  // namespace rail::ui
