#include "script/expressions/expressions_classes.h"

#include <array>
#include <numeric>

#include "base/registry/class_builder.h"
#include "base/text/split.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"
#include "script/expressions/yaml_reader.h"

namespace rail::as3r {

namespace {

// Names for the character codes, for scripts; C++ has character literals.
class Enum_ASCII : public AirObject {};

struct CodeNames {
    char first;
    std::string_view names;  // of consecutive codes, separated by blanks; "/" separates the names of one code
};
constexpr CodeNames asciiNames[] = {
    {0, "NUL/NULL/NOP SOH STX ETX EOT ENQ ACK BEL BS/BACK_SPACE HT/TABLE/ESCAPE_T LF/NEW_LINE/NL/ESCAPE_N VT FF"},
    {'\r', "CR/ESCAPE_R SO SI DLE DC1 DC2 DC3 DC4 NAK SYN ETB CAN EM SUB ESC FS GS RS US"},
    {' ', "SPACE/ESCAPE_S EXCLAMATION/SHIFT_1 QUOTE/DOUBLE_QUOTE POUND/SHIFT_3 DOLLAR/SHIFT_4 PERCENT/SHIFT_5"},
    {'&', "AND/SHIFT_7 SINGLE_QUOTE LEFT_PARENTHESE/SHIFT_9 RIGHT_PARENTHESE/SHIFT_0 STAR/MULTIPLY/SHIFT_8"},
    {'+', "PLUS COMMA MINUS PERID/DOT LINE_RL N0 N1 N2 N3 N4 N5 N6 N7 N8 N9"},
    {':', "COLON SEMI_COLON LT EQ/EQUAL GT QUESTION AT/SHIFT_2"},
    {'A', "A B C D E F G H I J K L M N O P Q R S T U V W X Y Z"},
    {'[', "LEFT_BRACKET LINE_LR RIGHT_BRACKET POWER/SHIFT_6/XOR UNDER_LINE/SHIFT_MINUS BACK_QUOTE"},
    {'a', "a b c d e f g h i j k l m n o p q r s t u v w x y z"},
    {'{', "LEFT_BRACE LINE_V RIGHT_BRACE TILDE DEL/DELETE"},
};

// An array up to `lastCode` with 1 at the codes of `ranges`, which are pairs of first and last character.
Shared<AS3Array> FlagTable(std::string_view ranges, int lastCode) {
    auto flags = MakeShared<AS3Array>();
    for (int code = 0; code <= lastCode; ++code) {
        bool isMember = false;
        for (std::size_t i = 0; i < ranges.size(); i += 2) isMember |= code >= ranges[i] && code <= ranges[i + 1];
        flags->Add(isMember ? 1 : 0);
    }
    return flags;
}

void DescribeAscii(ClassRegistry& classes) {
    static constexpr auto codes = [] {
        std::array<std::int32_t, 128> all{};
        std::iota(all.begin(), all.end(), 0);
        return all;
    }();
    auto ascii = classes.Add<Enum_ASCII, AirObject>("as3R.tarnwick.dataStructs.Enum_ASCII");
    for (const CodeNames& row : asciiNames) {
        auto code = static_cast<std::size_t>(row.first);
        for (const std::string_view names : Split(row.names, " ")) {
            for (const std::string_view name : Split(names, "/")) ascii.StaticField(name, &codes[code]);
            ++code;
        }
    }
    ascii.StaticProperty(
        "wordDic", +[] { return FlagTable("$$09AZ__az", 122); });
    ascii.StaticProperty(
        "spaceDic", +[] { return FlagTable("\t\n\r\r  ", 39); });
    ascii.StaticProperty(
        "numDic", +[] { return FlagTable("09", 59); });
    ascii.StaticProperty(
        "upperCaseDic", +[] { return FlagTable("AZ", 99); });
    ascii.StaticProperty(
        "lowerCaseDic", +[] { return FlagTable("az", 122); });
}

// For scripts, atoms and postfix lists are flat arrays of numbers and values.

Shared<AS3Array> FlatAtoms(const SimpleECMACodeReader& reader) {
    auto flat = MakeShared<AS3Array>();
    for (const Atom& atom : reader.atoms()) {
        for (const std::int32_t part : {static_cast<std::int32_t>(atom.type), atom.start, atom.length}) flat->Add(part);
    }
    return flat;
}

Shared<AS3Array> LoadAsPostfix(SimpleECMACodeReader& reader, const String& text) {
    auto flat = MakeShared<AS3Array>();
    for (const PostfixItem& item : reader.toEvalPostfixLoadString(text)) {
        flat->Add(static_cast<std::int32_t>(item.kind));
        flat->Add(item.value);
    }
    return flat;
}

Value EvaluatePostfix(SimpleECMACodeReader& reader, const Value& context, const std::vector<Value>& flat) {
    Postfix postfix;
    for (std::size_t i = 0; i + 1 < flat.size(); i += 2) {
        postfix.push_back({.kind = static_cast<AtomType>(WideCast::ToInt(flat[i])), .value = flat[i + 1]});
    }
    return reader.calcutePostfix(context, postfix);
}

}  // namespace

void DescribeExpressions(ClassRegistry& classes) {
    using Options = SimpleECMACodeReaderOptions;
    using Reader = SimpleECMACodeReader;
    classes.Add<Options>("as3R.tarnwick.generalCode.common.SimpleECMACodeReaderOptions")
        .Constructor<>()
        .Field("ignoreSpaces", &Options::ignoreSpaces)
        .Field("ignoreMemo", &Options::ignoreMemo)
        .Field("splitDot", &Options::splitDot);
    classes.Add<Reader, AirObject>("as3R.tarnwick.generalCode.common.SimpleECMACodeReader")
        .Constructor<>()
        .Constructor<const Options&>()
        .Property("og", &Reader::og)
        .Property("numAtoms", &Reader::numAtoms)
        .Property("numSentances", &Reader::numSentances)
        .Method("load", &Reader::load)
        .Method("getTypeAt", &Reader::getTypeAt)
        .Method("getWordAt", &Reader::getWordAt)
        .Method("getSentanceAt", &Reader::getSentanceAt)
        .Method("getAtomTextArray", &Reader::getAtomTextArray)
        .Property("atoms", FlatAtoms)
        .Method("initEval", &Reader::initEval)
        .Method("toEvalPostfixLoadString", LoadAsPostfix)
        .Method("calcutePostfix", EvaluatePostfix)
        .Static("locateCodeBlock", &Reader::locateCodeBlock, {0});
    classes.Add<SimpleUnityYAMLReader, Reader>("as3R.tarnwick.generalCode.common.SimpleUnityYAMLReader")
        .Constructor<>()
        .Constructor<const Options&>();
    DescribeAscii(classes);
}

}  // namespace rail::as3r
