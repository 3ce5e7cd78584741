/*
 * Keeps typed entries in memory behind one mutex and stores them as lines of text in a file. Every
 * public call except Save goes through LockEntries, which loads the file on first use. Changes
 * only set a flag; Save, which the destructor also calls, then writes the whole map. Load,
 * ReadEntries and Write need the mutex held and return their error as text, so that it can be
 * logged once the mutex is free.
 */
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

// Pairs of a raw character and the letter that stands for it after a backslash. Tabs and newlines
// separate fields and lines, so they can't appear raw in a key or text. The backslash is escaped
// too, or a text that really contains a backslash and a t would come back as a tab.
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

// Reverses Escaped. A backslash at the end or before an unlisted letter gives no result, which
// makes ReadLine reject the whole line.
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

// Splits at the first two tabs only. In "int", tab, "level", tab, "3" they are at 3 and 9, so the
// key is the 5 characters from 4 on and the value starts at 10.
std::optional<Line> ReadLine(std::string_view text) {
    const std::size_t first = text.find('\t');
    const std::size_t second = first == text.npos ? text.npos : text.find('\t', first + 1);
    if (second == text.npos) return std::nullopt;
    const std::string_view type = text.substr(0, first);
    const std::optional<std::string> key = Unescaped(text.substr(first + 1, second - first - 1));
    const std::string_view value = text.substr(second + 1);

    // Generic because the three parsers return different optional types. A bad key or a bad value
    // drops the line.
    const auto lineOf = [&](const auto& found) -> std::optional<Line> {
        if (!key || !found) return std::nullopt;
        return Line{.key = *key, .value = *found};
    };
    if (type == typeNames[0]) return lineOf(TryParse<std::int32_t>(value));
    if (type == typeNames[1]) return lineOf(TryParse<float>(value));
    if (type == typeNames[2]) return lineOf(Unescaped(value));
    return std::nullopt;
}

// Tries the path itself, then the path with 2, 3 and so on appended, so that an earlier damaged
// file isn't replaced by a later one.
std::string FreeName(const std::string& path) {
    std::string name = path;
    for (int i = 2; std::filesystem::exists(name); ++i) name = path + std::to_string(i);
    return name;
}

}  // namespace

PlayerPrefs::~PlayerPrefs() { Save(); }

int PlayerPrefs::GetInt(std::string_view key, int otherwise) { return Read<std::int32_t>(key, otherwise); }

float PlayerPrefs::GetFloat(std::string_view key, float otherwise) { return Read<float>(key, otherwise); }

std::string PlayerPrefs::GetString(std::string_view key, std::string_view otherwise) {
    return Read<std::string>(key, std::string(otherwise));
}

bool PlayerPrefs::HasKey(std::string_view key) {
    const std::unique_lock lock = LockEntries();
    return _entries.contains(key);
}

template <class T>
T PlayerPrefs::Read(std::string_view key, T otherwise) {
    const std::unique_lock lock = LockEntries();
    const auto found = _entries.find(key);
    // No conversion takes place: an int entry read as a float gives the default. The result is
    // copied out while the lock is still held.
    const T* value = found == _entries.end() ? nullptr : std::get_if<T>(&found->second);
    return value == nullptr ? std::move(otherwise) : *value;
}

void PlayerPrefs::Set(std::string_view key, Entry value) {
    const std::unique_lock lock = LockEntries();
    // A key has one entry whatever its type, so a float set over a text replaces it.
    _entries.insert_or_assign(std::string(key), std::move(value));
    _isChanged = true;
}

void PlayerPrefs::DeleteKey(std::string_view key) {
    const std::unique_lock lock = LockEntries();
    const auto found = _entries.find(key);
    // Nothing was removed, so the file needs no rewrite.
    if (found == _entries.end()) return;
    _entries.erase(found);
    _isChanged = true;
}

void PlayerPrefs::DeleteAll() {
    // Loading first matters even here: otherwise the next call would load the old entries back
    // from the file.
    const std::unique_lock lock = LockEntries();
    _entries.clear();
    _isChanged = true;
}

void PlayerPrefs::Save() {
    // Locks without loading. Each change loads the entries first, so before that there is nothing
    // to write.
    std::unique_lock lock(_lock);
    const std::string fault = Write();
    lock.unlock();
    if (!fault.empty()) Log::Error(fault);
}

std::string PlayerPrefs::Write() {
    if (!_isChanged) return "";
    std::string text;
    for (const auto& [key, value] : _entries) {
        text += typeNames[value.index()];
        text += '\t' + Escaped(key) + '\t';
        text += std::visit([](const auto& content) { return ValueText(content); }, value) + '\n';
    }
    try {
        Files::Write(_path, text);
        // Reached only if the write didn't throw. After a failure the flag stays set.
        _isChanged = false;
        return "";
    } catch (const std::exception& error) {
        return std::string("The player's preferences aren't saved: ") + error.what();
    }
}

std::unique_lock<std::mutex> PlayerPrefs::LockEntries() {
    std::unique_lock lock(_lock);
    // Load sets the path before it reads, so it runs once even if it fails, and a listener that
    // calls back in doesn't start it again.
    const std::string fault = _path.empty() ? Load() : "";
    if (!fault.empty()) {
        // A listener of the log may use the preferences, or wait for a script that does.
        lock.unlock();
        Log::Error(fault);
        lock.lock();
    }
    return lock;
}

std::string PlayerPrefs::Load() {
    _path = Application::Get().persistentDataPath + "/preferences";
    std::string damage;
    try {
        // No file counts as empty text, which gives no entries and no damage.
        damage = ReadEntries(Files::Find(_path).value_or(""));
    } catch (const std::exception& error) {
        damage = error.what();
    }
    if (damage.empty()) return "";

    // The damaged file has to move aside before Write, which writes to the same path.
    const std::string kept = FreeName(_path + ".damaged");
    std::error_code error;
    std::filesystem::rename(_path, kept, error);
    const std::string place = error ? "still there: " + error.message() : "kept as " + kept;
    // Rewrite the damaged file with the entries that could be read.
    _isChanged = true;
    const std::string fault = Write();
    return "The player's preferences in " + _path + " are damaged: " + damage + ". The file is " + place +
           (fault.empty() ? "" : ". " + fault);
}

std::string PlayerPrefs::ReadEntries(std::string_view text) {
    std::string damage;
    for (int number = 1; !text.empty(); ++number) {
        // The last line may lack a newline; the search then gives npos, which is cut to the text's
        // size. The same limit below keeps remove_prefix from going past the end.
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
