#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <variant>

#include "engine/time/service.h"

namespace rail::engine {

// Player preferences, stored in a file in the persistent folder. A missing key or one of another type returns the given
// default. Saved on request, on pause and on quit. Thread-safe.
class PlayerPrefs : public Service<PlayerPrefs> {
public:
    ~PlayerPrefs();

    int GetInt(std::string_view key, int otherwise = 0);
    float GetFloat(std::string_view key, float otherwise = 0);
    std::string GetString(std::string_view key, std::string_view otherwise = {});
    void SetInt(std::string_view key, int value) { Set(key, value); }
    void SetFloat(std::string_view key, float value) { Set(key, value); }
    void SetString(std::string_view key, std::string_view value) { Set(key, std::string(value)); }
    bool HasKey(std::string_view key);
    void DeleteKey(std::string_view key);
    void DeleteAll();

    // A write failure is logged, and the next save retries.
    void Save();

private:
    using Entry = std::variant<std::int32_t, float, std::string>;

    // Locks the entries, which the first call reads from the file.
    std::unique_lock<std::mutex> LockEntries();
    template <class T>
    T Read(std::string_view key, T otherwise);
    void Set(std::string_view key, Entry value);
    // Call these while the entries are locked. They return an error message, or "".
    std::string Load();
    std::string ReadEntries(std::string_view text);
    std::string Write();

    std::mutex _lock;   // guards the members below
    std::string _path;  // empty until loaded
    std::map<std::string, Entry, std::less<>> _entries;
    bool _isChanged = false;
};

}  // namespace rail::engine
