/*
 * Reveals a text by tweening a count of visible units from 0 to the full length and setting the
 * label to the text cut at that count.
 */
#include "engine/ui/text/typing.h"

#include "engine/tween/value_tween.h"
#include "engine/ui/text/label.h"
#include "engine/ui/text/markup.h"

namespace rail::engine {

Shared<Tween> TypeText(TextGraphic& label, const String& text, float seconds) {
    label.SetText("");
    const int visible = VisibleLength(text);
    const auto type = [&label, text, visible](int count) {
        label.SetText(count >= visible ? text : String(CutKeepingTags(text, count)));
    };
    return TweenTo(
        &label, [] { return 0; }, type, visible, seconds);
}

}  // namespace rail::engine
