/*
 * Registers the font and the text widgets with the class registry, each base before the classes
 * derived from it. The settings go through the getters and setters of `TextGraphic`, so a write
 * that changes nothing is dropped there and a real one calls `Changed`.
 */
#include "engine/ui/text/text_classes.h"

#include "base/registry/class_builder.h"
#include "engine/ui/text/label.h"

namespace rail::engine {

void DescribeText(ClassRegistry& classes) {
    classes.Add<Font, Asset>("Engine.Font");
    // The two preferred sizes have no setter, because they are measured from the text.
    classes.Add<TextGraphic, Graphic>("Engine.TextGraphic")
        .StoredProperty("text", &TextGraphic::Text, &TextGraphic::SetText)
        .StoredProperty("font", &TextGraphic::GetFont, &TextGraphic::SetFont)
        .StoredProperty("fontSize", &TextGraphic::FontSize, &TextGraphic::SetFontSize)
        .StoredProperty("alignment", &TextGraphic::GetAlignment, &TextGraphic::SetAlignment)
        .StoredProperty("lineSpacing", &TextGraphic::LineSpacing, &TextGraphic::SetLineSpacing)
        .StoredProperty("richText", &TextGraphic::IsRichText, &TextGraphic::SetRichText)
        .StoredProperty("wraps", &TextGraphic::Wraps, &TextGraphic::SetWraps)
        .StoredProperty("truncates", &TextGraphic::Truncates, &TextGraphic::SetTruncates)
        .Property("preferredWidth", &TextGraphic::PreferredWidth)
        .Property("preferredHeight", &TextGraphic::PreferredHeight);
    classes.Add<Label, TextGraphic>("Engine.Label");
    // `sprites` is a public vector without accessors, so it is registered as a field.
    classes.Add<RichLabel, TextGraphic>("Engine.RichLabel").Field("sprites", &RichLabel::sprites);
}

}  // namespace rail::engine
