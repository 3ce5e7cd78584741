/*
 * Maps the start of an object's name to the UI component it should carry, and looks that component
 * up on the object. One table holds the prefixes, the registered class names and the passes each
 * takes part in; a second, ordered one picks out those that call Lua. FindByPrefix needs an exact
 * prefix before the first underscore, while FindScriptCaller accepts a name that merely starts
 * with one. Both end in ComponentOfRow, which remembers the classes it has resolved.
 */
#include "ui/panels/component_prefixes.h"

#include <algorithm>
#include <array>

#include "base/registry/class_registry.h"
#include "ui/components/ui_base.h"
#include "ui/support/extension.h"

namespace rail::ui {

namespace {

// The passes are bit flags, so all four give 1 + 2 + 4 + 8 = 15, and leaving out ClearPass gives
// 7.
constexpr std::uint8_t allPasses = DefaultResPass | BindPass | ReleasePass | ClearPass;
constexpr std::uint8_t allButClear = DefaultResPass | BindPass | ReleasePass;

// A row with 0 passes is never returned by FindByPrefix, but FindScriptCaller ignores the passes
// and can still use it. Prefixes must be unique, since the search stops at the first equal one.
constexpr ComponentPrefix prefixRows[] = {
    {"Btn", "UIBtn", allPasses},
    {"BtnPolygon", "UIBtn", DefaultResPass | ReleasePass},
    {"Txt", "UITxt", allButClear},
    {"Img", "UIImg", allPasses},
    {"RawImg", "UIRawImg", allPasses},
    {"Group", "UIGroup", allButClear},
    {"Spine", "UISpine", allPasses},
    {"SpineNode", "UISpineNode", BindPass | ClearPass},
    {"SpineAnimation", "UISpineAnimation", allPasses},
    {"SpineSecondMode", "UISpineSecondMode", BindPass | ReleasePass},
    {"ScrollGrid", "UIScrollGrid", allButClear},
    {"NewScrollGrid", "UIScrollGridNew", allButClear},
    {"StaticGrid", "UIStaticGrid", allButClear},
    {"CustomScrollGrid", "UICustomScrollGrid", 0},
    {"Page", "UIPage", allButClear},
    {"NewPage", "UIPageNew", BindPass},
    {"Toggle", "UIToggle", 0},
    {"Slider", "UISlider", 0},
    {"Drag", "UIDrag", 0},
    {"InputField", "UIInputField", allPasses},
    {"Video", "UIVideo", allPasses},
    {"Sound", "UISound", allPasses},
    {"Sprite", "UISprite", allPasses},
    {"SoftMask", "UISoftMask", allPasses},
    {"VisualMusic", "UIVisualMusic", allPasses},
    {"CardCost", "UICardCost", allButClear},
    {"TextIcon", "UITextIcon", BindPass},
    {"Prefab", "UIPrefab", allPasses},
    {"Map", "UIMap", ClearPass},
};

// Each nameStart, cut at its underscore if it has one, must be a prefix in prefixRows, because
// FindScriptCaller dereferences the row without a check.
struct CallerRow {
    std::string_view nameStart;  // a prefix of the table above
    bool isGuided;
};

// The first match counts.
constexpr CallerRow callerRows[] = {
    {"Btn", true},
    {"Drag", false},
    {"Slider", false},
    {"ScrollGrid", true},
    {"CustomScrollGrid_", true},
    {"NewScrollGrid", true},
    {"StaticGrid", false},
    {"Page", true},
    {"NewPage", true},
    {"Toggle", false},
};

const ComponentPrefix* FindPrefixRow(std::string_view prefix) {
    const auto* found = std::ranges::find(prefixRows, prefix, &ComponentPrefix::prefix);
    return found == std::end(prefixRows) ? nullptr : found;
}

// The row must be an element of prefixRows itself and not a copy, because its distance from the
// start of the table is the index into the class cache. A class that isn't registered yet leaves
// its slot null, so the next call looks again.
UIBase* ComponentOfRow(const engine::GameObject& object, const ComponentPrefix& row) {
    static std::array<const Class*, std::size(prefixRows)> classes{};
    const Class*& type = classes[static_cast<std::size_t>(&row - prefixRows)];
    if (type == nullptr) type = ClassRegistry::Get().Find(row.className);
    engine::Component* found = type == nullptr ? nullptr : object.GetComponent(*type);
    return found == nullptr ? nullptr : engine::ComponentCast<UIBase>(found);
}

}  // namespace

std::span<const ComponentPrefix> ComponentPrefixes() { return prefixRows; }

UIBase* FindByPrefix(const engine::GameObject& object, PrefixPass pass) {
    const std::string_view name = object.name;
    // "Img_Icon" gives "Img". A name without an underscore has no prefix, so a plain "Img" finds
    // nothing.
    const std::size_t end = name.find('_');
    const ComponentPrefix* row = end == std::string_view::npos ? nullptr : FindPrefixRow(name.substr(0, end));
    return row != nullptr && (row->passes & pass) != 0 ? ComponentOfRow(object, *row) : nullptr;
}

ScriptCaller FindScriptCaller(const engine::GameObject& object) {
    for (const auto& [nameStart, isGuided] : callerRows) {
        if (!Extension::CustomStartsWith(object.name, nameStart)) continue;
        // Cutting at the underscore turns "CustomScrollGrid_" into the table's "CustomScrollGrid";
        // the other entries have none and stay whole. The first matching row decides even if the
        // component is missing, in which case component is null but isGuided is still set.
        return {ComponentOfRow(object, *FindPrefixRow(nameStart.substr(0, nameStart.find('_')))), isGuided};
    }
    return {};
}

}  // namespace rail::ui
