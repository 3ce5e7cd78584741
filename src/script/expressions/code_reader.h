#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "script/dynamic/air_object.h"

namespace rail::as3r {

struct SimpleECMACodeReaderOptions {
    bool ignoreSpaces = false;  // runs of blanks produce no atom
    bool ignoreMemo = false;    // comments produce no atom
    bool splitDot = false;      // "a.b" is three atoms instead of one word
};

enum AtomType : std::int32_t {
    ATOM_TYPE_NULL,
    ATOM_TYPE_NUMBER,
    ATOM_TYPE_WORD,
    ATOM_TYPE_OPER,
    ATOM_TYPE_SPACE,
    ATOM_TYPE_ENTER,
    ATOM_TYPE_STRING,
    ATOM_TYPE_MEMO1,  // line comment
    ATOM_TYPE_MEMO2,  // block comment
};

// A token. Offsets and lengths count UTF-16 units of the loaded text.
struct Atom {
    AtomType type = ATOM_TYPE_NULL;
    std::int32_t start = 0;
    std::int32_t length = 0;
};

struct PostfixItem {
    AtomType kind;  // ATOM_TYPE_NULL for true, false, null and the empty argument list
    Value value;
};
using Postfix = std::vector<PostfixItem>;

// The arguments that the comma operator collects for a call.
class SimpleECMARumtimeArguments : public AirObject {
public:
    std::vector<Value> args;
};

// Reads ECMAScript-like text in three layers: `load` tokenizes, `toEvalPostfix` orders the tokens by operator
// priority, and `calcutePostfix` evaluates the result. Errors throw `Error`; the tokenizer accepts any text.
class SimpleECMACodeReader : public AirObject {
public:
    using Stack = std::vector<Value>;
    using Handler = std::function<void(const Value& context, Stack& stack)>;

    explicit SimpleECMACodeReader(const SimpleECMACodeReaderOptions& options = {});

    virtual void load(const String& text);  // an empty text keeps the previous result
    void initEval();                        // binds the built-in operators' handlers
    // Teaches the tokenizer a symbol of two or three characters, and binds `handler` to a symbol of any length.
    void regOper(const String& symbol, Handler handler = {});

    // A "(" right after an operand is a call, and a word after "." is the member's name.
    Postfix toEvalPostfix() const;
    Postfix toEvalPostfix(std::vector<Atom> newAtoms, const String& newOgString);
    Postfix toEvalPostfixLoadString(const String& text);
    // Words are members of `context`. Returns the top of the stack, or null if it is empty.
    Value calcutePostfix(const Value& context, const Postfix& postfix) const;

    // The contents of the first bracketed block at or after `startIndex`, or null.
    static String locateCodeBlock(const String& text, std::int32_t startIndex = 0);

    const String& og() const { return _og; }
    const std::vector<Atom>& atoms() const { return _atoms; }
    std::int32_t numAtoms() const { return static_cast<std::int32_t>(_atoms.size()); }
    std::int32_t numSentances() const { return static_cast<std::int32_t>(_sentances.size()); }
    std::int32_t getTypeAt(std::int32_t index) const;
    String getWordAt(std::int32_t index) const;
    String getSentanceAt(std::int32_t index) const;
    std::vector<String> getAtomTextArray() const;

protected:
    enum class CharType : std::uint8_t { Number, Char, Mark, Space, Enter, Dot, String };
    static CharType TypeOf(char16_t c);

    // The steps that tokenizers share. Positions are offsets into `_text`.
    void BeginText(const String& text);
    void StartAtom(AtomType type, std::size_t position);  // closes the open atom
    void ContinueOrStart(AtomType type, std::size_t position);
    void CloseAtom(std::size_t position);
    void ReadLineBreak(std::size_t position);
    std::size_t OperatorLengthAt(std::size_t position) const;
    bool IsSignAt(std::size_t position) const;
    void EndText();

    const SimpleECMACodeReaderOptions _options;
    std::u16string _text;
    AtomType _context = ATOM_TYPE_NULL;  // of the open atom

private:
    std::size_t ReadAt(std::size_t position);  // these return where to go on
    std::size_t ReadMark(std::size_t position);
    std::size_t ReadString(std::size_t position);
    String TextOfAtom(const Atom& atom) const;

    String _og;
    std::vector<Atom> _atoms;
    std::vector<Atom> _sentances;  // the lines, without their line breaks
    std::size_t _wordStart = 0;
    std::size_t _sentanceStart = 0;
    std::vector<std::u16string> _addedOperators;
    OrderedMap<String, Handler> _evalOperDic;
};

}  // namespace rail::as3r
