/*
 * Keeps punctuation off the wrong edge of a line by laying the text out, finding one bad line
 * break, putting a line feed there and starting again. A search goes through the lines from the
 * second one on and gives the first place as a UTF-16 index, which is turned into a UTF-8 offset
 * for the insertion. The loop ends when a search finds nothing or the limit is reached.
 */
#include "ui/components/punctuation.h"

#include <algorithm>
#include <optional>

#include "base/text/utf16.h"

namespace rail::ui {

namespace {

constexpr std::u16string_view closingMarks = u"_―^)>》[!！?？:：•·、。，；”,.;/}]）’-】";
constexpr std::u16string_view openingMarks = u"“‘《[【{(（";
constexpr int maxInsertedBreaks = 15;
constexpr int maxTagLookBack = 30;

// Finds the first place in a laid-out text that needs a line feed.
class BreakSearch {
public:
    BreakSearch(std::u16string_view text, const engine::TextLayout& layout) : _text(text), _layout(layout) {}

    std::optional<int> Run() const {
        for (std::size_t line = 1; line < _layout.lines.size(); ++line) {
            const int start = _layout.lines[line].start;
            // A line that starts at the end of the text has no first character to test.
            if (start >= std::ssize(_text)) break;
            const std::optional<int> place = start > 0 ? BreakFor(start) : std::nullopt;
            // Before the first character of a line, a line feed would only add an empty line.
            if (place && !StartsLine(*place)) return place;
        }
        return std::nullopt;
    }

private:
    std::optional<int> BreakFor(int start) const {
        int last = start - 1;
        while (last >= 1 && start - 1 - last < maxTagLookBack && !IsVisible(last)) --last;
        if (IsIn(openingMarks, last)) return last;
        // If "abc，" is broken before the comma, `start` is 3 and `word` stops at 2, so the line
        // feed goes before "c" and the next line reads "c，".
        if (!IsIn(closingMarks, start)) return std::nullopt;

        // The last ordinary character moves down with the punctuation, and so does an opening mark before it.
        int word = start - 1;
        while (word >= 0 && At(word) != u'\n' && (!IsVisible(word) || IsIn(closingMarks, word))) --word;
        // Back to the line feed or the start of the text there are only marks and hidden
        // characters, so nothing ordinary can move down.
        if (word < 0 || At(word) == u'\n') return std::nullopt;
        return word >= 1 && IsIn(openingMarks, word - 1) ? word - 1 : word;
    }

    char16_t At(int index) const { return _text[static_cast<std::size_t>(index)]; }
    bool IsIn(std::u16string_view marks, int index) const { return marks.find(At(index)) != marks.npos; }
    bool IsVisible(int index) const {
        return index >= std::ssize(_layout.advances) || _layout.advances[static_cast<std::size_t>(index)] != 0;
    }
    bool StartsLine(int index) const {
        return std::ranges::binary_search(_layout.lines, index, {}, &engine::TextLayout::Line::start);
    }

    std::u16string_view _text;
    const engine::TextLayout& _layout;
};

}  // namespace

std::string CheckPunctuationAtLineStart(std::string_view content,
                                        const std::function<engine::TextLayout(std::string_view text)>& layOut) {
    std::string text(content);
    for (int pass = 0; pass < maxInsertedBreaks; ++pass) {
        // The search refers to both temporaries, which live until the end of this statement. Its
        // result is a plain index and may outlast them.
        const std::optional<int> place = BreakSearch(utf16::FromUtf8(text), layOut(text)).Run();
        if (!place) break;
        text.insert(utf16::OffsetOf(text, static_cast<std::size_t>(*place)), 1, '\n');
    }
    return text;
}

}  // namespace rail::ui
