/*
 * Builds callback names from an object's path below the canvas, and replaces substrings. The walk
 * climbs from the object and puts each name in front, so the result reads from the top down. In
 * lists it drops a cell's number, so that numbered cells share one handler name.
 */
#include "ui/support/string_utility.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/utf16.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::ui {

using engine::Transform;

namespace {

bool NameContains(const Transform& node, std::string_view word) {
    return node.Owner().name.View().find(word) != std::string_view::npos;
}

// Cells are numbered like "Item_003".
bool HasCellNumber(std::string_view name) {
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    // The bound leaves room for three digits after the underscore: "Item_003" has 8 characters and
    // matches at i = 4.
    for (std::size_t i = 0; i + 3 < name.size(); ++i) {
        if (name[i] == '_' && std::ranges::all_of(name.substr(i + 1, 3), isDigit)) return true;
    }
    return false;
}

// Zero levels give the node itself. Running out of parents gives null, which ends the walk below.
const Transform* Ancestor(const Transform* node, int levels) {
    for (; node != nullptr && levels > 0; --levels) node = node->Parent();
    return node;
}

}  // namespace

std::string StringUtility::GetCurrTransformCallBackName(const Transform* curr, std::string_view type) {
    std::string name(type);
    const auto prepend = [&](std::string_view part) { name.insert(0, 1, '_').insert(0, part); };
    while (curr != nullptr && !NameContains(*curr, "Canvas")) {
        prepend(curr->Owner().name);
        const Transform* cell = curr->Parent();
        const Transform* holder = Ancestor(cell, 1);
        const bool isInCell = holder != nullptr && cell->Owner().name != "Content" &&
                              (NameContains(*holder, "Viewport") || NameContains(*holder, "Grid"));
        if (!isInCell) {
            curr = cell;
            continue;
        }
        // Leave out the cell's number and the list's inner objects.
        const String& cellName = cell->Owner().name;
        const bool isNumbered = HasCellNumber(cellName);
        // For "Panel/ScrollGrid_Items/Item_003/Btn_Buy" and "Click", the cut takes "_003" off and
        // the result is "Panel_ScrollGrid_Items_Item_Btn_Buy_Click".
        prepend(isNumbered ? utf16::Cut(cellName, 0, utf16::Length(cellName) - 4) : cellName.Str());
        if (NameContains(*holder, "Viewport")) {
            curr = Ancestor(holder, isNumbered ? 3 : 0);
        } else {
            // A holder named just "Grid" is left out together with its parent; one like
            // "ScrollGrid_Items" is where the walk goes on, so its name is kept.
            curr = Ancestor(holder, holder->Owner().name == "Grid" ? 2 : 0);
        }
    }
    return Replace(name, "(Clone)", "");
}

std::string StringUtility::Replace(std::string_view origin, std::string_view originTxt, std::string_view replaceTxt) {
    // An empty text would be found at 0 again and again without shortening the rest, and the loop
    // would never end.
    if (originTxt.empty()) throw ArgumentException("StringUtility.Replace can't replace an empty string");
    std::string result;
    for (std::size_t found; (found = origin.find(originTxt)) != std::string_view::npos;) {
        result.append(origin.substr(0, found)).append(replaceTxt);
        // The search resumes behind the match, so inserted text isn't replaced again.
        origin.remove_prefix(found + originTxt.size());
    }
    return result.append(origin);
}

}  // namespace rail::ui
