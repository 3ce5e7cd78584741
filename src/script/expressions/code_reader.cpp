// The tokenizer.

#include "script/expressions/code_reader.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/utf16.h"

namespace rail::as3r {

namespace {

constexpr std::u16string_view longOperators[] = {
    u">>=", u"<<=", u">>>", u"===", u"!==", u"&&=", u"||=", u"...", u"=>", u"?.", u"::",
    u".<",  u"+=",  u"-=",  u"*=",  u"/=",  u"%=",  u"++",  u"--",  u"<<", u">>", u"||",
    u"&&",  u"|=",  u"&=",  u"^=",  u"<>",  u">=",  u"<=",  u"!=",  u"==",
};

bool IsComment(const Atom& atom) { return atom.type == ATOM_TYPE_MEMO1 || atom.type == ATOM_TYPE_MEMO2; }

Atom Span(AtomType type, std::size_t start, std::size_t end) {
    return {.type = type, .start = static_cast<std::int32_t>(start), .length = static_cast<std::int32_t>(end - start)};
}

const Atom& AtomAt(const std::vector<Atom>& atoms, std::int32_t index) {
    if (index < 0 || index >= std::ssize(atoms)) {
        throw OutOfRangeException(Format("the code reader has no item {0}, only {1}", index, atoms.size()));
    }
    return atoms[static_cast<std::size_t>(index)];
}

}  // namespace

SimpleECMACodeReader::SimpleECMACodeReader(const SimpleECMACodeReaderOptions& options) : _options(options) {}

void SimpleECMACodeReader::load(const String& text) {
    if (text.IsNullOrEmpty()) return;
    BeginText(text);
    for (std::size_t position = 0; position < _text.size();) position = ReadAt(position);
    EndText();
}

void SimpleECMACodeReader::regOper(const String& symbol, Handler handler) {
    std::u16string units = utf16::FromUtf8(symbol);
    if (units.size() == 2 || units.size() == 3) _addedOperators.push_back(std::move(units));
    if (handler) _evalOperDic.Set(symbol, std::move(handler));
}

String SimpleECMACodeReader::locateCodeBlock(const String& text, std::int32_t startIndex) {
    const std::string rest = utf16::Cut(text, static_cast<std::size_t>(std::max(startIndex, 0)));
    std::size_t start = 0;
    int depth = 0;
    for (std::size_t i = 0; i < rest.size(); ++i) {
        const char c = rest[i];
        if ((c == '(' || c == '[' || c == '{') && depth++ == 0) start = i + 1;
        if ((c == ')' || c == ']' || c == '}') && --depth == 0) return rest.substr(start, i - start);
    }
    return nullptr;
}

std::int32_t SimpleECMACodeReader::getTypeAt(std::int32_t index) const { return AtomAt(_atoms, index).type; }

String SimpleECMACodeReader::getWordAt(std::int32_t index) const { return TextOfAtom(AtomAt(_atoms, index)); }

String SimpleECMACodeReader::getSentanceAt(std::int32_t index) const { return TextOfAtom(AtomAt(_sentances, index)); }

std::vector<String> SimpleECMACodeReader::getAtomTextArray() const {
    std::vector<String> texts;
    for (const Atom& atom : _atoms) texts.push_back(TextOfAtom(atom));
    return texts;
}

SimpleECMACodeReader::CharType SimpleECMACodeReader::TypeOf(char16_t c) {
    if (c >= '0' && c <= '9') return CharType::Number;
    if ((c >= 'a' && c <= 'z') || (c >= '@' && c <= 'Z') || c == '_' || c == '$' || c >= 127) return CharType::Char;
    if (c == ' ' || c == '\t') return CharType::Space;
    if (c == '\n' || c == '\r') return CharType::Enter;
    if (c == '"' || c == '\'') return CharType::String;
    return c == '.' ? CharType::Dot : CharType::Mark;
}

void SimpleECMACodeReader::BeginText(const String& text) {
    _og = text;
    _text = utf16::FromUtf8(text);
    _atoms.clear();
    _sentances.clear();
    _context = ATOM_TYPE_NULL;
    _wordStart = _sentanceStart = 0;
}

void SimpleECMACodeReader::StartAtom(AtomType type, std::size_t position) {
    CloseAtom(position);
    _context = type;
    _wordStart = position;
}

// Digits continue a word; everything else continues only its own kind.
void SimpleECMACodeReader::ContinueOrStart(AtomType type, std::size_t position) {
    if (_context != type && !(type == ATOM_TYPE_NUMBER && _context == ATOM_TYPE_WORD)) StartAtom(type, position);
}

void SimpleECMACodeReader::CloseAtom(std::size_t position) {
    const Atom atom = Span(std::exchange(_context, ATOM_TYPE_NULL), _wordStart, position);
    const bool isIgnored =
        (atom.type == ATOM_TYPE_SPACE && _options.ignoreSpaces) || (IsComment(atom) && _options.ignoreMemo);
    if (atom.type != ATOM_TYPE_NULL && !isIgnored) _atoms.push_back(atom);
}

// A run of line breaks is one atom and one line boundary.
void SimpleECMACodeReader::ReadLineBreak(std::size_t position) {
    if (_context != ATOM_TYPE_ENTER) _sentances.push_back(Span(ATOM_TYPE_NULL, _sentanceStart, position));
    ContinueOrStart(ATOM_TYPE_ENTER, position);
    _sentanceStart = position + 1;
}

std::size_t SimpleECMACodeReader::OperatorLengthAt(std::size_t position) const {
    const std::u16string_view rest = std::u16string_view(_text).substr(position);
    std::size_t length = 1;
    if (rest.size() < 2) return length;
    const auto match = [&](std::u16string_view symbol) {
        if (symbol.front() == rest.front() && rest.starts_with(symbol)) length = std::max(length, symbol.size());
    };
    std::ranges::for_each(longOperators, match);
    std::ranges::for_each(_addedOperators, match);
    return length;
}

// A minus belongs to the number after it when it follows an operator that is not a closing bracket.
bool SimpleECMACodeReader::IsSignAt(std::size_t position) const {
    if (_text[position] != '-' || _text[position + 1] < '0' || _text[position + 1] > '9') return false;
    const auto before = std::find_if(_atoms.rbegin(), _atoms.rend(), [](const Atom& atom) {
        return atom.type != ATOM_TYPE_SPACE && atom.type != ATOM_TYPE_ENTER && !IsComment(atom);
    });
    if (before == _atoms.rend() || before->type != ATOM_TYPE_OPER) return false;
    return std::u16string_view(u")]}").find(_text[static_cast<std::size_t>(before->start)]) ==
           std::u16string_view::npos;
}

void SimpleECMACodeReader::EndText() {
    CloseAtom(_text.size());
    _sentances.push_back(Span(ATOM_TYPE_NULL, _sentanceStart, _text.size()));
}

std::size_t SimpleECMACodeReader::ReadAt(std::size_t position) {
    switch (TypeOf(_text[position])) {
        case CharType::Number: ContinueOrStart(ATOM_TYPE_NUMBER, position); break;
        case CharType::Char: ContinueOrStart(ATOM_TYPE_WORD, position); break;
        case CharType::Space: ContinueOrStart(ATOM_TYPE_SPACE, position); break;
        case CharType::Enter: ReadLineBreak(position); break;
        case CharType::String: return ReadString(position);
        case CharType::Mark: return ReadMark(position);
        case CharType::Dot:
            if (_context == ATOM_TYPE_NUMBER || (_context == ATOM_TYPE_WORD && !_options.splitDot)) break;
            return ReadMark(position);
    }
    return position + 1;
}

std::size_t SimpleECMACodeReader::ReadMark(std::size_t position) {
    StartAtom(ATOM_TYPE_OPER, position);
    const std::u16string_view rest = std::u16string_view(_text).substr(position);
    if (rest.starts_with(u"//")) {
        _context = ATOM_TYPE_MEMO1;
        return std::min(_text.find_first_of(u"\r\n", position), _text.size());
    }
    if (rest.starts_with(u"/*")) {
        _context = ATOM_TYPE_MEMO2;
        const std::size_t closer = _text.find(u"*/", position + 2);
        return closer == std::u16string::npos ? _text.size() : closer + 2;
    }
    if (IsSignAt(position)) _context = ATOM_TYPE_NUMBER;
    return position + OperatorLengthAt(position);
}

// The escape character is the forward slash.
std::size_t SimpleECMACodeReader::ReadString(std::size_t position) {
    StartAtom(ATOM_TYPE_STRING, position);
    std::size_t end = position + 1;
    while (end < _text.size() && _text[end] != _text[position]) end += _text[end] == '/' ? 2 : 1;
    return std::min(end + 1, _text.size());
}

String SimpleECMACodeReader::TextOfAtom(const Atom& atom) const {
    const auto start = std::min(static_cast<std::size_t>(atom.start), _text.size());
    return utf16::ToUtf8(std::u16string_view(_text).substr(start, static_cast<std::size_t>(atom.length)));
}

}  // namespace rail::as3r
