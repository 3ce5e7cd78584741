/*
 * Draws icon tokens in a label as textured squares. The label lays out its text with a
 * two-character placeholder for each token, works out from the raw text where those placeholders
 * are, and walks glyphs and icons side by side. The component on the same object gives access to
 * the icon table and sets the label's text and material. Without a table the placeholders are
 * drawn as ordinary characters.
 */
#include "ui/components/text_icon.h"

#include <span>

#include "base/text/utf16.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/manager/data_manager.h"
#include "engine/scene/game_object.h"
#include "ui/components/script_strings.h"
#include "ui/components/text_patterns.h"

namespace rail::ui {

namespace {

// A square as wide as both placeholder characters, centred vertically on the first.
void AddIconQuad(engine::WidgetMesh& mesh, const engine::TextLayout::Glyph& placeholder, const TextIconConfig& cell) {
    const float side = placeholder.place.width * 2;
    // A cell of 64 gets an inset of 1 on each side, so 62 of it are sampled.
    const float inset = cell.size / 64;  // keeps the neighbouring cells from bleeding in
    mesh.AddQuad({placeholder.place.x, placeholder.place.Center().y - side / 2, side, side},
                 {cell.x + inset, cell.y + inset, cell.size - 2 * inset, cell.size - 2 * inset},
                 placeholder.letter.color);
}

}  // namespace

std::string TextIcon::DisplayText() const { return ReplaceIconTokens(Text()); }

void TextIcon::FillMesh(engine::WidgetMesh& mesh) {
    const std::vector<Icon> icons = FindIcons();
    auto icon = icons.begin();
    // Icons and glyphs both have to be in ascending order of index. For an icon at 3, glyph 3
    // draws the square, glyph 4 draws nothing and glyph 5 moves on to the next icon.
    for (const engine::TextLayout::Glyph& glyph : LayOut(DisplayText(), Rectangle().GetRect()).glyphs) {
        while (icon != icons.end() && icon->index + std::ssize(iconPlaceholder) <= glyph.index) ++icon;
        if (icon != icons.end() && icon->index <= glyph.index) {
            if (icon->index == glyph.index) AddIconQuad(mesh, glyph, *icon->cell);
        } else if (glyph.place.width > 0) {
            // The glyph has to be in the mesh before the loop below, which changes the last four
            // vertices.
            AddGlyph(mesh, glyph);
            // Tells the shader to use the font instead of the icon texture.
            for (engine::WidgetMesh::Vertex& vertex : std::span(mesh.vertices).last(4)) vertex.color.a = 0;
        }
    }
}

std::vector<TextIcon::Icon> TextIcon::FindIcons() const {
    const auto* component = GetComponent<UITextIcon>();
    const DataManager* data = component == nullptr ? nullptr : component->dataManager();
    std::vector<Icon> icons;
    if (data == nullptr || !IsRichText()) return icons;
    std::string_view rest = Text();
    std::size_t index = 0;
    for (std::string_view token = FindIconToken(rest); !token.empty(); token = FindIconToken(rest)) {
        // Indices count UTF-16 units of the display text. In "ab{coal}c{iron}" the icons are at 2
        // and 5, as the display text is "ab%%c%%".
        index += utf16::Length({rest.data(), token.data()});
        if (const TextIconConfig* cell = data->textIconConfig.Find(token)) {
            icons.push_back({.index = static_cast<int>(index), .cell = cell});
        }
        // A token that the table doesn't know is replaced in the display text too, so it has to be
        // counted here.
        index += iconPlaceholder.size();
        rest = {token.data() + token.size(), rest.data() + rest.size()};
    }
    return icons;
}

void UITextIcon::SetText(const String& text) {
    HOT_PATCH(UITextIcon, SetText, text);
    if (TextIcon* label = GetTextIcon()) label->SetText(UnescapeLineBreaks(text));
}

void UITextIcon::SetMaterial(const String& path) {
    HOT_PATCH(UITextIcon, SetMaterial, path);
    // NeedsMaterial returns false while there is no resource manager, so the component is
    // initialised first.
    Init();
    TextIcon* label = GetTextIcon();
    if (label == nullptr || !NeedsMaterial(path)) return;
    label->SetMaterial(Shared<engine::Material>(LoadForPanel<engine::Material>(path)));
    _currentMaterialPath = path.View();
}

TextIcon* UITextIcon::GetTextIcon() const { return GetComponent<TextIcon>(); }

DataManager* UITextIcon::dataManager() const { return CBus::Instance().Find<DataManager>(); }

}  // namespace rail::ui
