/*
 * Places the characters of a text in a box. `Typesetter` parses the markup, measures each glyph
 * relative to its own pen position, splits the characters into rows, and finally moves the glyphs
 * to their rows. `_characters` and `_layout.glyphs` run in parallel until truncation shortens the
 * latter, so a row's range serves for both, whereas `advances` is indexed by source unit. The
 * three steps in `Run` depend on each other's results and must keep their order.
 */
#include "engine/ui/text/text_layout.h"

#include <algorithm>
#include <limits>

#include "base/text/utf16.h"

namespace rail::engine {

namespace {

constexpr float spacesPerTab = 4;
// A box that was sized to the text's width must hold it, even after rounding.
constexpr float fitTolerance = 0.01f;

// A no-break space, 0xA0, is left out on purpose of wrapping: it is measured like a space but
// never ends a line.
bool IsBreakingSpace(char32_t code) { return code == ' ' || code == '\t' || code == 0x200B || code == 0x3000; }

// Also covers full-width forms and everything from 0x1F000, which includes emoji, so lines may
// break on either side of those too.
bool IsIdeographic(char32_t code) {
    return (code >= 0x2E80 && code <= 0x9FFF) || (code >= 0xF900 && code <= 0xFAFF) ||
           (code >= 0xFF00 && code <= 0xFFEF) || code >= 0x1F000;
}

bool MayBreakBetween(char32_t before, char32_t after) {
    return IsBreakingSpace(before) || before == '-' || IsIdeographic(before) || IsIdeographic(after);
}

class Typesetter {
public:
    Typesetter(std::string_view text, const TextSettings& settings, const Rect& box)
        : _settings(settings), _face(settings.face != nullptr ? *settings.face : FontFace::Default()), _box(box) {
        const std::u16string units = utf16::FromUtf8(text);
        _characters = ParseMarkup(units, settings.markup, settings.style);
        // One entry per source unit, initially 0. Tags and the second half of a surrogate pair
        // keep that 0.
        _layout.advances.resize(units.size());
    }

    TextLayout Run() {
        MeasureGlyphs();
        BreakLines();
        PlaceLines();
        // Moves the result out, so `Run` works only once per object.
        return std::move(_layout);
    }

private:
    struct Row {
        std::size_t first, end;  // in `_characters`
        float width;
        float top, fontSize;  // `top` is measured down from the first row's
    };

    // Replaces `face` by the system font if it lacks the character.
    GlyphMetrics MetricsOf(const StyledCharacter& character, const FontFace*& face) const {
        // Metrics are in units of the font size. A sprite is a square of side 1 whose top is at
        // the ascent, so at size 30 it takes 30 by 30.
        if (character.sprite >= 0) return {.advance = 1, .box = {0, _face.Ascent() - 1, 1, 1}};
        // Must come before the next test, which would give a tab no width.
        if (character.code == '\t') return {.advance = _face.Glyph(' ').advance * spacesPerTab, .box = {}};
        if (character.code < ' ' || character.code == 0x200B) return {};
        const char32_t code = character.code == 0xA0 ? ' ' : character.code;
        GlyphMetrics metrics = face->Glyph(code);
        if (metrics.isMissing) {
            face = &FontFace::Default();
            metrics = face->Glyph(code);
        }
        // White space has an empty box and isn't widened in bold.
        if (character.style.isBold && metrics.box.width > 0) {
            metrics.advance += boldWidening;
            metrics.box.width += boldWidening;
        }
        return metrics;
    }

    // Leaves each glyph relative to its pen position.
    void MeasureGlyphs() {
        _layout.glyphs.reserve(_characters.size());
        for (const StyledCharacter& character : _characters) {
            const FontFace* face = &_face;
            const GlyphMetrics metrics = MetricsOf(character, face);
            const float size = character.style.size;
            const Rect& box = metrics.box;
            _layout.advances[static_cast<std::size_t>(character.index)] = metrics.advance * size;
            _layout.glyphs.push_back({.index = character.index,
                                      .place = {box.x * size, box.y * size, box.width * size, box.height * size},
                                      .letter = {.face = face,
                                                 .code = character.code,
                                                 .size = size,
                                                 .color = character.style.color,
                                                 .widening = character.style.isBold ? boldWidening : 0},
                                      .sprite = character.sprite,
                                      .isItalic = character.style.isItalic});
        }
    }

    float AdvanceOf(std::size_t i) const { return _layout.advances[static_cast<std::size_t>(_characters[i].index)]; }

    void BreakLines() {
        std::size_t first = 0;
        // Runs at least once, so that an empty text still has a row, which `PlaceLines` relies on.
        do {
            first = AddRow(first);
        } while (first < _characters.size());
        // A final line feed opens one more, empty row, where a caret can stand.
        if (!_characters.empty() && _characters.back().code == '\n') AddRow(first);
    }

    // Returns where the next row starts.
    std::size_t AddRow(std::size_t first) {
        const float limit = _settings.wraps ? _box.width + fitTolerance : std::numeric_limits<float>::infinity();
        float width = 0, inkedWidth = 0, widthAtBreak = 0;  // `inkedWidth` leaves out trailing spaces
        std::size_t lastBreak = first;
        for (std::size_t i = first; i < _characters.size(); ++i) {
            const char32_t code = _characters[i].code;
            // The line feed belongs to the row it ends. Trailing spaces count towards the width
            // only up to the limit: with a limit of 100, ink up to 95 and spaces up to 105, the
            // width is 100.
            if (code == '\n') return EndRow(first, i + 1, std::min(width, std::max(limit, inkedWidth)));
            width += AdvanceOf(i);
            // Spaces skip the overflow test, so they may hang over the edge without starting a new
            // row.
            if (IsBreakingSpace(code)) continue;
            // Has to precede the overflow test, since the character that overflows may itself be
            // the one that starts the next row. With a limit of 50 and characters 10 wide, "abc
            // defg" notes a break at d with width 30, overflows at e with 60, and ends the row
            // before d.
            if (i > first && MayBreakBetween(_characters[i - 1].code, code)) {
                lastBreak = i;
                widthAtBreak = inkedWidth;
            }
            // The first character of a row is accepted even if it is too wide. Otherwise a narrow
            // box would yield empty rows without end.
            if (i > first && width > limit) {
                return lastBreak > first ? EndRow(first, lastBreak, widthAtBreak) : EndRow(first, i, inkedWidth);
            }
            inkedWidth = width;
        }
        return EndRow(first, _characters.size(), std::min(width, std::max(limit, inkedWidth)));
    }

    std::size_t EndRow(std::size_t first, std::size_t end, float width) {
        // An empty row has no characters to take its height from, so it uses the base size.
        float fontSize = first == end ? _settings.style.size : 0;
        for (std::size_t i = first; i < end; ++i) fontSize = std::max(fontSize, _characters[i].style.size);
        // The spacing scales the distance between rows but not the last row's height: two rows of
        // height 20 at spacing 1.5 start at 0 and 30 and are 50 high in all.
        const float top = _rows.empty() ? 0 : _rows.back().top + HeightOf(_rows.back()) * _settings.lineSpacing;
        const Row& row = _rows.emplace_back(Row{first, end, width, top, fontSize});
        // An empty row at the end starts at the length of the source text.
        const int start = first < end ? _characters[first].index : static_cast<int>(_layout.advances.size());
        _layout.lines.push_back({.start = start, .box = {}});
        // Updated before any truncation, so the size covers the dropped rows too.
        _layout.size = {std::max(_layout.size.x, width), top + HeightOf(row)};
        return end;
    }

    float HeightOf(const Row& row) const { return row.fontSize * _face.LineHeight(); }
    float BottomOf(const Row& row) const { return row.top + HeightOf(row); }

    void PlaceLines() {
        // Only `_rows` shrinks. `_layout.lines` keeps its entries, and those of dropped rows keep
        // their empty boxes.
        while (_settings.truncates && _rows.size() > 1 && BottomOf(_rows.back()) > _box.height + fitTolerance) {
            _rows.pop_back();
        }
        _layout.glyphs.resize(_rows.back().end);
        const Vector2 fractions = FractionsOf(_settings.alignment);
        // The y axis points up while `Row::top` counts down. With a box 100 high, text 40 high and
        // a fraction of 0.5, the text starts 30 below the box's upper edge.
        const float top = _box.Max().y - (_box.height - BottomOf(_rows.back())) * fractions.y;
        auto line = _layout.lines.begin();
        for (const Row& row : _rows) {
            float pen = _box.x + (_box.width - row.width) * fractions.x;
            // One baseline for the whole row, set by its largest font size, so that mixed sizes
            // line up.
            const float baseline = top - row.top - row.fontSize * _face.Ascent();
            (line++)->box = {pen, top - BottomOf(row), row.width, HeightOf(row)};
            for (std::size_t i = row.first; i < row.end; ++i) {
                _layout.glyphs[i].place.x += pen;
                _layout.glyphs[i].place.y += baseline;
                pen += AdvanceOf(i);
            }
        }
    }

    const TextSettings& _settings;
    const FontFace& _face;
    const Rect _box;
    std::vector<StyledCharacter> _characters;
    std::vector<Row> _rows;
    TextLayout _layout;
};

}  // namespace

TextLayout LayOutText(std::string_view text, const TextSettings& settings, const Rect& box) {
    return Typesetter(text, settings, box).Run();
}

}  // namespace rail::engine
