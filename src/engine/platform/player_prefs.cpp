#include "engine/platform/player_prefs.h"

#include <algorithm>
#include <filesystem>
#include <optional>

#include "base/text/number_text.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"

namespace rail::engine {

namespace {

// The file has one line per entry: type, key and value, separated by tabs.
constexpr std::string_view typeNames[] = {"int", "float", "text"};  // in variant order

constexpr std::pair<char, char> escapes[] = {{'\\', '\\'}, {'\t', 't'}, {'\n', 'n'}};

std::string Escaped(std::string_view text) {
    std::string escaped;
    for (const char letter : text) {
        const auto* found = std::ranges::find(escapes, letter, &std::pair<char, char>::first);
        if (found != std::end(escapes)) escaped += '\\';
        escaped += found != std::end(escapes) ? found->second : letter;
    }
    return escaped;
}

std::optional<std::string> Unescaped(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\') {
            plain += text[i];
            continue;
        }
        if (++i == text.size()) return std::nullopt;
        const auto* found = std::ranges::find(escapes, text[i], &std::pair<char, char>::second);
        if (found == std::end(escapes)) return std::nullopt;
        plain += found->first;
    }
    return plain;
}

std::string ValueText(std::int32_t value) { return ToText(value); }
std::string ValueText(float value) { return ExactText(value); }
std::string ValueText(const std::string& value) { return Escaped(value); }

struct Line {
    std::string key;
    std::variant<std::int32_t, float, std::string> value;
};

std::optional<Line> ReadLine(std::string_view text) {
    const std::size_t first = text.find('\t');
    const std::size_t second = first == text.npos ? text.npos : text.find('\t', first + 1);
    if (second == text.npos) return std::nullopt;
    const std::string_view type = text.substr(0, first);
    const std::optional<std::string> key = Unescaped(text.substr(first + 1, second - first - 1));
    const std::string_view value = text.substr(second + 1);

    const auto lineOf = [&](const auto& found) -> std::optional<Line> {
        if (!key || !found) return std::nullopt;
        return Line{.key = *key, .value = *found};
    };
    if (type == typeNames[0]) return lineOf(TryParse<std::int32_t>(value));
    if (type == typeNames[1]) return lineOf(TryParse<float>(value));
    if (type == typeNames[2]) return lineOf(Unescaped(value));
    return std::nullopt;
}

std::string FreeName(const std::string& path) {
    std::string name = path;
    for (int i = 2; std::filesystem::exists(name); ++i) name = path + std::to_string(i);
    return name;
}

}  // namespace

PlayerPrefs::~PlayerPrefs() { Save(); }

template <class T>
const T* PlayerPrefs::Find(std::string_view key) {
    const EntryMap& entries = Entries();
    const auto found = entries.find(key);
    return found == entries.end() ? nullptr : std::get_if<T>(&found->second);
}

int PlayerPrefs::GetInt(std::string_view key, int otherwise) {
    const auto* found = Find<std::int32_t>(key);
    return found == nullptr ? otherwise : *found;
}

float PlayerPrefs::GetFloat(std::string_view key, float otherwise) {
    const auto* found = Find<float>(key);
    return found == nullptr ? otherwise : *found;
}

std::string PlayerPrefs::GetString(std::string_view key, std::string_view otherwise) {
    const auto* found = Find<std::string>(key);
    return found == nullptr ? std::string(otherwise) : *found;
}

void PlayerPrefs::Set(std::string_view key, Entry value) {
    Entries().insert_or_assign(std::string(key), std::move(value));
    _isChanged = true;
}

void PlayerPrefs::DeleteKey(std::string_view key) {
    EntryMap& entries = Entries();
    const auto found = entries.find(key);
    if (found == entries.end()) return;
    entries.erase(found);
    _isChanged = true;
}

void PlayerPrefs::DeleteAll() {
    Entries().clear();
    _isChanged = true;
}

void PlayerPrefs::Save() {
    if (!_isChanged) return;
    std::string text;
    for (const auto& [key, value] : _entries) {
        text += typeNames[value.index()];
        text += '\t' + Escaped(key) + '\t';
        text += std::visit([](const auto& content) { return ValueText(content); }, value) + '\n';
    }
    try {
        Files::Write(_path, text);
        _isChanged = false;
    } catch (const std::exception& error) {
        Log::Error(std::string("The player's preferences aren't saved: ") + error.what());
    }
}

PlayerPrefs::EntryMap& PlayerPrefs::Entries() {
    if (_path.empty()) Load();
    return _entries;
}

void PlayerPrefs::Load() {
    _path = Application::Get().persistentDataPath + "/preferences";
    std::string damage;
    try {
        damage = ReadEntries(Files::Find(_path).value_or(""));
    } catch (const std::exception& error) {
        damage = error.what();
    }
    if (damage.empty()) return;

    const std::string kept = FreeName(_path + ".damaged");
    std::error_code error;
    std::filesystem::rename(_path, kept, error);
    Log::Error("The player's preferences in " + _path + " are damaged: " + damage + ". The file is " +
               (error ? "still there: " + error.message() : "kept as " + kept));
    // Rewrite the damaged file with the entries that could be read.
    _isChanged = true;
    Save();
}

std::string PlayerPrefs::ReadEntries(std::string_view text) {
    std::string damage;
    for (int number = 1; !text.empty(); ++number) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::optional<Line> line = ReadLine(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line) {
            _entries.insert_or_assign(std::move(line->key), std::move(line->value));
        } else {
            damage += (damage.empty() ? "unreadable line " : ", ") + std::to_string(number);
        }
    }
    return damage;
}

}  // namespace rail::engine
