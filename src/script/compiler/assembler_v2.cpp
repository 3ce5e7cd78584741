#include "script/compiler/assembler_v2.h"

#include <algorithm>
#include <cmath>

#include "base/text/number_text.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "script/compiler/formula.h"
#include "script/compiler/script_builder.h"
#include "script/dynamic/script_error.h"

namespace rail::gs {

namespace {

struct LexedArgument {
    enum class Kind : std::uint8_t { Plain, Quoted, Formula };

    bool IsPlain(std::string_view word) const { return kind == Kind::Plain && text == word; }

    Kind kind;
    std::string text;
    std::vector<String> strings = {};  // of a formula: stands for its "@"
};

class ArgumentLexer {
public:
    ArgumentLexer(std::string_view arguments, std::int32_t lineIndex) : _rest(arguments), _lineIndex(lineIndex) {}

    std::vector<LexedArgument> ReadAll() {
        std::vector<LexedArgument> arguments;
        for (SkipBlanks(); !_rest.empty() && _rest.front() != '/' && _rest.front() != ';'; SkipBlanks()) {
            arguments.push_back(_rest.front() == '"' ? ReadQuoted() : ReadUnquoted(1));
        }
        return arguments;
    }

private:
    void SkipBlanks() { _rest.remove_prefix(std::min(_rest.find_first_not_of(" \t"), _rest.size())); }

    // Looks for the argument's end from `from` on. A leading minus is a sign, any other operator makes a formula.
    LexedArgument ReadUnquoted(std::size_t from) {
        std::size_t end = from;
        while (end < _rest.size() && !EndsArgument(_rest.substr(end))) ++end;
        std::string_view text = _rest.substr(0, end);
        _rest.remove_prefix(end);
        const bool hasOperator =
            text.find_first_of("@\"!%&(*+|") == 0 || text.find_first_of("!%&(*+-|/", 1) != text.npos;
        const bool isFormula = hasOperator && text != "!=";  // an if compares with that
        if (text.starts_with('@')) text.remove_prefix(1);
        return {isFormula ? LexedArgument::Kind::Formula : LexedArgument::Kind::Plain, std::string(text)};
    }

    static bool EndsArgument(std::string_view rest) {
        return rest.front() == ' ' || rest.front() == '\t' || rest.front() == ';' || rest.starts_with("//");
    }

    LexedArgument ReadQuoted() {
        std::string text;
        std::size_t at = 1;
        for (; at < _rest.size() && _rest[at] != '"'; ++at) {
            if (_rest[at] != '\\') {
                text += _rest[at];
            } else if (++at < _rest.size()) {
                const std::size_t escape = std::string_view("rnts").find(_rest[at]);
                text += escape == std::string_view::npos ? _rest[at] : "\r\n\t "[escape];
            }
        }
        if (at >= _rest.size()) throw as3r::Error("字符串没有对应引号，位置L" + std::to_string(_lineIndex));
        const std::string_view after = _rest.substr(at + 1);
        if (after.starts_with('+')) {
            _rest = after;
            return {LexedArgument::Kind::Formula, "@" + ReadUnquoted(1).text, {std::move(text)}};
        }
        if (after.starts_with('.')) return ReadUnquoted(at + 1);
        // The character after the closing quote is dropped, whatever it is.
        const auto continuesCharacter = [](char c) { return (c & 0xC0) == 0x80; };
        _rest = after.empty() ? after
                              : std::string_view(std::find_if_not(after.begin() + 1, after.end(), continuesCharacter),
                                                 after.end());
        return {LexedArgument::Kind::Quoted, std::move(text)};
    }

    std::string_view _rest;
    const std::int32_t _lineIndex;
};

Item ItemOfArgument(const LexedArgument& argument) {
    const std::string& text = argument.text;
    if (argument.kind == LexedArgument::Kind::Formula) return Item::OfFormula(text, argument.strings);
    if (argument.kind == LexedArgument::Kind::Quoted) return Item::OfConstant(text);
    if (text.starts_with('$')) return Item::OfName(text);
    if (text.find_first_of("-.0123456789") != 0) return Item::OfConstant(text);
    if (text.find('.') != text.npos) return Item::OfConstant(TryParse<double>(text).value_or(std::nan("")));
    return Item::OfConstant(TryParse<std::int32_t>(text).value_or(0));
}

// "name:" or "name:$first $second"
void AddLabelLine(std::string_view line, ScriptBuilder& builder) {
    line = Trim(line.substr(0, line.find('/')));
    if (line.ends_with(':')) return builder.AddLabel(line.substr(0, line.size() - 1));
    const std::vector<std::string_view> pieces = Split(line, ":");
    builder.AddLabel(pieces[0], Split(pieces[1], " "));
}

// "$x = value" and "$x.a = value" set a variable or its member, ".a = value" a member of the register.
Statement AssignmentTo(std::string_view target, const LexedArgument& value) {
    if (target.starts_with('$')) return {.word = "set", .items = {Item::OfName(target), ItemOfArgument(value)}};
    if (!target.starts_with('.')) throw as3r::Error("使用等号语法糖时，等号左侧必须是$或.开头");
    return {.word = "setp", .items = {Item::OfConstant(target.substr(1)), ItemOfArgument(value)}};
}

Statement StatementOf(std::string_view word, std::span<const LexedArgument> arguments) {
    const std::size_t count = arguments.size();
    if (count == 2 && arguments[0].IsPlain("=")) return AssignmentTo(word, arguments[1]);
    Statement statement{.word = word};
    if (count >= 2 && arguments[count - 2].IsPlain("=>")) {
        statement.result = ItemOfArgument(arguments.back());
        arguments = arguments.first(count - 2);
    }
    for (const LexedArgument& argument : arguments) statement.items.push_back(ItemOfArgument(argument));
    return statement;
}

void AddSourceLine(std::string_view line, std::int32_t index, ScriptBuilder& builder) {
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    const std::string_view word = line.substr(0, line.find_first_of(" \t/;:"));
    const std::string_view rest = line.substr(word.size());
    if (rest.starts_with(':')) return AddLabelLine(line, builder);
    if (!word.empty()) builder.AddStatement(StatementOf(word, ArgumentLexer(rest, index).ReadAll()));
}

Formula RefusePostfixFormula(const Item&, ScriptBuilder& builder) {
    ThrowAtLine(builder.SourceLine(), "useECMAPostfix is not supported: no machine runs such formulas");
}

}  // namespace

Shared<Script> GSAssemblerLiteV2::AssembleText(std::string_view text, const GSAssemblerOptions& options,
                                               const String& name) {
    GSAssemblerOptions sharedStack = options;
    sharedStack.usePrivateStack = false;
    ScriptBuilder builder(text, sharedStack, name, options.useECMAPostfix ? RefusePostfixFormula : CompileFormula);
    while (!text.empty()) {
        const std::string_view line = text.substr(0, text.find_first_of("\r\n"));
        text.remove_prefix(line.size());
        text.remove_prefix(text.starts_with("\r\n") ? 2 : std::min<std::size_t>(text.size(), 1));
        builder.SetSourceLine(++currentLineIndex + 1);
        AddSourceLine(line, currentLineIndex, builder);
    }
    return builder.Finish();
}

}  // namespace rail::gs
