#include "script/compiler/assembler.h"

#include <algorithm>
#include <cmath>

#include "base/bytes/base64.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "script/compiler/container.h"
#include "script/compiler/formula.h"
#include "script/compiler/script_builder.h"
#include "script/files/file_utils.h"

namespace rail::gs {

namespace {

constexpr std::string_view sourceBlanks = " \t";

// An argument as written, with "@" in place of each quoted string.
struct Token {
    std::string text;
    std::vector<String> strings;
};

std::string WithLineFeeds(std::string_view source) {
    std::string text(source);
    if (text.find('\n') == text.npos) std::ranges::replace(text, '\r', '\n');
    std::erase(text, '\r');
    return text;
}

std::string_view TrimSourceLine(std::string_view line) {
    line.remove_prefix(std::min(line.find_first_not_of(sourceBlanks), line.size()));
    line = line.substr(0, line.find_last_not_of(sourceBlanks) + 1);
    return line.substr(0, line.find_last_not_of(';') + 1);
}

// Two backslashes give one, but the second still escapes what follows it.
String UnescapeQuoted(std::string_view quoted) {
    const std::vector<std::string_view> pieces = Split(quoted, "\\");
    std::string text(pieces.front());
    for (const std::string_view piece : std::span(pieces).subspan(1)) {
        const std::size_t escape = piece.empty() ? piece.npos : std::string_view("trn").find(piece.front());
        if (piece.empty()) text += '\\';
        if (escape != piece.npos) text += "\t\r\n"[escape];
        text += piece.substr(escape == piece.npos ? 0 : 1);
    }
    return text;
}

// A comma and a run of blanks each end a token, so "a, b" has an empty one in the middle.
std::vector<Token> Tokenize(std::string_view line) {
    std::vector<Token> tokens(1);
    for (std::size_t at = 0; at < line.size(); ++at) {
        const char c = line[at];
        const std::size_t closingQuote = c == '"' ? line.find('"', at + 1) : line.npos;
        if (closingQuote != line.npos) {
            tokens.back().text += '@';
            tokens.back().strings.push_back(UnescapeQuoted(line.substr(at + 1, closingQuote - at - 1)));
            at = closingQuote;
        } else if (c == ',' || c == ' ' || c == '\t') {
            if (c != ',') at = std::min(line.find_first_not_of(sourceBlanks, at), line.size()) - 1;
            tokens.emplace_back();
        } else {
            tokens.back().text += c;
        }
    }
    if (tokens.size() == 2 && tokens.back().text.empty()) tokens.pop_back();
    return tokens;
}

Item ItemOfToken(const Token& token, std::int32_t sourceLine) {
    const std::string& text = token.text;
    if (text.empty()) ThrowAtLine(sourceLine, "an argument is empty; separate arguments by blanks or by a comma");
    const char first = text.front();
    const auto real = [&] { return Item::OfConstant(TryParse<double>(text).value_or(std::nan(""))); };
    if (first == '-') return real();
    if (text.find_first_of("+-*/") != text.npos) return Item::OfFormula(text, token.strings);
    if ((first >= '0' && first <= '9') || first == '.') {
        return text.find('.') != text.npos ? real() : Item::OfConstant(TryParse<std::int32_t>(text).value_or(0));
    }
    if (first == '$') return Item::OfName(text);
    return Item::OfConstant(text == "@" && !token.strings.empty() ? token.strings.front() : String(text));
}

// "name:" or "name:$first: $second $third"
void ReadLabel(std::span<const Token> tokens, ScriptBuilder& builder) {
    const std::vector<std::string_view> pieces = Split(tokens.front().text, ":");
    std::vector<std::string_view> parameters;
    if (!pieces[1].empty()) {
        parameters.push_back(pieces[1]);
        for (const Token& token : tokens.subspan(1)) parameters.push_back(token.text);
    }
    builder.AddLabel(pieces[0], parameters);
}

Statement ReadStatement(std::span<const Token> tokens, std::int32_t sourceLine) {
    const Token& first = tokens.front();
    std::span<const Token> arguments = tokens.subspan(1);
    const std::size_t count = arguments.size();
    Statement statement{.word = first.text};
    if (count == 2 && arguments[0].text == "=") {  // $x = value
        statement.word = "set";
        statement.items.push_back(ItemOfToken(first, sourceLine));
        arguments = arguments.subspan(1);
    } else if (count > 2 && arguments[0].text == "=") {  // $x = cmd a b
        statement.word = arguments[1].text;
        statement.result = ItemOfToken(first, sourceLine);
        arguments = arguments.subspan(2);
    } else if (count >= 2 && arguments[count - 2].text == "=>") {  // cmd a b => $x
        statement.result = ItemOfToken(arguments.back(), sourceLine);
        arguments = arguments.first(count - 2);
    }
    for (const Token& token : arguments) statement.items.push_back(ItemOfToken(token, sourceLine));
    return statement;
}

// Comments are cut before strings are recognized, so "//" starts one even between quotes.
void ReadSourceLine(std::string_view line, bool keepsMetaComments, ScriptBuilder& builder) {
    const std::size_t slashes = line.find("//");
    const bool hasMeta = keepsMetaComments && slashes != line.npos && line.substr(slashes + 2).starts_with('[');
    std::vector<String> comment;
    std::string_view code = TrimSourceLine(line.substr(0, slashes));
    if (hasMeta) {
        const std::string_view text = line.substr(slashes + 2);
        for (const std::string_view word : Split(TrimSourceLine(text.substr(0, text.find("//"))), " ")) {
            if (!word.empty()) comment.emplace_back(word);
        }
    }
    const std::vector<Token> tokens = Tokenize(code);
    const std::string& word = tokens.front().text;
    if (word.empty()) return;
    if (word.ends_with(':')) return ReadLabel(tokens, builder);
    Statement statement = ReadStatement(tokens, builder.SourceLine());
    statement.comment = std::move(comment);
    builder.AddStatement(std::move(statement));
}

}  // namespace

Shared<Script> GSAssemblerLite::assemble(std::string_view text, const GSAssemblerOptions& options,
                                         const String& scriptName) {
    currentLineIndex = -1;
    if (text.empty()) return nullptr;
    if (text.starts_with('#')) return assembleTZQ(DecodeBase64(text.substr(1)));
    return AssembleText(text, options, scriptName);
}

Shared<Script> GSAssemblerLite::assembleFile(const as3r::File& file, const GSAssemblerOptions& options,
                                             const String& scriptName) {
    if (file.extension == "bin" || file.extension == "gs")
        return assembleTZQ(as3r::FileUtils::readBytes(file.url)->Bytes());
    return assemble(as3r::FileUtils::readUTFBytes(file.url), options,
                    scriptName.IsNullOrEmpty() ? file.name() : scriptName);
}

Shared<Script> GSAssemblerLite::assembleTZQ(std::string_view tzq, std::int32_t commandSeed,
                                            std::uint32_t zipSeed) const {
    return ReadContainer(tzq, {.commandSeed = commandSeed, .zipSeed = zipSeed, .defaultZipSeed = defaultZipSeed});
}

Shared<Script> GSAssemblerLite::AssembleText(std::string_view text, const GSAssemblerOptions& options,
                                             const String& name) {
    ScriptBuilder builder(text, options, name, CompileFormula);
    const bool keepsMetaComments = text.starts_with("//[useMeta]");
    const std::string source = WithLineFeeds(text);
    for (const std::string_view line : Split(source, "\n")) {
        builder.SetSourceLine(++currentLineIndex + 1);
        ReadSourceLine(line, keepsMetaComments, builder);
    }
    Shared<Script> script = builder.Finish();
    script->recLevel = options.usePrivateStack ? 2 : options.useRecursive ? 1 : 0;
    return script;
}

}  // namespace rail::gs
