/*
 * Cuts the text into atoms in one forward pass. load gives a position to ReadYamlAt, which handles
 * a single character or a whole string, or passes a mark on to ReadYamlMark, and both return where
 * to go on. What they return is always past the position they got, so the loop ends.
 */
#include "script/expressions/yaml_reader.h"

#include <algorithm>

#include "script/dynamic/script_error.h"

namespace rail::as3r {

SimpleUnityYAMLReader::SimpleUnityYAMLReader(const SimpleECMACodeReaderOptions& options)
    : SimpleECMACodeReader(options) {
    regOper("!!");
    regOper("---");
}

void SimpleUnityYAMLReader::load(const String& text) {
    if (text.IsNullOrEmpty()) return;
    BeginText(text);
    if (_options.ignoreSpaces && TypeOf(_text.front()) == CharType::Space) throw Error("TODO");
    for (std::size_t position = 0; position < _text.size();) position = ReadYamlAt(position);
    EndText();
}

std::size_t SimpleUnityYAMLReader::ReadYamlAt(std::size_t position) {
    switch (TypeOf(_text[position])) {
        case CharType::Number:
        case CharType::Dot: ContinueOrStart(ATOM_TYPE_NUMBER, position); break;
        case CharType::Char: ContinueOrStart(ATOM_TYPE_WORD, position); break;
        case CharType::Enter: ReadLineBreak(position); break;
        case CharType::Mark: return ReadYamlMark(position);
        case CharType::Space:
            if (!_options.ignoreSpaces) ContinueOrStart(ATOM_TYPE_SPACE, position);
            break;
        case CharType::String:
            StartAtom(ATOM_TYPE_STRING, position);
            // Goes on after the closing quote: quotes at 0 and 3 give 4. Without a closing one,
            // find returns npos and the string runs to the end of the text.
            return std::min(_text.find(_text[position], position + 1), _text.size() - 1) + 1;
    }
    return position + 1;
}

std::size_t SimpleUnityYAMLReader::ReadYamlMark(std::size_t position) {
    StartAtom(ATOM_TYPE_OPER, position);
    if (const std::size_t length = OperatorLengthAt(position); length > 1) return position + length;
    const char16_t mark = _text[position];
    if (mark == '#') {
        _context = ATOM_TYPE_MEMO1;
        // Stops before the line break, so that ReadYamlAt still handles it.
        return std::min(_text.find_first_of(u"\r\n", position), _text.size());
    }
    if (IsSignAt(position)) _context = ATOM_TYPE_NUMBER;
    // In "a: b" the mark at 1 gives 3, where "b" starts; a second blank would be left over.
    const bool takesBlank = (mark == ',' || mark == '-' || mark == ':') && _text[position + 1] == ' ';
    return position + (takesBlank ? 2 : 1);
}

}  // namespace rail::as3r
