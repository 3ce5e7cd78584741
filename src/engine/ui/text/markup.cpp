/*
 * Turns text with inline tags into a flat list of visible characters, each with its style and its
 * index in the source. `MarkupReader` tries to read a tag at each position: an opening or closing
 * tag changes the stack of open tags, and anything that fails to parse as a tag comes out as
 * ordinary characters. Parsing for layout, counting visible units and cutting a text short all
 * step the same reader, so they share one idea of what a tag is.
 */
#include "engine/ui/text/markup.h"

#include <algorithm>
#include <optional>

#include "base/text/number_text.h"
#include "base/text/utf16.h"

namespace rail::engine {

namespace {

// Kinds from `Size` on need a value in their opening tag, so the order matters.
enum class TagKind : std::uint8_t { Bold, Italic, Size, Color, Sprite };
// In the order of `TagKind`: a position in this array is cast to the kind, and the kind back to a
// position.
constexpr std::u16string_view tagNames[] = {u"b", u"i", u"size", u"color", u"sprite"};
// Counts both brackets. If no closing bracket turns up within this many units, the opening one is
// text.
constexpr std::size_t longestTag = 32;
constexpr char32_t spriteCharacter = 0xFFFC;

struct MarkupTag {
    TagKind kind;
    bool isClosing = false;
    std::size_t length = 0;  // in the source text
    int number = 0;
    Color color{};
};

// Takes the value with or without double quotes. On false, for a colour that doesn't parse or a
// negative number, the whole tag is shown as text.
bool ReadTagValue(MarkupTag& tag, std::u16string_view value) {
    if (value.size() >= 2 && value.front() == u'"' && value.back() == u'"') value = value.substr(1, value.size() - 2);
    const std::string text = utf16::ToUtf8(value);
    if (tag.kind == TagKind::Color) {
        const std::optional<Color> color = Color::ParseHtml(text);
        tag.color = color.value_or(Color());
        return color.has_value();
    }
    tag.number = TryParse<int>(text).value_or(-1);
    return tag.number >= 0;
}

// The tag that `text` starts with, if any.
std::optional<MarkupTag> ReadMarkupTag(std::u16string_view text, Markup markup) {
    if (text.front() != u'<' || markup == Markup::None) return std::nullopt;
    const std::size_t end = text.substr(0, longestTag).find(u'>');
    if (end == text.npos) return std::nullopt;
    // Index 1 exists here, because the closing bracket was found and can't be at 0.
    const bool isClosing = text[1] == u'/';
    const std::u16string_view inside = text.substr(0, end).substr(isClosing ? 2 : 1);
    const std::size_t equals = inside.find(u'=');
    const auto* name = std::ranges::find(tagNames, inside.substr(0, equals));
    if (name == std::end(tagNames)) return std::nullopt;

    MarkupTag tag{.kind = static_cast<TagKind>(name - tagNames), .isClosing = isClosing, .length = end + 1};
    if (tag.kind == TagKind::Sprite && (isClosing || markup != Markup::StylesAndSprites)) return std::nullopt;
    const bool takesValue = !isClosing && tag.kind >= TagKind::Size;
    // Rejects a bold tag with a value, an opening size tag without one, and a closing tag with
    // one.
    if (takesValue != (equals != inside.npos)) return std::nullopt;
    if (takesValue && !ReadTagValue(tag, inside.substr(equals + 1))) return std::nullopt;
    return tag;
}

// Steps through the visible characters and keeps track of the open tags.
class MarkupReader {
public:
    MarkupReader(std::u16string_view text, Markup markup, const TextStyle& base)
        : _text(text), _markup(markup), _base(base), _style(base) {}

    std::optional<StyledCharacter> Next() {
        while (_position < _text.size()) {
            const int index = static_cast<int>(_position);
            const std::optional<MarkupTag> tag = ReadMarkupTag(_text.substr(_position), _markup);
            if (!tag) return StyledCharacter{.code = TakeCharacter(), .index = index, .style = _style};
            _position += tag->length;
            // A sprite is never closed, so it stays out of `_open` and is returned as a character
            // with the index of its opening bracket.
            if (tag->kind == TagKind::Sprite) return StyledCharacter{spriteCharacter, index, tag->number, _style};
            if (tag->isClosing) {
                Close(tag->kind);
            } else {
                Apply(_open.emplace_back(*tag));
            }
        }
        return std::nullopt;
    }

    // The text read so far, followed by the closing tags it lacks.
    std::u16string ClosedPrefix() const {
        std::u16string prefix(_text.substr(0, _position));
        // The innermost tag is closed first.
        for (auto tag = _open.rbegin(); tag != _open.rend(); ++tag) {
            prefix.append(u"</").append(tagNames[static_cast<int>(tag->kind)]).append(u">");
        }
        return prefix;
    }

private:
    char32_t TakeCharacter() {
        const char32_t unit = _text[_position++];
        // A high surrogate is joined with the unit after it: 0xD83D and 0xDE00 give 0x10000 +
        // (0xF400 | 0x200) = 0x1F600.
        const bool isPair = (unit & 0xFC00) == 0xD800 && _position < _text.size();
        return isPair ? 0x10000 + ((unit & 0x3FF) << 10 | (_text[_position++] & 0x3FFu)) : unit;
    }

    void Apply(const MarkupTag& tag) {
        if (tag.kind == TagKind::Bold) _style.isBold = true;
        if (tag.kind == TagKind::Italic) _style.isItalic = true;
        if (tag.kind == TagKind::Size) _style.size = static_cast<float>(tag.number);
        if (tag.kind == TagKind::Color) _style.color = tag.color * Color(1, 1, 1, _base.color.a);
    }

    // Tags may overlap. A closing tag without an opening one is ignored.
    void Close(TagKind kind) {
        const auto last = std::ranges::find(_open.rbegin(), _open.rend(), kind, &MarkupTag::kind);
        if (last == _open.rend()) return;
        // The base of a reverse iterator lies one past its element, hence the extra step.
        _open.erase(std::next(last).base());
        // Replaying the tags that remain restores outer values: when size 20 closes inside size
        // 30, the size is 30 again.
        _style = _base;
        for (const MarkupTag& tag : _open) Apply(tag);
    }

    const std::u16string_view _text;
    const Markup _markup;
    const TextStyle _base;
    TextStyle _style;
    std::vector<MarkupTag> _open;
    std::size_t _position = 0;
};

int UnitsOf(const StyledCharacter& character) { return character.code > 0xFFFF ? 2 : 1; }

}  // namespace

std::vector<StyledCharacter> ParseMarkup(std::u16string_view text, Markup markup, const TextStyle& base) {
    std::vector<StyledCharacter> characters;
    // An upper bound, as each character takes at least one unit.
    characters.reserve(text.size());
    MarkupReader reader(text, markup, base);
    while (const std::optional<StyledCharacter> character = reader.Next()) characters.push_back(*character);
    return characters;
}

int VisibleLength(std::string_view text) {
    const std::u16string units = utf16::FromUtf8(text);
    MarkupReader reader(units, Markup::StylesAndSprites, {});
    int length = 0;
    while (const std::optional<StyledCharacter> character = reader.Next()) length += UnitsOf(*character);
    return length;
}

std::string CutKeepingTags(std::string_view text, int length) {
    if (length >= VisibleLength(text)) return std::string(text);
    const std::u16string units = utf16::FromUtf8(text);
    MarkupReader reader(units, Markup::StylesAndSprites, {});
    while (length > 0) length -= UnitsOf(*reader.Next());
    return utf16::ToUtf8(reader.ClosedPrefix());
}

}  // namespace rail::engine
