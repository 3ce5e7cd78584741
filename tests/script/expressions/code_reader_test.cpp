/*
 * Checks how two readers cut text into typed atoms, how expressions are evaluated, and how scripts
 * look up character codes by name. The cutting tests flatten a reader's output into one string, so
 * a single literal states the whole expected result. Evaluation runs in steps: initEval once, then
 * for each text toEvalPostfixLoadString, whose result calcutePostfix computes against a context
 * object that supplies the names.
 */
#include "script/expressions/code_reader.h"

#include <gtest/gtest.h>

#include "base/registry/class_registry.h"
#include "base/value/conversion.h"
#include "script/access/f_ref.h"
#include "script/access/typed_closures.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/script_error.h"
#include "script/expressions/yaml_reader.h"
#include "tests/damage.h"

namespace rail::as3r {
namespace {

struct TokenCase {
    const char* text;
    SimpleECMACodeReaderOptions options;
    const char* atoms;  // each as its type's digit and its text
};

// In the tables below, digit 1 marks numbers, 2 words, 3 operators, 4 spaces, 5 line breaks, 6
// quoted text, 7 line comments and 8 block comments.
std::string AtomsOf(const SimpleECMACodeReader& reader) {
    std::string all;
    for (std::int32_t i = 0; i < reader.numAtoms(); ++i) {
        all += (i == 0 ? "" : "|") + std::to_string(reader.getTypeAt(i)) + reader.getWordAt(i).Str();
    }
    return all;
}

template <class Reader>
void ExpectAtoms(std::initializer_list<TokenCase> cases) {
    for (const TokenCase& c : cases) {
        // A new reader for each case keeps options and atoms from carrying over.
        Reader reader(c.options);
        reader.load(c.text);
        EXPECT_EQ(AtomsOf(reader), c.atoms) << c.text;
    }
}

TEST(CodeReader, CutsTextIntoAtoms) {
    // A minus joins the number after an operator, as in ">= -1", but stands alone at the start of
    // the text or after a closing bracket. In single quotes a slash keeps the next quote from
    // closing the text, while a backslash does not do so in double quotes. Dropping a line comment
    // keeps its line break; dropping a block comment drops the breaks inside it.
    ExpectAtoms<SimpleECMACodeReader>({
        {"a.b 1.5 12ab x1", {}, "2a.b|4 |11.5|4 |112|2ab|4 |2x1"},
        {"列车.b", {.splitDot = true}, "2列车|3.|2b"},
        {"x >= -1", {.ignoreSpaces = true}, "2x|3>=|1-1"},
        {"-1-1", {}, "3-|11|3-|11"},
        {"(a)-1", {}, "3(|2a|3)|3-|11"},
        {"a===b", {}, "2a|3===|2b"},
        {R"('a/'b'"c\"d)", {}, R"(6'a/'b'|6"c\"|2d)"},
        {"'open", {}, "6'open"},
        {"a//b\nc/*d\n*/e", {}, "2a|7//b|5\n|2c|8/*d\n*/|2e"},
        {"a//b\nc/*d\n*/e", {.ignoreMemo = true}, "2a|5\n|2c|2e"},
    });
}

TEST(CodeReader, KeepsLinesAndIgnoresAnEmptyText) {
    SimpleECMACodeReader reader;
    // Must come before load, so that the three characters are cut as one atom.
    reader.regOper("<=>");
    reader.load("😀<=>b\r\n\nc\n");
    reader.load("");
    EXPECT_EQ(AtomsOf(reader), "2😀|3<=>|2b|5\r\n\n|2c|5\n");
    // The emoji takes two units, so the operator after it starts at 2.
    EXPECT_EQ(reader.atoms()[1].start, 2) << "offsets count UTF-16 units";
    // The run "\r\n\n" ends just one sentence, and the final break opens an empty third one.
    ASSERT_EQ(reader.numSentances(), 3);
    EXPECT_EQ(reader.getSentanceAt(1), "c");
    EXPECT_EQ(reader.getSentanceAt(2), "");
    EXPECT_THROW(reader.getWordAt(6), OutOfRangeException);
    // Searching from 4 skips "(a)" and returns the inside of the next block, nested brackets
    // included.
    EXPECT_EQ(SimpleECMACodeReader::locateCodeBlock("f(a) g(b[1]){}", 4), "b[1]");
    EXPECT_TRUE(SimpleECMACodeReader::locateCodeBlock("f(a").IsNull());
}

TEST(YamlReader, CutsTextIntoAtoms) {
    // Here a colon or dash forms one atom with the space after it, dots stay inside words even
    // with splitDot, and ignoreSpaces keeps the space within "first name".
    ExpectAtoms<SimpleUnityYAMLReader>({
        {"key: value", {}, "2key|3: |2value"},
        {"--- !!t\n- item", {}, "3---|4 |3!!|2t|5\n|3- |2item"},
        {"first name: x", {.ignoreSpaces = true}, "2first name|3: |2x"},
        {"a.b: -1.5.2", {.splitDot = true}, "2a.b|3: |1-1.5.2"},
        {"a #b\nc", {}, "2a|4 |7#b|5\n|2c"},
        {"a#b", {.ignoreMemo = true}, "2a"},
        {R"("it's\"x)", {}, R"(6"it's\"|2x)"},
    });
    EXPECT_THROW(SimpleUnityYAMLReader({.ignoreSpaces = true}).load(" a"), Error);
}

class ExpressionTest : public testing::Test {
protected:
    ExpressionTest() {
        reader.initEval();
        const auto coach = MakeShared<AS3DynamicObject>();
        coach->Add("seats", 40);
        context->Add("coach", coach);
        context->Add("max", MakeShared<TypedClosure<double, double, double>>(
                                &reader, "max", [](double a, double b) { return std::max(a, b); }));
        context->Add("seven", MakeShared<TypedClosure<int>>(&reader, "seven", [] { return 7; }));
    }
    std::string Evaluate(const String& text) {
        return TextOf(reader.calcutePostfix(context, reader.toEvalPostfixLoadString(text))).Str();
    }

    // Declared before the context, so it is destroyed after it: the closures in there hold its
    // address.
    SimpleECMACodeReader reader{{.splitDot = true}};
    Shared<AS3DynamicObject> context = MakeShared<AS3DynamicObject>();
};

TEST_F(ExpressionTest, OperatorsBindByPriority) {
    // Equal priorities group from the left: 2-1-1 is 0, not 2. The remainder takes the sign of the
    // left side: 3*-3 is -9, and -9 % 5 is -4. For "in", a string is searched for a part and an
    // object for a key.
    const std::pair<const char*, const char*> cases[] = {
        {"1+2*3", "7"},
        {"2-1-1", "0"},
        {"(1+2)*-3 % 5", "-4"},
        {"'a'+1", "a1"},
        {"1 < 2 && !(2 <= 1) || false", "True"},
        {"coach.seats / 8 == coach['seats'] - 35", "True"},
        {"max(1, coach.seats) * 2 + seven()", "87"},
        {"'b' in 'abc' && 'seats' in coach && 'beds' nin coach", "True"},
    };
    for (const auto& [text, result] : cases) EXPECT_EQ(Evaluate(text), result) << text;
}

TEST_F(ExpressionTest, MistakesThrow) {
    for (const char* text : {"1)", "(1]", "(1", "coach = 1", "!1", "1 is 2", "1 in null", "coach(1)", "1+"}) {
        EXPECT_THROW(Evaluate(text), Error) << text;
    }
}

using ExpressionFuzz = ExpressionTest;
TEST_F(ExpressionFuzz, AnyTextGivesAResultOrAnException) {
    Damage damage("max(1, coach['seats']) * -2.5 /* why */ + seven() >= 3 && !('a/'' in \"列\") // end\n- key: #v");
    SimpleUnityYAMLReader yaml;
    for (int i = 0; i < 3000; ++i) {
        const String text = damage.Next();
        // Stands outside the try, so this reader may not throw on any damaged text. Evaluation
        // may, but only an Exception, and the same reader must then cope with the next text.
        yaml.load(text);
        try {
            Evaluate(text);
        } catch (const Exception&) {
        }
    }
}

TEST(AsciiNames, ScriptsFindCodesAndFlags) {
    const Value ascii = ClassRegistry::Get().Find("as3R.tarnwick.dataStructs.Enum_ASCII");
    const std::pair<const char*, int> ends[] = {{"FF", 12},  {"US", 31},  {"SHIFT_5", '%'}, {"STAR", '*'},
                                                {"N9", '9'}, {"AT", '@'}, {"Z", 'Z'},       {"BACK_QUOTE", '`'},
                                                {"z", 'z'},  {"DEL", 127}};
    for (const auto& [name, code] : ends) EXPECT_EQ(FRef::getProperty(ascii, name), Value(code)) << name;
    const Value words = FRef::getProperty(ascii, "wordDic");
    // The cast makes the key a number, 36 here, instead of a char.
    EXPECT_EQ(FRef::getProperty(words, int{'$'}), Value(1));
    EXPECT_EQ(FRef::getProperty(words, int{'@'}), Value(0));
}

}  // namespace
}  // namespace rail::as3r
