#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <utility>

#include "engine/math/color.h"
#include "framework/utils/gui_operate_options.h"
#include "framework/utils/utils_bytes.h"

namespace rail {

// Tells an editor how to draw a field; the game doesn't read it. The strings must be literals.
struct GUIAttribute {
    using O = GUIOperateOptions;

    GUIAttribute() = default;
    GUIAttribute(std::string_view iCaption, std::string_view iIcon, std::string_view iTips, std::int32_t iOptions)
        : Options(iOptions), Caption(iCaption), Tips(iTips), Icon(iIcon) {}
    virtual ~GUIAttribute() = default;

    bool Has(std::int32_t options) const { return UtilsBytes::CheckBytes(Options, options); }
    bool DrawBg() const { return Has(O::DrawBg); }
    bool ReadOnly() const { return Has(O::ReadOnly); }
    virtual bool Expandable() const { return Has(O::Expandable); }
    bool Minimize() const { return Has(O::Minimize); }
    bool Maximize() const { return Has(O::Maximize); }
    bool Addable() const { return Has(O::Addable); }
    bool Removable() const { return Has(O::Removable); }
    bool Lockable() const { return Has(O::Lockable); }
    virtual bool Editable() const { return Has(O::Editable) || Addable() || Removable(); }
    bool Draggable() const { return Has(O::Draggable); }
    bool MultiLine() const { return Has(O::MultiLine); }
    bool Clickable() const { return Has(O::Clickable); }
    bool MemberAsset() const { return Has(O::MemberAsset); }
    bool MemberNoCaption() const { return Has(O::MemberNoCaption); }
    bool MemberDraggable() const { return Has(O::MemberDraggable); }
    bool MemberDistinct() const { return Has(O::MemberDistinct); }
    bool Searchable() const { return Has(O::Searchable); }
    bool DrawProperty() const { return Has(O::DrawProperty); }
    virtual engine::Color BgColor() const { return engine::Color::clear; }

    std::int32_t Options = O::None;
    bool DrawByEngine = true;  // the engine's own inspector draws the field
    std::string_view Caption;
    std::string_view Tips;
    std::string_view Icon;
};

// A number that the editor clamps to a range.
template <class T>
struct MinMaxAttribute : GUIAttribute {
    MinMaxAttribute() = default;
    MinMaxAttribute(std::string_view iCaption, T iMin, T iMax, std::string_view iTips = {},
                    std::int32_t iOptions = O::MinMaxField)
        : GUIAttribute(iCaption, {}, iTips, iOptions), Min(iMin), Max(iMax) {}

    T Min{};
    T Max{};
};
using IntMinMaxAttribute = MinMaxAttribute<std::int32_t>;
using LongMinMaxAttribute = MinMaxAttribute<std::int64_t>;
using FloatMinMaxAttribute = MinMaxAttribute<float>;
struct IntSlideMinMaxAttribute final : IntMinMaxAttribute {  // drawn as a slider
    using IntMinMaxAttribute::IntMinMaxAttribute;
};

// An editor attribute for the element class of a list.
struct GUIUsageAttribute {
    std::string_view Caption;
    std::string_view Icon;
    std::string_view Tips;
    std::string_view PropertyKey;  // the field that labels an element
};

// Creates an attribute for a field: `{.editor = Drawn<IntMinMaxAttribute>("Threads", 1, 10)}`.
template <class T, class... A>
std::shared_ptr<const GUIAttribute> Drawn(A&&... arguments) {
    return std::make_shared<const T>(std::forward<A>(arguments)...);
}

}  // namespace rail
