#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <variant>

#include "engine/time/service.h"

namespace rail::engine {

// Player preferences, stored in a file in the persistent folder. A missing key or one of another type returns the given
// default. Saved on request, on pause and on quit.
class PlayerPrefs : public Service<PlayerPrefs> {
public:
    ~PlayerPrefs();

    int GetInt(std::string_view key, int otherwise = 0);
    float GetFloat(std::string_view key, float otherwise = 0);
    std::string GetString(std::string_view key, std::string_view otherwise = {});
    void SetInt(std::string_view key, int value) { Set(key, value); }
    void SetFloat(std::string_view key, float value) { Set(key, value); }
    void SetString(std::string_view key, std::string_view value) { Set(key, std::string(value)); }
    bool HasKey(std::string_view key) { return Entries().contains(key); }
    void DeleteKey(std::string_view key);
    void DeleteAll();

    // A write failure is logged, and the next save retries.
    void Save();

private:
    using Entry = std::variant<std::int32_t, float, std::string>;
    using EntryMap = std::map<std::string, Entry, std::less<>>;

    EntryMap& Entries();  // loads the file on first use
    template <class T>
    const T* Find(std::string_view key);
    void Set(std::string_view key, Entry value);
    void Load();
    std::string ReadEntries(std::string_view text);  // returns an error message, or ""

    std::string _path;  // empty until loaded
    EntryMap _entries;
    bool _isChanged = false;
};

}  // namespace rail::engine
